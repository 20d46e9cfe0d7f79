import type { Area } from '#server/areas';
import * as orders from './orders';
import { walletTables } from './tables';
import * as purse from './wallet';

export const wallet: Area = { tables: walletTables, files: [purse, orders] };
