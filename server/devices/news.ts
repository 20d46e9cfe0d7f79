import { type LookupAddress, lookup } from 'node:dns';
import { Agent } from 'node:https';
import { BlockList, type LookupFunction } from 'node:net';
import { type PushSubscription, sendNotification, WebPushError } from 'web-push';
import { limitPerService } from '#server/base/limits';
import type { Service } from '#server/base/service';
import { keysOf } from './addresses';

/** What a device shows among its notices while the app is closed. */
export interface News {
  title: string;
  body: string;
  icon: string;
  /** Later news about the same takes its place. */
  tag: string;
  /** The link of the page that a tap opens */
  link: string;
  /** For how long it is worth telling */
  seconds?: number | undefined;
}

const A_DAY = 86_400;
const PATIENCE_MS = 10_000;
const newsAnHour = limitPerService(300, 60);

/** Networks that nobody outside can reach, or that lead back into them. Of IPv6 only 2000::/3 is outside. */
const inside = {
  ipv4: [
    ['0.0.0.0', 8],
    ['10.0.0.0', 8],
    ['100.64.0.0', 10],
    ['127.0.0.0', 8],
    ['169.254.0.0', 16],
    ['172.16.0.0', 12],
    ['192.0.0.0', 24],
    ['192.168.0.0', 16],
    ['198.18.0.0', 15],
    ['224.0.0.0', 3],
  ],
  ipv6: [
    ['::', 3],
    ['2001::', 32],
    ['2002::', 16],
    ['4000::', 2],
    ['8000::', 1],
  ],
} as const;

function listOf(family: keyof typeof inside): BlockList {
  const list = new BlockList();
  for (const [address, bits] of inside[family]) list.addSubnet(address, bits, family);
  return list;
}
// One for each: in a common list every IPv4 address would also count as the IPv6 one that stands for it.
const insideLists = { ipv4: listOf('ipv4'), ipv6: listOf('ipv6') };

/** Keeps out server-side request forgery (SSRF): a browser names the address to which its news go, and it may lead anywhere. */
export function isOutside({ address, family }: LookupAddress): boolean {
  const kind = family === 6 ? 'ipv6' : 'ipv4';
  return !insideLists[kind].check(address, kind);
}

/** Finds only addresses outside this network: else anybody could have the service write to its neighbours. */
const lookupOutside: LookupFunction = (name, options, found) =>
  lookup(name, { ...options, all: true }, (error, addresses = []) => {
    const [first, ...more] = addresses.filter(isOutside);
    if (!first) found(error ?? new Error(`${name} is not outside this network`), []);
    else if (options.all) found(null, [first, ...more]);
    else found(null, first.address, first.family);
  });

/** The way to the push services of all browsers */
export const outside = new Agent({ lookup: lookupOutside, keepAlive: true, maxSockets: 20 });

const addressesOf = ({ database, now }: Service, uid: bigint) =>
  database.all<{ endpoint: string; p256dh: string; auth: string }>(
    `SELECT endpoint, p256dh, auth FROM session JOIN device_address ON session = session.id JOIN account USING (uid)
     WHERE uid = ? AND expires_at > ? AND ban_reason IS NULL`,
    [uid, now()],
  );

/** Everybody who can be told of something: first those who have the app open, then those who have closed it. */
export function reachable({ database, connected }: Service): { here: bigint[]; away: bigint[] } {
  const here = connected();
  const known = new Set(here);
  const all = database.all<{ uid: bigint }>('SELECT DISTINCT uid FROM device_address JOIN session ON session.id = session');
  return { here, away: all.flatMap(({ uid }) => (known.has(uid) ? [] : [uid])) };
}

/** Whether somebody has closed the app, and left an address where they hear of news all the same. */
export const isAway = (service: Service, uid: bigint): boolean => !service.isConnected(uid) && addressesOf(service, uid).length > 0;

/** Tells the devices of somebody who has closed the app. */
export function tellDevices(service: Service, uid: bigint, news: News): void {
  if (!isAway(service, uid) || !newsAnHour(service).takes(`${uid}`)) return;
  service.database.afterCommit(() => {
    for (const { endpoint, ...keys } of addressesOf(service, uid)) void send(service, { endpoint, keys }, news);
  });
}

const isClosed = (error: unknown) => error instanceof Error && 'code' in error && error.code === 'ECONNRESET';

async function send({ database, log }: Service, subscription: PushSubscription, { link, seconds = A_DAY, ...shown }: News): Promise<void> {
  const post = () =>
    sendNotification(subscription, JSON.stringify({ ...shown, data: link.replace('ombrel://', '') }), {
      vapidDetails: { subject: process.env.PUSH_CONTACT ?? 'mailto:vemo@example.com', ...keysOf(database) },
      TTL: seconds,
      urgency: 'high',
      timeout: PATIENCE_MS,
      agent: outside,
    });
  try {
    // The other side may close a connection that has rested in the moment in which it is used again.
    await post().catch((error) => (isClosed(error) ? post() : Promise.reject(error)));
  } catch (error) {
    const isGone = error instanceof WebPushError && [404, 410].includes(error.statusCode);
    if (isGone) database.run('DELETE FROM device_address WHERE endpoint = ?', [subscription.endpoint]);
    else log(`A device was not told of news: ${error instanceof Error ? error.message : error}`);
  }
}
