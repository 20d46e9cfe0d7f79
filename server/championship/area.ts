import type { Area } from '#server/service';
import { formChampionTeams } from './life';
import * as meeting from './meeting';
import * as ranking from './ranking';
import * as seasons from './season';
import { championshipTables } from './tables';
import * as teams from './teams';

export const championship: Area = {
  tables: championshipTables,
  files: [ranking, seasons, teams],
  everySecond: [meeting.gatherTeams, teams.endPastTeams],
  forgetPerson: teams.forgetPerson,
  life: [{ anywhere: formChampionTeams }],
};
