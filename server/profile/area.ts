import type { Area } from '#server/areas';
import { profileTables } from './tables';

export const profile: Area = { tables: profileTables, files: [] };
