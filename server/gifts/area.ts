import type { Area } from '#server/areas';
import * as giving from './giving';
import { giftTables } from './tables';

export const gifts: Area = { tables: giftTables, files: [giving] };
