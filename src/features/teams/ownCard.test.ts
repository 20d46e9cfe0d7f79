/*
 * Runs the drafts of the own team cards through a test service that both tests share. The first
 * test moves a draft between games, the second publishes and renews.
 */
import { expect, test } from 'vitest';
import { startSession } from '#core/session';
import { signedInPerson } from '#server/testing';
import { connectToService } from '#testing';
import { chooseGame, ownCardOf, publishCard, renewCard } from './ownCard';

const service = await connectToService();

test('what was written before a game was chosen goes along to its card, and takes no other one’s place', () => {
  startSession(1n, 'token');
  ownCardOf('').text.value = 'Calm people wanted';
  chooseGame('chess');
  // The move empties the draft without a game, and undefined means untouched text, unlike an empty
  // string.
  expect([ownCardOf('').text.value, ownCardOf('chess').text.value]).toEqual([undefined, 'Calm people wanted']);
  ownCardOf('').text.value = 'Anybody?';
  chooseGame('chess');
  expect(ownCardOf('chess').text.value).toBe('Calm people wanted');
});

test('a card that is put up again stays as it was, and what is begun for the next one stays unsaid', async () => {
  const { uid, token } = signedInPerson(service);
  startSession(uid, token);
  const card = ownCardOf('mobile_legends');
  card.text.value = 'Mid lane wanted';
  await publishCard(card);
  card.text.value = 'Or perhaps some';
  await renewCard(card.post.value!);
  expect([card.post.value?.content, card.text.value]).toEqual(['Mid lane wanted', 'Or perhaps some']);

  // What is sent is read before the first wait, so the text typed on the next line differs from it
  // and is not cleared at the end.
  const published = publishCard(card);
  card.text.value = 'Somebody for tomorrow';
  await published;
  expect([card.post.value?.content, card.text.value]).toEqual(['Or perhaps some', 'Somebody for tomorrow']);
});
