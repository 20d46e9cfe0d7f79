/*
 * Lets the people of the world take part in chats: they answer what others write to them, and
 * present themselves as newcomers to those who are connected. Unread letters are gathered and
 * marked read, then each is acted on and answered with a line, both through the ordinary service
 * functions, so the usual refusals apply. Newcomers go through callFor, as real ones do. Every
 * choice is drawn from the Random passed in, which lets a test fix the outcome.
 */
import type { MessageInitShape } from '@bufbuild/protobuf';
import { ConnectError } from '@connectrpc/connect';
import type { Payload, PayloadSchema } from '#proto/messenger/message_pb';
import { PeerType } from '#proto/messenger/peer_pb';
import { each } from '#server/base/failures';
import type { Random } from '#server/base/random';
import type { Service } from '#server/base/service';
import { followInvitation } from '#server/championship/teams';
import { orderBetween, remindOf } from '#server/companions/attending';
import { answerConfidant } from '#server/contacts/confidants';
import { isBlockBetween } from '#server/contacts/follows';
import { answerRelation } from '#server/contacts/relationInvites';
import { answerInvitation } from '#server/games/invitations';
import { joinGroup } from '#server/groups/joining';
import { userInfoOf } from '#server/profile/people';
import { visit, wantsToCome } from '#server/room/life/visits';
import { roomOf } from '#server/room/rooms';
import { answerFor, signOf } from '#server/world/answers';
import { type Kind, lineFor } from '#server/world/lines';
import { understand } from '#server/world/understanding';
import { announceMessage } from './announcing';
import { callFor } from './greetings';
import { markRead, messageOf, type StoredMessage, sendMessage, user } from './messages';
import { answerQuestion, questionFrom } from './questions';

/** Nobody is called by several newcomers at once. */
const MOST_WAITING = 1;
/** So many are answered at one beat. */
const MOST_LETTERS = 20;

/** What people write to each other, beside what they can be asked for; all else the service notes in their name. */
const written: readonly Payload['content']['case'][] = [
  'imageMessage',
  'audioMessage',
  'videoMessage',
  'replyMessage',
  'linkContentMessage',
  'gifEmojiMessage',
  'gameTagMessage',
  'commonShareMessage',
  'commonShareMessageV2',
];

/** What somebody of the world does about a message, and what they say to it; nothing where nobody has spoken to them. */
function answerTo(service: Service, random: Random, uid: bigint, message: StoredMessage, language: string): string | undefined {
  const { id, sender, payload } = message;
  const { content } = payload;
  const say = (kind: Kind) => lineFor(service, random, kind, { by: uid, to: sender.id, language });
  // Cases that return bring their own words. Those that break have acted on the request and get
  // the general line at the end.
  switch (content.case) {
    case 'question':
      // Picks one option by its index, from 0 up to one less than the number of options.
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
      // Decided once, so that the answer to the invitation, the visit and the words all agree.
      const comes = wantsToCome(service, random, uid);
      const roomId = content.case === 'gameInviteMessage' ? answerInvitation(service, uid, id, comes) : content.value.channelId;
      if (comes) visit(service, random, roomOf(service, roomId), uid, sender.id);
      return say(comes ? 'accepts' : 'declines');
    }
    case 'championGameInvite':
      // The chance is drawn first: in about 15 of 100 cases the invitation isn't followed at all.
      // Words of acceptance need both the draw and a successful followInvitation.
      return say(random.chance(0.85) && followInvitation(service, uid, content.value.teamId) ? 'accepts' : 'declines');
    case 'groupInviteMessage':
      if (!random.chance(0.85)) return say('declines');
      // Joins before accepting in words. If joining is refused with a ConnectError, answerLetter
      // says something else and no acceptance goes out.
      joinGroup(service, content.value.groupId, uid, { reason: say('applies') });
      return say('accepts');
    case 'tapWantedMessage':
      return say('play');
    case 'textMessage': {
      const heard = understand(content.value.content, language);
      // An order between the two is looked up only for words that could be about one; it then
      // takes the place of the usual answer.
      const order = heard === 'order' || heard === 'play' || heard === 'visit' ? orderBetween(service, uid, sender.id) : undefined;
      // When remindOf yields something, no line is added here.
      if (order) return remindOf(service, order) ? undefined : say('joins');
      // The conversation goes on with a question, where the answer is none.
      const answer = answerFor(service, random, heard, { by: uid, to: sender.id, language }) ?? signOf(random);
      // Thanks and laughter would end the talk, so half of the time a question follows on a second
      // line.
      return (heard === 'thanks' || heard === 'laugh') && random.chance(0.5) ? `${answer}\n${say('asks')}` : answer;
    }
    case 'imGiftMessage':
      return say('gift');
  }
  // Kinds that are neither asked nor written get undefined, which means silence: those are notes
  // the service made in somebody's name.
  const isAsked = content.case && ['question', 'closeFriendInvitationMessage', 'relationBindMsg'].includes(content.case);
  return isAsked || written.includes(content.case) ? say('other') : undefined;
}

interface Letter {
  id: bigint;
  sender: bigint;
  receiver: bigint;
}

/** Answers what was written to people of the world: in each conversation one message, the oldest first. */
export function answerLetters(service: Service, random: Random): void {
  // One row per conversation, with its oldest unread id: of unread messages 5 and 8 from the same
  // sender, 5 is taken. Senders who belong to the world themselves are left out, so its people
  // don't answer each other without end.
  const letters = service.database.all<Letter>(
    `SELECT min(id) AS id, sender, receiver FROM world_person CROSS JOIN message ON receiver = world_person.uid
     WHERE receiver_kind = ?1 AND sender_kind = ?1 AND NOT read AND sender NOT IN (SELECT uid FROM world_person)
     GROUP BY sender, receiver ORDER BY id LIMIT ?2`,
    [PeerType.USER, MOST_LETTERS],
  );
  // All letters are marked before the first is answered, so one whose answer throws isn't taken up
  // again at the next beat.
  for (const { id, sender, receiver } of letters) markRead(service, receiver, sender, id);
  each(service, letters, (letter) => answerLetter(service, random, letter));
}

/**
 * Works out the answer to one letter and sends it from the receiver back to the sender. The letter
 * is already marked read, so leaving early means it stays unanswered.
 */
function answerLetter(service: Service, random: Random, { id, sender, receiver }: Letter): void {
  if (isBlockBetween(service, sender, receiver)) return; // since they wrote
  // They write as they are written to.
  const language = userInfoOf(service, sender).language || 'en';
  const message = messageOf(service, id)!;
  let text: string | undefined;
  try {
    text = answerTo(service, random, receiver, message, language);
  } catch (error) {
    // Only refusals by the service are turned into small talk; any other error is passed on to the
    // caller.
    if (!(error instanceof ConnectError)) throw error;
    // It was taken back, or has run out.
    text = lineFor(service, random, 'asks', { by: receiver, to: sender, language });
  }
  if (!text) return;
  const { content: said } = message.payload;
  // Only a text that was not understood as anything particular may be met with a question of their
  // own. About one in ten of those is, and the prepared text is then dropped.
  const canAsk = said.case === 'textMessage' && understand(said.value.content, language) === 'other';
  const content: MessageInitShape<typeof PayloadSchema>['content'] =
    canAsk && random.chance(0.1)
      ? { case: 'question', value: questionFrom(service, receiver) }
      : { case: 'textMessage', value: { content: text } };
  sendMessage(service, { sender: user(receiver), receiver: user(sender), payload: { content } });
  announceMessage(service, receiver, sender, { content });
}

/** One of the world's people whom somebody doesn't know yet, and who has earned nothing so far, would like to be greeted. */
export function sendNewcomer(service: Service, random: Random): void {
  const { database, now } = service;
  // Connected people with no open call. Somebody who leaves a call unanswered gets no further one
  // from here until it is done.
  const hosts = database.all<{ uid: bigint }>(
    `SELECT value AS uid FROM json_each(?) WHERE (SELECT count(*) FROM newcomer_call WHERE newcomer_call.uid = value AND NOT done) < ?`,
    [`[${service.connected()}]`, MOST_WAITING],
  );
  if (!hosts.length) return;
  const { uid: host } = random.pick(hosts);
  // Leaves out whoever was already presented to this host, has earned something, has exchanged a
  // message with the host in either direction, or owns a room: any of these would belie a
  // newcomer.
  const strangers = database.all<{ uid: bigint }>(
    `SELECT uid FROM world_person WHERE uid NOT IN (SELECT newcomer FROM newcomer_call WHERE uid = ?1 UNION SELECT uid FROM earned)
       AND NOT EXISTS (SELECT 1 FROM message WHERE receiver_kind = ?2 AND ((sender = ?1 AND receiver = world_person.uid) OR (sender = world_person.uid AND receiver = ?1)))
       AND NOT EXISTS (SELECT 1 FROM room WHERE owner_uid = world_person.uid)`,
    [host, PeerType.USER],
  );
  if (!strangers.length) return;
  const { uid } = random.pick(strangers);
  // The account is made to look just created before callFor runs, since that may send the host's
  // greeting at once, and greet asks whether the recipient is new.
  database.run('UPDATE account SET created_at = ? WHERE uid = ?', [now(), uid]);
  callFor(service, uid, host);
}
