import type { Area } from '#server/areas';
import { worldTables } from './world';

export const world: Area = { tables: worldTables, files: [] };
