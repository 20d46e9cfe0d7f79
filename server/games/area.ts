/*
 * Hands the games over to the service as one area: their tables, a check each second for players
 * who lost their seat, and what people of the world do as company.
 */
import type { Area } from '#server/base/service';
import { keepPlayers } from './gameSets';
import * as invitations from './invitations';
import { playAlong, playAmongThemselves, spinAlong } from './life';
import * as matches from './matches';
import * as recentPlayers from './recentPlayers';
import { gameTables } from './tables';

export const games: Area = {
  tables: gameTables,
  files: [matches, invitations, recentPlayers],
  everySecond: [keepPlayers],
  forgetPerson: recentPlayers.forgetPerson,
  life: [{ anywhere: playAlong }, { anywhere: playAmongThemselves }, { besideGuests: spinAlong, chance: 0.15 }],
};
