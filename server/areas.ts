import * as security from './account/security';
import * as signIn from './account/signIn';
import { accountTables } from './account/tables';
import * as texts from './configuration/texts';
import { profileTables } from './profile/tables';
import type { Router, Service } from './service';

/** Tables of all areas; one that refers to another stands after it. */
export const tables = [accountTables, profileTables];

const files = [signIn, security, texts];

export function addRoutes(router: Router, service: Service): void {
  for (const { routes } of files) routes(router, service);
}
