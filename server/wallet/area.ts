/*
 * Ties the wallet's tables, its two modules, the test shop's address and `forgetPerson` together
 * as one `Area`.
 */
import type { Area } from '#server/base/service';
import * as orders from './orders';
import { walletTables } from './tables';
import { serveTestShop, testShopPath } from './testShop';
import * as purse from './wallet';

export const wallet: Area = {
  tables: walletTables,
  files: [purse, orders],
  addresses: { [testShopPath]: serveTestShop },
  forgetPerson: purse.forgetPerson,
};
