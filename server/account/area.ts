import type { Area } from '#server/areas';
import * as invitations from './invitations';
import * as security from './security';
import * as signIn from './signIn';
import { accountTables } from './tables';

export const account: Area = { tables: accountTables, files: [signIn, security, invitations] };
