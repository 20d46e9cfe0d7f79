import type { Area } from '#server/areas';
import * as gameSets from './gameSets';
import * as invitations from './invitations';
import * as recentPlayers from './recentPlayers';
import { gameTables } from './tables';

export const games: Area = { tables: gameTables, files: [gameSets, invitations, recentPlayers] };
