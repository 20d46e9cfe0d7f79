import { account } from './account/area';
import { configuration } from './configuration/area';
import type { Tables } from './database';
import { home } from './home/area';
import { profile } from './profile/area';
import { room } from './room/area';
import type { Router, Service } from './service';
import { world } from './world/area';

export interface Area {
  readonly tables?: Tables;
  /** The area's files with methods. */
  readonly files: readonly { routes(router: Router, service: Service): void }[];
}

/** An area whose tables refer to another's stands after it. */
const areas: readonly Area[] = [configuration, account, profile, room, home, world];

export const tables = areas.flatMap((area) => area.tables ?? []);

export function addRoutes(router: Router, service: Service): void {
  for (const { files } of areas) for (const { routes } of files) routes(router, service);
}
