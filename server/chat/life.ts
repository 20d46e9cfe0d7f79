import { PeerType } from '#proto/messenger/peer_pb';
import type { Service } from '#server/service';
import type { Random } from '#server/world/random';
import { callFor } from './greetings';

const MOST_WAITING = 3;

/** Now and then one of the world's people whom somebody doesn't know yet is new here, and would like to be greeted. */
export function sendNewcomer(service: Service, random: Random): void {
  if (!random.chance(0.05)) return;
  const { database, now } = service;
  const hosts = database
    .all<{ uid: bigint }>(
      `SELECT uid FROM account WHERE cancelled_at IS NULL AND uid NOT IN (SELECT uid FROM world_person)
         AND (SELECT count(*) FROM newcomer_call WHERE newcomer_call.uid = account.uid AND NOT done) < ?`,
      [MOST_WAITING],
    )
    .filter(({ uid }) => service.isConnected(uid));
  if (!hosts.length) return;
  const { uid: host } = random.pick(hosts);
  const strangers = database.all<{ uid: bigint }>(
    `SELECT uid FROM world_person WHERE uid NOT IN (SELECT newcomer FROM newcomer_call WHERE uid = ?1)
       AND NOT EXISTS (SELECT 1 FROM message WHERE receiver_kind = ?2 AND ?1 IN (sender, receiver) AND world_person.uid IN (sender, receiver))
       AND NOT EXISTS (SELECT 1 FROM room WHERE owner_uid = world_person.uid)`,
    [host, PeerType.USER],
  );
  if (!strangers.length) return;
  const { uid } = random.pick(strangers);
  database.run('UPDATE account SET created_at = ? WHERE uid = ?', [now(), uid]);
  callFor(service, uid, host);
}
