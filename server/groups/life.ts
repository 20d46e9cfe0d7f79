import { fromBinary } from '@bufbuild/protobuf';
import { GroupAttribute, InviteSource, JoinStatus } from '#proto/group/enums_pb';
import { type Payload, PayloadSchema } from '#proto/messenger/message_pb';
import { PeerType } from '#proto/messenger/peer_pb';
import type { Random } from '#server/base/random';
import type { Service } from '#server/base/service';
import { group, sendMessage, user } from '#server/chat/messages';
import { spokenIn } from '#server/configuration/names';
import { isBlockBetween } from '#server/contacts/follows';
import { userInfoOf } from '#server/profile/people';
import { visit, wantsToCome } from '#server/room/life/visits';
import { isInRoom } from '#server/room/rights';
import { roomOf } from '#server/room/rooms';
import { answerFor, signOf } from '#server/world/answers';
import { type Kind, lineFor, type Speech } from '#server/world/lines';
import { understand } from '#server/world/understanding';
import { answerApplications } from './applications';
import { groupOf } from './groups';
import { invite, joinGroup } from './joining';
import { welcome } from './welcomes';

const THINK_MS = 8000;
/** So many of the world's people come into the group of somebody who is alone there. */
const GUESTS = 2;
/** Friends have so long to come first. */
const FRIENDS_MS = 5 * 60_000;
/** Members who have written so lately are among themselves. */
const TALKING_MS = 30 * 60_000;
/** Who has just come is greeted. */
const NEW_MS = 60_000;
/** Nobody of the world begins to talk more often. */
const PAUSE_MS = 10 * 60_000;
const words: readonly Payload['content']['case'][] = [
  'textMessage',
  'atMessage',
  'replyMessage',
  'imageMessage',
  'audioMessage',
  'groupGameInviteMessage',
  'channelShareMessage',
];

/** Who looks after a group of the world answers those who would like to join, after some thought. */
export function answerApplicants(service: Service, random: Random): void {
  const application = service.database.get<{ id: bigint; group_id: bigint; owner: bigint }>(
    `SELECT group_application.id, group_id, owner FROM group_application JOIN chat_group ON chat_group.id = group_id
     JOIN world_person ON world_person.uid = owner WHERE status = 1 AND NOT ended AND applied_at < ? LIMIT 1`,
    [service.now() - THINK_MS],
  );
  if (application) answerApplications(service, application.group_id, application.owner, random.chance(0.85), application.id);
}

/** Now and then one of the world's people finds a group that somebody has made, and where no friend of theirs has come. */
export function joinGroupsOfOthers(service: Service, random: Random): void {
  if (!random.chance(0.04)) return;
  const { database } = service;
  const groups = database.all<{ id: bigint; owner: bigint }>(
    `SELECT chat_group.id, owner FROM json_each(?) CROSS JOIN group_member ON uid = value JOIN chat_group ON chat_group.id = group_id AND owner = uid
     WHERE NOT ended AND NOT family AND attribute = ${GroupAttribute.PUBLIC}
       AND chat_group.created_at < ? AND (SELECT count(*) FROM group_member WHERE group_id = chat_group.id AND NOT gone) <= ?
       AND NOT EXISTS (SELECT 1 FROM group_member AS friend WHERE friend.group_id = chat_group.id AND friend.uid <> owner
                       AND NOT gone AND friend.uid NOT IN (SELECT uid FROM world_person))`,
    [`[${service.connected()}]`, service.now() - FRIENDS_MS, GUESTS],
  );
  if (!groups.length) return;
  const { id, owner } = random.pick(groups);
  // Who was put out or has left doesn't come back by themselves.
  const finder = database.get<{ uid: bigint }>(
    `SELECT uid FROM world_person WHERE uid NOT IN (SELECT uid FROM group_member WHERE group_id = ?)
     ORDER BY language = ? DESC, language = 'en' DESC, random() LIMIT 1`,
    [id, spokenIn(userInfoOf(service, owner).language)],
  );
  if (!finder || isBlockBetween(service, owner, finder.uid)) return;
  const speech = { by: finder.uid, to: owner, language: userInfoOf(service, owner).language || 'en' };
  const { joinStatus } = joinGroup(service, id, finder.uid, { reason: lineFor(service, random, 'applies', speech) });
  if (joinStatus === JoinStatus.JOIN_PASS) say(service, id, lineFor(service, random, 'hello', speech), finder.uid);
}

/** Somebody of the world who has become friends with a person that is in no group yet calls them into one of theirs, once. */
export function inviteFriends(service: Service, random: Random): void {
  if (!random.chance(0.02)) return;
  const found = service.database.get<{ uid: bigint; friend: bigint; group_id: bigint }>(
    `SELECT liked.uid, liked.target AS friend, group_id FROM json_each(?1) CROSS JOIN follow AS liked ON liked.uid = value
       JOIN follow AS back ON back.uid = liked.target AND back.target = liked.uid
       JOIN world_person ON world_person.uid = liked.target
       JOIN group_member ON group_member.uid = liked.target JOIN chat_group ON chat_group.id = group_id
     WHERE NOT liked.ended AND NOT back.ended AND max(liked.since, back.since) < ?2
       AND NOT gone AND NOT chat_group.ended AND NOT family AND attribute = ${GroupAttribute.PUBLIC}
       AND NOT EXISTS (SELECT 1 FROM group_member AS mine WHERE mine.uid = liked.uid)
       AND NOT EXISTS (SELECT 1 FROM group_invitation WHERE group_invitation.uid = liked.uid)
     ORDER BY random() LIMIT 1`,
    [`[${service.connected()}]`, service.now() - FRIENDS_MS],
  );
  if (found && !isBlockBetween(service, found.uid, found.friend))
    invite(service, groupOf(service, found.group_id), found.friend, found.uid, InviteSource.INVITE_SOURCE_FRIEND);
}

interface Written {
  id: bigint;
  sender: bigint;
  sent_at: bigint;
  isOfWorld: boolean;
  content: Payload['content'];
}

/** What was written in a group lately, the latest first; what the service notes in somebody's name doesn't count. */
function writtenIn({ database }: Service, groupId: bigint): Written[] {
  const sent = database.all<{ id: bigint; sender: bigint; sent_at: bigint; payload: Uint8Array; is_of_world: bigint }>(
    `SELECT id, sender, sent_at, payload, sender IN (SELECT uid FROM world_person) AS is_of_world FROM message_stream JOIN message ON message.id = message_id
     WHERE kind = ?1 AND owner = ?2 AND sender_kind = ?3 AND status = 0 ORDER BY sequence DESC LIMIT 30`,
    [PeerType.GROUP, groupId, PeerType.USER],
  );
  return sent
    .map(({ payload, is_of_world, ...one }) => ({
      ...one,
      isOfWorld: Boolean(is_of_world),
      content: fromBinary(PayloadSchema, payload).content,
    }))
    .filter(({ content }) => words.includes(content.case));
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
  const speaker = database.get<{ uid: bigint }>(
    'SELECT uid FROM group_member JOIN world_person USING (uid) WHERE group_id = ? AND NOT gone AND NOT muted ORDER BY random() LIMIT 1',
    [group_id],
  );
  if (!speaker) return;
  const written = writtenIn(service, group_id);
  const [latest] = written;
  const since = (at: bigint) => now() - Number(at);
  const language = userInfoOf(service, uid).language || 'en';
  if (since(joined_at) < NEW_MS && !written.some(({ sent_at, isOfWorld }) => isOfWorld && sent_at >= joined_at)) {
    welcome(service, group_id, speaker.uid, uid, language);
    return;
  }
  const talking = written.filter(({ sent_at, isOfWorld }) => !isOfWorld && since(sent_at) < TALKING_MS);
  if (new Set(talking.map(({ sender }) => sender)).size > 1) return;
  const speech = { by: speaker.uid, to: uid, language };
  const isRead = () =>
    database.get('SELECT 1 FROM group_read WHERE group_id = ? AND uid = ? AND up_to >= ?', [group_id, uid, latest!.id]) !== undefined;
  if (latest?.sender === uid) say(service, group_id, answerTo(service, random, latest.content, speech), speaker.uid);
  else if (!latest || (since(latest.sent_at) > PAUSE_MS && isRead()))
    say(service, group_id, lineFor(service, random, 'asks', speech), speaker.uid);
}

/** Follows who calls the group into a room, and finds what to say to all else. */
function answerTo(service: Service, random: Random, content: Payload['content'], speech: Speech): string {
  const { by, to, language } = speech;
  const line = (kind: Kind) => lineFor(service, random, kind, speech);
  if (content.case === 'textMessage') {
    const heard = understand(content.value.content, language);
    return heard === 'play' ? line('joins') : (answerFor(service, random, heard, speech) ?? signOf(random));
  }
  if (content.case !== 'groupGameInviteMessage' && content.case !== 'channelShareMessage') return line('other');
  const { channelId } = content.value;
  if (!isInRoom(service, to, channelId) || !wantsToCome(service, random, by)) return line('declines');
  visit(service, random, roomOf(service, channelId), by, to);
  return line('accepts');
}

function say(service: Service, groupId: bigint, content: string, by: bigint) {
  sendMessage(service, {
    sender: user(by),
    receiver: group(groupId),
    payload: { content: { case: 'textMessage', value: { content } } },
  });
}
