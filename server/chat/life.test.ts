/*
 * Checks that a letter to one of the world's people gets one answer, and that a block set between
 * writing and answering keeps them silent.
 */
import { expect, test } from 'vitest';
import { Friendship } from '#proto/friendship/friendship_pb';
import { Messenger } from '#proto/messenger/messenger_pb';
import { PeerType } from '#proto/messenger/peer_pb';
import type { Random } from '#server/base/random';
import { signedInPerson, useService } from '#server/testing';
import { answerLetters } from './life';

const service = await useService({ world: 'still' });
/**
 * Chance always fails, so the answer is a single plain text with no question in its place.
 */
const never: Random = { next: () => 0, below: () => 0, pick: (list) => list[0]!, chance: () => false };

test('one of the world answers who writes to them, unless they are blocked by then', async () => {
  const me = signedInPerson(service, {}, { chat: Messenger, friends: Friendship });
  const { uid: id } = service.database.get<{ uid: bigint }>('SELECT uid FROM world_person')!;
  const write = () =>
    me.chat.sendMessage({ receiver: { id, type: PeerType.USER }, payload: { content: { case: 'textMessage', value: { content: 'Hi' } } } });
  // Counts the messages from the world's person to the tester.
  const answers = () => service.database.all('SELECT id FROM message WHERE sender = ? AND receiver = ?', [id, me.uid]).length;
  await write();
  answerLetters(service, never);
  expect(answers()).toBe(1);
  await write();
  // The letter is already stored and unread when the block comes, so answerLetters does pick it
  // up; the count must stay at one.
  await me.friends.block({ uid: id });
  answerLetters(service, never);
  expect(answers()).toBe(1);
});
