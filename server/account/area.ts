/*
 * Gathers the tables, route modules, fixed address and deletion step of accounts into one `Area`
 * value, so that a server can take them in together.
 */
import type { Area } from '#server/base/service';
import { forgetPerson } from './accounts';
import * as invitations from './invitations';
import * as security from './security';
import * as signIn from './signIn';
import * as signUp from './signUp';
import { accountTables } from './tables';
import { serveTestProvider, testProviderPath } from './testProvider';

export const account: Area = {
  tables: accountTables,
  files: [signIn, signUp, security, invitations],
  addresses: { [testProviderPath]: serveTestProvider },
  forgetPerson,
};
