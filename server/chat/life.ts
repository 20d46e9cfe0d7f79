import type { MessageInitShape } from '@bufbuild/protobuf';
import type { PayloadSchema } from '#proto/messenger/message_pb';
import { PeerType } from '#proto/messenger/peer_pb';
import { answerConfidant } from '#server/contacts/confidants';
import { isBlockBetween } from '#server/contacts/follows';
import { answerRelation } from '#server/contacts/relations';
import type { Service } from '#server/service';
import { answers } from '#server/world/lines';
import type { Random } from '#server/world/random';
import { callFor } from './greetings';
import { markRead, messageOf, type StoredMessage, sendMessage, user } from './messages';
import { answerQuestion, questionFrom } from './questions';

const MOST_WAITING = 3;

/** What somebody of the world does about what they were asked in a message. */
function decide(service: Service, random: Random, uid: bigint, { id, sender, payload: { content } }: StoredMessage): void {
  if (content.case === 'question') answerQuestion(service, uid, id, random.below(content.value.optionList.length));
  if (content.case === 'closeFriendInvitationMessage') answerConfidant(service, uid, sender.id, id, true);
  if (content.case === 'relationBindMsg') answerRelation(service, uid, content.value.inviteId, random.chance(0.8));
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
  try {
    decide(service, random, receiver, messageOf(service, id)!);
  } catch {
    // It was taken back, or they are bound to somebody else.
  }
  const content: MessageInitShape<typeof PayloadSchema>['content'] = random.chance(0.08)
    ? { case: 'question', value: questionFrom(service, receiver) }
    : { case: 'textMessage', value: { content: random.pick(answers[language] ?? answers.en!) } };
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
