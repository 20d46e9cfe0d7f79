import type { Area } from '#server/areas';
import * as gameSets from './gameSets';
import * as invitations from './invitations';
import { gameTables } from './tables';

export const games: Area = { tables: gameTables, files: [gameSets, invitations] };
