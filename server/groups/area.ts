/*
 * Joins the modules for groups into the one Area value that the server takes up: their tables,
 * their calls, what runs again and again, and what simulated life does.
 */
import type { Area } from '#server/base/service';
import * as applications from './applications';
import * as checkIns from './checkIns';
import { removeInactive } from './inactive';
import * as joining from './joining';
import * as leaving from './leaving';
import { answerApplicants, inviteFriends, joinGroupsOfOthers, talkInGroups } from './life';
import * as lists from './lists';
import * as memberLists from './memberLists';
import * as muting from './muting';
import { showNewPictures } from './newPictures';
import * as roles from './roles';
import * as settings from './settings';
import { groupTables } from './tables';
import * as topicGroups from './topicGroups';
import * as topics from './topics';
import * as welcomes from './welcomes';

/**
 * The entries in files are whole modules, like applications with its routes, so a new module with
 * calls must be added there to be reached.
 */
export const groups: Area = {
  tables: groupTables,
  files: [joining, leaving, applications, settings, roles, muting, lists, memberLists, checkIns, topicGroups, topics, welcomes],
  everySecond: [removeInactive, showNewPictures],
  forgetPerson: leaving.forgetPerson,
  life: [{ anywhere: answerApplicants }, { anywhere: joinGroupsOfOthers }, { anywhere: inviteFriends }, { anywhere: talkInGroups }],
};
