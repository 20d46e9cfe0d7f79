/*
 * Joins the team cards to the server: their tables and routes, what to forget with a person, and
 * what the world's people do.
 */
import type { Area } from '#server/base/service';
import * as answers from './answers';
import { answerCards, renewCards } from './life';
import * as players from './players';
import { teamTables } from './tables';
import * as templates from './templates';
import * as wall from './wall';

export const teams: Area = {
  tables: teamTables,
  files: [wall, templates, answers, players],
  forgetPerson: wall.forgetPerson,
  life: [{ anywhere: answerCards }, { anywhere: renewCards, chance: 0.002 }],
};
