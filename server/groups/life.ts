import { fromBinary } from '@bufbuild/protobuf';
import { GroupAttribute, ValidationSetting } from '#proto/group/enums_pb';
import { type Payload, PayloadSchema } from '#proto/messenger/message_pb';
import { PeerType } from '#proto/messenger/peer_pb';
import { group, messageOf, sendMessage, user } from '#server/chat/messages';
import { isBlockBetween } from '#server/contacts/follows';
import { userInfoOf } from '#server/profile/people';
import type { Service } from '#server/service';
import type { Random } from '#server/world/random';
import { talkIn, understand } from '#server/world/talk';
import { answerApplications, apply, joinStatusOf } from './applications';
import { letIn } from './membership';
import { welcome } from './welcomes';

const THINK_MS = 8000;
/** So many of the world's people come into somebody's own group. */
const GUESTS = 2;
/** Members who have written so lately are among themselves. */
const TALKING_MS = 30 * 60_000;
/** Nobody of the world begins to talk more often. */
const PAUSE_MS = 10 * 60_000;
const words: readonly Payload['content']['case'][] = ['textMessage', 'atMessage', 'replyMessage', 'imageMessage', 'audioMessage'];
const reasons = ['Your group sounds fun, may I come in?', 'A friend told me about you', 'I’d love to chat with you all'];

/** Who looks after a group of the world answers those who would like to join, after some thought. */
export function answerApplicants(service: Service, random: Random): void {
  const application = service.database.get<{ id: bigint; group_id: bigint; owner: bigint }>(
    `SELECT group_application.id, group_id, owner FROM group_application JOIN chat_group ON chat_group.id = group_id
     JOIN world_person ON world_person.uid = owner WHERE status = 1 AND NOT ended AND applied_at < ? LIMIT 1`,
    [service.now() - THINK_MS],
  );
  if (application) answerApplications(service, application.group_id, application.owner, random.chance(0.85), application.id);
}

/** Now and then one of the world's people finds a group that somebody has made. */
export function joinGroupsOfOthers(service: Service, random: Random): void {
  if (!random.chance(0.04)) return;
  const { database } = service;
  const groups = database.all<{ id: bigint; owner: bigint; validation: bigint }>(
    `SELECT chat_group.id, owner, validation FROM json_each(?) CROSS JOIN group_member ON uid = value JOIN chat_group ON chat_group.id = group_id AND owner = uid
     WHERE NOT ended AND NOT family AND attribute = ${GroupAttribute.PUBLIC}
       AND (SELECT count(*) FROM group_member JOIN world_person USING (uid) WHERE group_id = chat_group.id AND NOT gone) < ?`,
    [`[${service.connected()}]`, GUESTS],
  );
  if (!groups.length) return;
  const { id, owner, validation } = random.pick(groups);
  // Who was put out or has left doesn't come back by themselves.
  const finder = database.get<{ uid: bigint }>(
    `SELECT uid FROM world_person WHERE uid NOT IN (SELECT uid FROM group_member WHERE group_id = ?)
     ORDER BY language = ? DESC, language = 'en' DESC, random() LIMIT 1`,
    [id, userInfoOf(service, owner).language?.split('-')[0] ?? ''],
  );
  if (!finder || isBlockBetween(service, owner, finder.uid) || joinStatusOf(service, id, finder.uid)) return;
  const { uid } = finder;
  if (Number(validation) === ValidationSetting.SETTING_ON) apply(service, id, uid, random.pick(reasons));
  else letIn(service, id, uid);
}

/** Real people who have written something in a group lately; what the service notes in their name doesn't count. */
function talkingIn({ database, now }: Service, groupId: bigint): Set<bigint> {
  const written = database.all<{ sender: bigint; payload: Uint8Array }>(
    `SELECT sender, payload FROM message WHERE receiver = ? AND receiver_kind = ${PeerType.GROUP} AND sender_kind = ${PeerType.USER}
       AND sent_at > ? AND sender NOT IN (SELECT uid FROM world_person) ORDER BY id DESC LIMIT 30`,
    [groupId, now() - TALKING_MS],
  );
  return new Set(
    written.filter(({ payload }) => words.includes(fromBinary(PayloadSchema, payload).content.case)).map(({ sender }) => sender),
  );
}

/**
 * In groups where somebody looks on, the world's people greet who is new, answer who has nobody else to talk to, and
 * begin a subject now and then, once the last was read: nobody finds a heap of strangers' small talk.
 */
export function talkInGroups(service: Service, random: Random): void {
  if (!random.chance(0.3)) return;
  const { database, now } = service;
  const guests = database.all<{ uid: bigint; group_id: bigint; joined_at: bigint }>(
    `SELECT uid, group_id, joined_at FROM json_each(?) CROSS JOIN group_member ON uid = value JOIN chat_group ON chat_group.id = group_id
     WHERE NOT gone AND NOT ended AND NOT chat_group.muted`,
    [`[${service.connected()}]`],
  );
  if (!guests.length) return;
  const { uid, group_id, joined_at } = random.pick(guests);
  const speaker = database.get<{ uid: bigint; language: string }>(
    `SELECT uid, language FROM group_member JOIN world_person USING (uid) WHERE group_id = ? AND NOT gone AND NOT muted ORDER BY random() LIMIT 1`,
    [group_id],
  );
  if (!speaker) return;
  if (Number(joined_at) > now() - 60_000) {
    welcome(service, group_id, speaker.uid, uid, speaker.language);
    return;
  }
  if (talkingIn(service, group_id).size > 1) return;
  const latest = database.get<{ id: bigint; sender: bigint; sent_at: bigint; is_read: bigint }>(
    `SELECT message.id, sender, sent_at, id <= coalesce((SELECT up_to FROM group_read WHERE group_id = ?1 AND uid = ?2), 0) AS is_read
     FROM message_stream JOIN message ON message.id = message_id WHERE kind = ${PeerType.GROUP} AND owner = ?1 ORDER BY sequence DESC LIMIT 1`,
    [group_id, uid],
  );
  const { language, nickname = '' } = userInfoOf(service, uid);
  const talk = talkIn(language || 'en');
  const say = (content: string) =>
    sendMessage(service, {
      sender: user(speaker.uid),
      receiver: group(group_id),
      payload: { content: { case: 'textMessage', value: { content } } },
    });
  const said = latest?.sender === uid ? messageOf(service, latest.id)?.payload.content : undefined;
  if (said?.case === 'textMessage') say(random.pick(talk[understand(said.value.content, language || 'en')]).replaceAll('{name}', nickname));
  else if (!latest || (latest.is_read && now() - Number(latest.sent_at) > PAUSE_MS)) say(random.pick(talk.asks));
}
