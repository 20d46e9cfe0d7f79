import { account } from './account/area';
import { championship } from './championship/area';
import { chat } from './chat/area';
import { companions } from './companions/area';
import { configuration } from './configuration/area';
import { contacts } from './contacts/area';
import type { Tables } from './database';
import { games } from './games/area';
import { gifts } from './gifts/area';
import { groups } from './groups/area';
import { home } from './home/area';
import { posts } from './posts/area';
import { profile } from './profile/area';
import { room } from './room/area';
import type { Router, Service } from './service';
import { share } from './share/area';
import { teams } from './teams/area';
import { wallet } from './wallet/area';
import { world } from './world/area';

export interface Area {
  readonly tables?: Tables;
  /** The area's files with methods. */
  readonly files: readonly { routes(router: Router, service: Service): void }[];
}

/** An area whose tables refer to another's stands after it. */
const areas: readonly Area[] = [
  configuration,
  account,
  profile,
  contacts,
  chat,
  groups,
  wallet,
  room,
  home,
  games,
  gifts,
  posts,
  share,
  companions,
  teams,
  championship,
  world,
];

export const tables = areas.flatMap((area) => area.tables ?? []);

export function addRoutes(router: Router, service: Service): void {
  for (const { files } of areas) for (const { routes } of files) routes(router, service);
}
