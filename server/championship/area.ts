/*
 * Bundles what the championship's modules offer into the one object that the server base takes as
 * an area: tables, service files, duties and the hooks for people who are forgotten or parted. The
 * tests in this folder go through the duties in the order of the list and hand each one the
 * service.
 */
import type { Area } from '#server/base/service';
import * as alone from './alone';
import * as applications from './applications';
import * as entrance from './entrance';
import * as gameIds from './gameIds';
import * as history from './history';
import { judgeGames } from './judging';
import { formChampionTeams } from './life';
import { callOffGames, findOpponents } from './matches';
import { forgetPerson, partTeam } from './membership';
import * as newcomers from './newcomers';
import * as ranking from './ranking';
import * as ready from './ready';
import * as reports from './reports';
import { closeTeamRooms, gatherTeams, seatTheWorld } from './rooms';
import * as seasons from './season';
import { championshipTables } from './tables';
import * as teams from './teams';

/**
 * Order counts in everySecond: what an earlier duty stores is there for the later ones in the same
 * pass, so callOffGames comes before findOpponents.
 */
export const championship: Area = {
  tables: championshipTables,
  files: [alone, applications, entrance, gameIds, history, newcomers, ranking, ready, reports, seasons, teams],
  // A game's clock. All that it goes by is stored, so it goes on where it was.
  everySecond: [
    applications.answerForTheWorld,
    applications.settleApplications,
    alone.teamUpTheAlone,
    ready.remindTeams,
    ready.remindTheAlone,
    gatherTeams,
    seatTheWorld,
    callOffGames,
    findOpponents,
    judgeGames,
    teams.clearTeams,
    ranking.payBestOfWeek,
    closeTeamRooms,
  ],
  forgetPerson,
  parted: [partTeam, applications.partApplicants],
  life: [{ anywhere: formChampionTeams }],
};
