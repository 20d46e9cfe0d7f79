import type { Area } from '#server/service';
import { worldTables } from './world';

export const world: Area = { tables: worldTables };
