/*
 * Checks the rules of asking for gifts: which received gifts lead to a question, how often one may
 * come in a day, and who is left out. The tests drive createRebates, createMayGet and the counters
 * of askedToday with a fake clock and a small fake shop, without any dialog. A last test covers
 * the numbers of a combo.
 */
import { create } from '@bufbuild/protobuf';
import { signal } from '@preact/signals';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { endSession, startSession } from '#core/session';
import type { Ground } from '#features/room/ground/ground';
import { GiftPayType } from '#proto/gift/enums_pb';
import { GiftSchema, GivingGiftSchema } from '#proto/gift/gift_pb';
import { burstAt, drawnNumber } from '../comboNumber';
import { mayBeAsked, noteAsked, noteGiven } from './askedToday';
import { createMayGet } from './mayGet';
import { createRebates } from './rebates';

/**
 * Raised before each test, so that counts stored under a user's id in one test don't reach the
 * next.
 */
let me = 900n;
beforeEach(() => {
  // Noon in local time, so nothing crosses midnight until a test moves the clock itself.
  vi.useFakeTimers({ now: new Date(2026, 4, 1, 12) });
  startSession(++me, 'token');
});
afterEach(() => {
  endSession();
  vi.useRealTimers();
});

const heart = create(GiftSchema, { giftId: 240060n, price: 10 });
const shop = { state: signal('ready' as const), reload: async () => {}, giftOf: (id: bigint) => (id === heart.giftId ? heart : undefined) };
const anybody = () => true;
/**
 * A received gift, by default one paid in coins and sent to the current person. Its worth is price
 * times amount.
 */
const given = (senderId: bigint, price: number, { to = me, payType = GiftPayType.COIN, amount = 1 } = {}) =>
  create(GivingGiftSchema, { gift: { giftId: 1n, price, payType }, amount, senderId, receivers: { [`${to}`]: '' } });

test('only gifts for coins from somebody else to me are answered', () => {
  const rebates = createRebates(shop, anybody);
  rebates.take(given(1n, 500, { to: 2n }));
  rebates.take(given(me, 500));
  rebates.take(given(1n, 0));
  rebates.take(given(1n, 500, { payType: GiftPayType.AMETHYST }));
  expect(rebates.waiting.value).toEqual([]);
  rebates.take(given(1n, 500));
  // take drops the earlier entry of the same sender and appends the new one, so only 600 remains.
  rebates.take(given(1n, 600)); // the same person again: one question
  expect(rebates.waiting.value.map(({ gift }) => gift?.price)).toEqual([600]);
});

test('small gifts ask once a day, dear ones each time, and none on the day of "no more"', async () => {
  const rebates = createRebates(shop, anybody);
  const asked = async (price: number, amount = 1) => {
    rebates.take(given(1n, price, { amount }));
    return (await rebates.next()) !== undefined;
  };
  // Up to 200 coins count as small. 50 * 3 is 150 and uses the one small question of the day; 100
  // * 2 is exactly 200, still small, and is refused; 67 * 3 is 201 and asks, as does 500.
  expect([await asked(50, 3), await asked(100, 2), await asked(67, 3), await asked(500)]).toEqual([true, false, true, true]);
  vi.setSystemTime(new Date(2026, 4, 2, 0, 1));
  expect(await asked(1)).toBe(true);
  rebates.decline();
  expect(await asked(500)).toBe(false);
  vi.setSystemTime(new Date(2026, 4, 3, 0, 1));
  expect(await asked(500)).toBe(true);
});

test('two small gifts that wait together are one question, and without a gift to give back there is none', async () => {
  const rebates = createRebates(shop, anybody);
  rebates.take(given(1n, 10));
  rebates.take(given(2n, 10));
  expect((await rebates.next())?.given.senderId).toBe(1n);
  // Both were accepted, as no small question had been asked yet. The first next() notes one, so
  // the second gift no longer qualifies and the list is emptied.
  expect(await rebates.next()).toBeUndefined();
  expect(rebates.waiting.value).toEqual([]);

  const poor = createRebates({ ...shop, giftOf: () => undefined }, anybody);
  poor.take(given(1n, 500));
  expect(await poor.next()).toBeUndefined();
  expect(poor.waiting.value).toEqual([]);
});

test('nobody is asked to thank somebody whom the room has put out', async () => {
  const events: Record<string, (event: unknown) => void> = {};
  const on = ((name: string, hear: (event: unknown) => void) => {
    events[name] = hear;
  }) as Ground['on'];
  const rebates = createRebates(shop, createMayGet({ on }));
  // All three are taken before anybody is put out, which shows that next() tests the sender again
  // at the moment of asking.
  for (const sender of [1n, 2n, 3n]) rebates.take(given(sender, 500));
  events.channelOnlineEvent!({ event: { case: 'kick', value: { uid: 1n } } });
  events.channelForbidUser!({ operation: { case: 'forbidUser', value: { targetUids: [2n] } } });
  expect((await rebates.next())?.given.senderId).toBe(3n);
});

test('whoever is new answers their first gift with one that costs nothing, until they have given it', async () => {
  const rebates = createRebates(shop, anybody, () => true);
  rebates.take(given(1n, 500));
  expect(await rebates.next()).toMatchObject({ isFree: true });
  // A gift from the person themselves isn't queued, but take remembers that they have given, which
  // ends the free offer.
  rebates.take(given(me, 10, { to: 1n }));
  rebates.take(given(1n, 500));
  expect(await rebates.next()).toMatchObject({ isFree: false });
});

test('somebody asks for a gift in three rooms a day, three times in each, and never who has given one there', () => {
  const ask = (room: bigint) => {
    const may = mayBeAsked(room);
    if (may) noteAsked(room);
    return may;
  };
  // Rooms 1, 2 and 3 use up the three rooms of the day, so room 4 is refused. Room 1 still has its
  // third question left, and its fourth is refused.
  expect([1n, 1n, 2n, 3n, 4n, 1n, 1n].map(ask)).toEqual([true, true, true, true, false, true, false]);
  noteGiven(2n);
  expect(mayBeAsked(2n)).toBe(false);
  vi.setSystemTime(new Date(2026, 4, 2, 0, 1));
  // Both limits, and the note that something was given in room 2, end with the day.
  expect([4n, 2n].map(ask)).toEqual([true, true]);
});

test('fireworks become rarer as a row grows, and its first numbers are drawn', () => {
  expect([8, 9, 17, 18, 48, 49, 97, 98, 99, 198, 199, 400].map(burstAt)).toEqual([0, 9, 9, 18, 45, 49, 49, 98, 99, 198, 199, 398]);
  expect([0, 1, 20, 21].map(drawnNumber)).toEqual([
    undefined,
    'assets/component/combo_count_1/data.json',
    'assets/component/combo_count_20/data.json',
    undefined,
  ]);
});
