import type { Area } from '#server/areas';
import * as chat from './chat';
import * as heartbeat from './heartbeat';
import * as presence from './presence';
import * as seats from './seats';
import { roomTables } from './tables';

export const room: Area = { tables: roomTables, files: [presence, seats, chat, heartbeat] };
