/*
 * Plays the lucky wheel against a running service and checks the coins, the refusals and what a
 * room hears. The tests share that service, but each signs in a person of its own and gives them
 * coins first, so balances don't mix. The fields come up by real chance, so the tests check sums
 * and limits rather than a fixed result.
 */
import { expect, test, vi } from 'vitest';
import { enterRoom } from '#server/room/presence';
import { createRoom, roomOf } from '#server/room/rooms';
import { signedInPerson, useService } from '#server/testing';
import { balanceOf, moveCoins } from '#server/wallet/wallet';
import { spinWheel } from './wheel';

const service = await useService();

test('each turn of the wheel takes its bet and pays what it says, to the coin', () => {
  const { uid } = signedInPerson(service);
  moveCoins(service, { requestId: 'start', to: uid, amount: 5000, reason: 'test' });
  let coins = 5000;
  // A hundred bets of 10 cost 1,000 at most, so 5,000 coins last even if nothing is won. Each turn
  // needs a `requestId` of its own, or it would be refused as a repeat.
  for (let turn = 0; turn < 100; turn++) {
    const { won, coins: left } = spinWheel(service, uid, { bet: 10, requestId: `${turn}` });
    coins += won - 10;
    expect(left).toBe(coins);
  }
  expect(balanceOf(service, uid)).toBe(BigInt(coins));
});

test('nobody plays twice for one bet, for more than they have, or for a bet of their own making', () => {
  const { uid } = signedInPerson(service);
  moveCoins(service, { requestId: 'pocket money', to: uid, amount: 60, reason: 'test' });
  expect(() => spinWheel(service, uid, { bet: 100, requestId: 'a' })).toThrow('enough');
  // 'all' becomes NaN, which equals no bet; the others are numbers that aren't on the list. All
  // are refused before any coins move, which the unchanged balance of 60 confirms.
  for (const bet of [-10, 0, 11, 1e9, 'all']) expect(() => spinWheel(service, uid, { bet, requestId: 'b' })).toThrow('paid');
  expect(balanceOf(service, uid)).toBe(60n);
  // At least 50 coins are left after this, so the repeat below is refused for its `requestId` and
  // not for want of coins.
  spinWheel(service, uid, { bet: 10, requestId: 'c' });
  expect(() => spinWheel(service, uid, { bet: 10, requestId: 'c' })).toThrow('already');
});

test('a room around the wheel hears who was lucky there', () => {
  const { uid } = signedInPerson(service, { nickname: 'Ana' });
  moveCoins(service, { requestId: 'for the room', to: uid, amount: 50_000, reason: 'test' });
  const channelId = createRoom(service, { ownerUid: uid, name: 'Luck', tabId: 303 });
  enterRoom(service, roomOf(service, channelId), uid);
  const told = vi.spyOn(service, 'pushToRoom').mockClear();
  let won = 0;
  // Stops at the first win of 50 or more, which at a bet of 10 means a field that pays 5 times or
  // better: 50 in 1,000 turns. Even 2,000 turns cost 20,000 of the 50,000 coins.
  for (let turn = 0; won < 50 && turn < 2000; turn++) ({ won } = spinWheel(service, uid, { bet: 10, requestId: `room ${turn}` }));
  const args = { name: 'Ana', coins: `${won}` };
  const message = { content: { value: { arguments: { value: { args } } } } };
  // `spinWheel` tells of the win after it has counted the turn, so the win and not the new labels
  // is the last push.
  expect(told.mock.lastCall?.[2]).toMatchObject({ event: { case: 'turnTableWinNotify', value: { message } } });
});
