import type { MessageInitShape } from '@bufbuild/protobuf';
import { ConnectError } from '@connectrpc/connect';
import type { PayloadSchema } from '#proto/messenger/message_pb';
import { PeerType } from '#proto/messenger/peer_pb';
import { followInvitation } from '#server/championship/teams';
import { answerConfidant } from '#server/contacts/confidants';
import { isBlockBetween } from '#server/contacts/follows';
import { answerRelation } from '#server/contacts/relations';
import { answerInvitation } from '#server/games/invitations';
import { userInfoOf } from '#server/profile/people';
import { visit } from '#server/room/life/visits';
import { roomOf } from '#server/room/rooms';
import type { Service } from '#server/service';
import type { Random } from '#server/world/random';
import { talkIn, understand } from '#server/world/talk';
import { callFor } from './greetings';
import { markRead, messageOf, type StoredMessage, sendMessage, user } from './messages';
import { answerQuestion, questionFrom } from './questions';

/** Nobody is called by several newcomers at once. */
const MOST_WAITING = 1;

/** Whether somebody of the world follows an invitation: not when others would miss them where they are. */
function wantsToCome({ database }: Service, random: Random, uid: bigint): boolean {
  const isNeeded = database.get(
    `SELECT 1 FROM room WHERE owner_uid = ?1 UNION SELECT 1 FROM song_wish WHERE uid = ?1
     UNION SELECT 1 FROM presence JOIN presence AS guest USING (room_id)
       WHERE presence.uid = ?1 AND guest.uid NOT IN (SELECT uid FROM world_person)`,
    [uid],
  );
  return !isNeeded && random.chance(0.85);
}

/** What somebody of the world does about a message, and what they say to it. */
function answerTo(service: Service, random: Random, uid: bigint, message: StoredMessage, language: string): string {
  const { id, sender, payload } = message;
  const { content } = payload;
  const talk = talkIn(language);
  const { nickname = '' } = userInfoOf(service, sender.id);
  const pick = (texts: readonly string[]) => random.pick(texts).replaceAll('{name}', nickname);
  switch (content.case) {
    case 'question':
      answerQuestion(service, uid, id, random.below(content.value.optionList.length));
      break;
    case 'closeFriendInvitationMessage':
      answerConfidant(service, uid, sender.id, id, true);
      break;
    case 'relationBindMsg':
      answerRelation(service, uid, content.value.inviteId, random.chance(0.8));
      break;
    case 'channelShareMessage':
    case 'gameInviteMessage': {
      const comes = wantsToCome(service, random, uid);
      const roomId = content.case === 'gameInviteMessage' ? answerInvitation(service, uid, id, comes) : content.value.channelId;
      if (comes) visit(service, random, roomOf(service, roomId), uid, nickname);
      return pick(comes ? talk.accepts : talk.declines);
    }
    case 'championGameInvite':
      return pick(random.chance(0.85) && followInvitation(service, uid, content.value.teamId) ? talk.accepts : talk.declines);
    case 'textMessage': {
      const heard = understand(content.value.content, language);
      return random.chance(0.3) && heard !== 'bye' ? random.pick(talk.asks) : pick(talk[heard]);
    }
    case 'imGiftMessage':
      return pick(talk.gift);
  }
  return pick(talk.other);
}

/** Answers one private message that somebody wrote to a person of the world. */
export function answerLetter(service: Service, random: Random): void {
  const letter = service.database.get<{ id: bigint; sender: bigint; receiver: bigint; language: string }>(
    `SELECT id, sender, receiver, language FROM world_person CROSS JOIN message ON receiver = world_person.uid
     WHERE receiver_kind = ?1 AND sender_kind = ?1 AND NOT read AND sender NOT IN (SELECT uid FROM world_person) ORDER BY id LIMIT 1`,
    [PeerType.USER],
  );
  if (!letter) return;
  const { id, sender, receiver, language } = letter;
  markRead(service, receiver, sender, id);
  if (isBlockBetween(service, sender, receiver)) return; // since they wrote
  let text = random.pick(talkIn(language).asks);
  try {
    text = answerTo(service, random, receiver, messageOf(service, id)!, language);
  } catch (error) {
    if (!(error instanceof ConnectError)) throw error;
    // It was taken back, or has run out.
  }
  const content: MessageInitShape<typeof PayloadSchema>['content'] = random.chance(0.05)
    ? { case: 'question', value: questionFrom(service, receiver) }
    : { case: 'textMessage', value: { content: text } };
  sendMessage(service, { sender: user(receiver), receiver: user(sender), payload: { content } });
}

/** One of the world's people whom somebody doesn't know yet is new here, and would like to be greeted. */
export function sendNewcomer(service: Service, random: Random): void {
  const { database, now } = service;
  const hosts = database.all<{ uid: bigint }>(
    `SELECT value AS uid FROM json_each(?) WHERE (SELECT count(*) FROM newcomer_call WHERE newcomer_call.uid = value AND NOT done) < ?`,
    [`[${service.connected()}]`, MOST_WAITING],
  );
  if (!hosts.length) return;
  const { uid: host } = random.pick(hosts);
  const strangers = database.all<{ uid: bigint }>(
    `SELECT uid FROM world_person WHERE uid NOT IN (SELECT newcomer FROM newcomer_call WHERE uid = ?1)
       AND NOT EXISTS (SELECT 1 FROM message WHERE receiver_kind = ?2 AND ((sender = ?1 AND receiver = world_person.uid) OR (sender = world_person.uid AND receiver = ?1)))
       AND NOT EXISTS (SELECT 1 FROM room WHERE owner_uid = world_person.uid)`,
    [host, PeerType.USER],
  );
  if (!strangers.length) return;
  const { uid } = random.pick(strangers);
  database.run('UPDATE account SET created_at = ? WHERE uid = ?', [now(), uid]);
  callFor(service, uid, host);
}
