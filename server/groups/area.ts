import type { Area } from '#server/service';
import * as administration from './administration';
import * as applications from './applications';
import * as checkIns from './checkIns';
import { removeInactive } from './inactive';
import * as joining from './joining';
import { answerApplicants, inviteFriends, joinGroupsOfOthers, talkInGroups } from './life';
import * as lists from './lists';
import { showNewPictures } from './newPictures';
import { groupTables } from './tables';
import * as topicGroups from './topicGroups';
import * as topics from './topics';
import * as welcomes from './welcomes';

export const groups: Area = {
  tables: groupTables,
  files: [joining, applications, administration, lists, checkIns, topicGroups, topics, welcomes],
  everySecond: [removeInactive, showNewPictures],
  forgetPerson: joining.forgetPerson,
  life: [{ anywhere: answerApplicants }, { anywhere: joinGroupsOfOthers }, { anywhere: inviteFriends }, { anywhere: talkInGroups }],
};
