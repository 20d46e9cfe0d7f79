import type { Area } from '#server/areas';
import { walletTables } from './tables';
import * as purse from './wallet';

export const wallet: Area = { tables: walletTables, files: [purse] };
