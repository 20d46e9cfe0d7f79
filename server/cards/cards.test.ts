/*
 * Tests the card collection on a service with a still world: the daily draw, the reward for a full
 * set, and cards that are given or asked for. Some steps call the functions directly, others go
 * through the RPC client.
 */
import { expect, test } from 'vitest';
import { CollectCards } from '#proto/activity/annual/annual_pb';
import { signedInPerson, useService } from '#server/testing';
import { balanceOf } from '#server/wallet/wallet';
import { ASK, describeCards, drawCard, GIVE, takeCardReward } from './cards';

const service = await useService({ world: 'still' });
const person = () => signedInPerson(service, {}, { cards: CollectCards });
/**
 * The amounts come in the fixed order of the five cards, so the crown is the last number.
 */
const ownedBy = (uid: bigint) => describeCards(service, uid, { language: 'en' }).cards.map(({ amount }) => amount);

test('one card a day, and all five bring coins once', () => {
  const { uid } = person();
  drawCard(service, uid);
  expect(() => drawCard(service, uid)).toThrow('tomorrow');
  // A copy of the service with its clock a day ahead makes this draw fall on a new day.
  drawCard({ ...service, now: () => Date.now() + 86_400_000 }, uid);
  expect(ownedBy(uid).reduce((sum, amount) => sum + amount)).toBe(2);
  expect(() => takeCardReward(service, uid, { requestId: '1' })).toThrow('card');
  // Chance decides what was drawn, so the set is completed by hand.
  for (const { card } of describeCards(service, uid, { language: 'en' }).cards)
    service.database.run('INSERT OR REPLACE INTO card_owned VALUES (?, ?, 1)', [uid, card]);
  const before = balanceOf(service, uid);
  takeCardReward(service, uid, { requestId: '2' });
  expect([ownedBy(uid), balanceOf(service, uid) - before]).toEqual([[0, 0, 0, 0, 0], 50n]);
});

test('a card that is given is gone, and people of the world give one a day to who asks', async () => {
  const [ana, ben] = [person(), person()];
  await expect(ana.cards.takeCollectCard({ content: 'crown', targetUid: ben.uid, scene: GIVE })).rejects.toThrow('card');
  const { uid: friend } = service.database.get<{ uid: bigint }>('SELECT uid FROM world_person LIMIT 1')!;
  // The second question of the day succeeds too, but brings no card.
  for (const content of ['crown', 'microphone']) await ana.cards.takeCollectCard({ content, targetUid: friend, scene: ASK });
  expect(ownedBy(ana.uid)).toEqual([0, 0, 0, 0, 1]);
  await ana.cards.takeCollectCard({ content: 'crown', targetUid: ben.uid, scene: GIVE });
  expect([ownedBy(ana.uid), ownedBy(ben.uid)]).toEqual([
    [0, 0, 0, 0, 0],
    [0, 0, 0, 0, 1],
  ]);
});
