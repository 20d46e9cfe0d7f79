/*
 * Joins the areas of the server into the lists and routes that the rest of it uses. One ordered
 * array feeds them all: each list gathers one optional member from the areas, in the order of the
 * array or, for forgetting, in reverse. The lists are made once, when the module loads, while
 * routes are added when a router and a service are handed in.
 */
import { account } from './account/area';
import { answeringOnce, answerTables, type PlainRouter } from './base/answers';
import type { Area, Service } from './base/service';
import { calls } from './calls/area';
import { cardCollection } from './cards/area';
import { championship } from './championship/area';
import { chat } from './chat/area';
import { companions } from './companions/area';
import { configuration } from './configuration/area';
import { contacts } from './contacts/area';
import { keepingApart } from './contacts/outOfSight';
import { devices } from './devices/area';
import { files } from './files/area';
import { games } from './games/area';
import { gifts } from './gifts/area';
import { groups } from './groups/area';
import { help } from './help/area';
import { home } from './home/area';
import { hosts } from './hosts/area';
import { pictures } from './pictures/area';
import { places } from './places/area';
import { posts } from './posts/area';
import { profile } from './profile/area';
import { room } from './room/area';
import { media } from './room/media/area';
import { share } from './share/area';
import { teams } from './teams/area';
import { wallet } from './wallet/area';
import { web } from './web/area';
import { world } from './world/area';

/** An area whose tables refer to another's stands after it. */
const areas: readonly Area[] = [
  configuration,
  account,
  devices,
  files,
  profile,
  help,
  contacts,
  chat,
  groups,
  wallet,
  room,
  media,
  home,
  hosts,
  games,
  gifts,
  posts,
  share,
  companions,
  teams,
  championship,
  calls,
  cardCollection,
  world,
  pictures,
  places,
  web,
];

/**
 * The table of kept answers belongs to no area, so it is put in front by hand. The rest must keep
 * the order of the areas, since a table may refer to one made earlier.
 */
export const tables = [answerTables, ...areas.flatMap((area) => area.tables ?? [])];
/**
 * The empty list stands in for an area without this member; otherwise flatMap would put undefined
 * among the duties.
 */
export const everySecond = areas.flatMap((area) => area.everySecond ?? []);
/** Areas that build on others go first: an order is settled before the purse is gone. */
export const forgetting = areas.toReversed().flatMap((area) => area.forgetPerson ?? []);
export const parting = areas.flatMap((area) => area.parted ?? []);
/**
 * Pairs rather than one merged object, so a key used by two areas stays in the list twice instead
 * of the later one replacing the earlier.
 */
export const scopes = areas.flatMap((area) => Object.entries(area.scopes ?? {}));
export const giving = areas.flatMap((area) => area.given ?? []);
export const writing = areas.flatMap((area) => area.wrote ?? []);
export const life = areas.flatMap((area) => area.life ?? []);
export const addresses = areas.flatMap((area) => Object.entries(area.addresses ?? {}));

export function addRoutes(router: PlainRouter, service: Service): void {
  // Wrapped a single time for all areas, so they share one record of calls underway and one daily
  // limit on what somebody writes.
  const answering = keepingApart(answeringOnce(router, service), service);
  for (const { files = [] } of areas) for (const { routes } of files) routes(answering, service);
}
