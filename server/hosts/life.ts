import { DAY_MS } from '#core/clock';
import type { Random } from '#server/base/random';
import type { Service } from '#server/base/service';
import { sendMessage, user } from '#server/chat/messages';
import { spokenIn } from '#server/configuration/names';
import { hasWay } from '#server/contacts/gate';
import { userInfoOf } from '#server/profile/people';
import { lineFor } from '#server/world/lines';

/** Somebody new writes to a host by themselves so often a day; whom else hosts meet is up to them. */
const MOST_A_DAY = 3;

/** One of the world's people would like to talk with a host, who has the time to answer them first. */
export function seekHost(service: Service, random: Random): void {
  const { database, now } = service;
  const hosts = database.all<{ uid: bigint }>(
    `SELECT uid FROM agency_member WHERE uid IN (SELECT value FROM json_each(?1))
       AND (SELECT count(*) FROM host_mission WHERE host = uid AND since > ?2) < ?3
       AND NOT EXISTS (SELECT 1 FROM host_mission WHERE host = uid AND since > ?2 AND said = 0)`,
    [`[${service.connected()}]`, now() - DAY_MS, MOST_A_DAY],
  );
  if (!hosts.length) return;
  const { uid: host } = random.pick(hosts);
  const { language = '' } = userInfoOf(service, host);
  const strangers = database.all<{ uid: bigint }>(
    `SELECT uid FROM world_person WHERE uid NOT IN (SELECT uid FROM agency_member)
       AND NOT EXISTS (SELECT 1 FROM message WHERE (receiver = ?1 AND sender = world_person.uid) OR (receiver = world_person.uid AND sender = ?1))
     ORDER BY language <> ?2, random() LIMIT 1`,
    [host, spokenIn(language)],
  );
  const stranger = strangers[0]?.uid;
  if (!stranger || !hasWay(service, stranger, host)) return;
  const content = lineFor(service, random, 'hello', { by: stranger, to: host, language });
  sendMessage(service, { sender: user(stranger), receiver: user(host), payload: { content: { case: 'textMessage', value: { content } } } });
}
