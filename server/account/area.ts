import type { Area } from '#server/service';
import * as invitations from './invitations';
import * as security from './security';
import * as signIn from './signIn';
import { accountTables } from './tables';
import { serveTestProvider, testProviderPath } from './testProvider';

export const account: Area = {
  tables: accountTables,
  files: [signIn, security, invitations],
  addresses: { [testProviderPath]: serveTestProvider },
  forgetPerson: signIn.forgetPerson,
};
