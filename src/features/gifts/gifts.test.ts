/*
 * Tests the gift logic without its views: the combo, the choice of count and receivers, notices,
 * effects, and the levels and colours of tiers. The tests share a scope, a session for user 9 and
 * fake timers, all made anew for each test, so that stays and windows of seconds pass by advancing
 * the clock. Gifts on their way are built with one helper, and those sent by or to user 9 count as
 * one's own.
 */
import { create, type MessageInitShape } from '@bufbuild/protobuf';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createScope, type Scope } from '#core/scope';
import { endSession, startSession } from '#core/session';
import { isForeground } from '#platform/foreground';
import { ChannelBannerLevel, ComboEffectTierSchema, GiftComboType, GiftSchema, GiftType, GivingGiftSchema } from '#proto/gift/gift_pb';
import { parseColour } from '#ui/tell/parseColour';
import { createBands } from './bands/bands';
import { bandColours } from './bands/colours';
import { createChoice } from './choice';
import { createCombo } from './combo';
import { createEffects } from './effects/effects';
import { matchLevel } from './luckyCombo';
import { createReceivers } from './receivers';

const ME = 9n;
let scope: Scope;
beforeEach(() => {
  vi.useFakeTimers();
  scope = createScope('test');
  startSession(ME, 'token');
});
// The scope ends while the fake timers are still in place, so what it owns is cleared on the same
// clock that started it.
afterEach(() => {
  scope.end();
  endSession();
  vi.useRealTimers();
});

const rose = create(GiftSchema, { giftId: 1n, comboType: GiftComboType.COMMON, multiPreset: [{ count: 1 }, { count: 10 }, { count: 99 }] });

// start counts as the first press. With 10 per press and at most 3 presses, two more are taken and
// the third is refused, which makes 3 × 10 = 30 in a single sending.
test('presses within five seconds go out together, and no more than one can afford', () => {
  const combo = createCombo(scope);
  const sent: number[] = [];
  const start = {
    gift: rose,
    receiver: 2n,
    isOwned: false,
    perPress: 10,
    mostPresses: 3,
    onPress: vi.fn(),
    send: (total: number) => sent.push(total),
  };
  combo.start(start);
  vi.advanceTimersByTime(4900);
  expect([combo.press(), combo.press(), combo.press()]).toEqual([true, true, false]);
  // A combo goes on only for the same choice; another count, 1 instead of 10, already breaks it.
  expect(combo.continues(1n, 10, [2n], false)).toBe(true);
  expect(combo.continues(1n, 1, [2n], false)).toBe(false);
  vi.advanceTimersByTime(4900);
  expect(sent).toEqual([]);
  // The five seconds run from the last press: nothing has left 4900 ms after it, and at 5100 ms
  // the total goes out.
  vi.advanceTimersByTime(200);
  expect(sent).toEqual([30]);

  // Who looks elsewhere may not come back.
  combo.start(start);
  isForeground.value = false;
  // Sent at once, without the clock moving. splice also takes this 10 out again, so that sent is
  // back to [30] for the next part.
  expect(sent.splice(1)).toEqual([10]);
  isForeground.value = true;

  // Whoever changes something sends what was counted before.
  const choice = createChoice(combo.flush);
  choice.select(rose, 5n);
  combo.start(start);
  // The new count flushes the combo, which still sends the 10 counted under the old one.
  choice.setCount(99);
  expect(sent).toEqual([30, 10]);
});

test('of the counts to choose from, only those that one has are offered', () => {
  const choice = createChoice(() => {});
  // The wish for 10 gives way to 1, since of the presets 1, 10 and 99 only 1 is offered here.
  choice.select(rose, -1n, 10);
  expect([choice.counts.value, choice.count.value]).toEqual([[1], 1]);
  // A gift without presets offers no counts, yet the chosen count stays at 1.
  choice.select(create(GiftSchema, { giftId: 2n }), 1n);
  expect([choice.counts.value, choice.count.value]).toEqual([[], 1]);
});

test('everybody is chosen at first; "all" off leads back to who was chosen before', () => {
  const people = (...uids: bigint[]) => uids.map((uid) => ({ uid, name: '' }));
  // All panels opened below share this object; through it a later one knows whom an earlier one
  // had chosen.
  const before = { uids: [] };
  const open = (...uids: bigint[]) => createReceivers(people(...uids), () => {}, before);
  const receivers = open(1n, 2n, 3n);
  expect(receivers.isToAll()).toBe(true);
  // Nobody was chosen by hand yet, so the first in the list is taken.
  receivers.setAll(false);
  expect(receivers.chosen.value).toEqual([1n]);
  receivers.toggle(3n);
  receivers.setAll(true);
  receivers.setAll(false);
  expect(receivers.chosen.value).toEqual([1n, 3n]);
  receivers.setSingle(true); // nobody is asked to be a couple by chance
  expect(receivers.chosen.value).toEqual([]);
  receivers.toggle(2n);
  // In single mode a second tap on the same person keeps them chosen, where otherwise it would
  // take them out.
  receivers.toggle(2n);
  expect(receivers.chosen.value).toEqual([2n]);
  receivers.setSingle(false);
  expect(receivers.chosen.value).toEqual([1n, 2n, 3n]);
  // Somebody sits down, then two get up.
  const seated = (...uids: bigint[]) => receivers.update(people(...uids));
  // While everybody is chosen, a newcomer is included. Once 4 is taken out by hand, staying seated
  // doesn't bring them back, so of 2 and 4 only 2 is left.
  seated(1n, 2n, 3n, 4n);
  expect(receivers.chosen.value).toEqual([1n, 2n, 3n, 4n]);
  receivers.toggle(4n);
  seated(2n, 4n);
  expect(receivers.chosen.value).toEqual([2n]);

  // What is meant for a singer goes to none who sings next.
  const singer = open(8n);
  // The list is empty for a moment between the two singers, and that must not make 9 count as
  // chosen by default.
  for (const seated of [[], [9n]]) singer.update(people(...seated));
  expect(singer.chosen.value).toEqual([]);

  // It is remembered until the panel opens again, but nobody who has left gets anything.
  const alone = open(5n, 6n, 7n);
  // Taking 5 and 6 out of the three leaves 7 as the one to remember.
  for (const uid of [5n, 6n]) alone.toggle(uid);
  const offAgain = (...uids: bigint[]) => {
    const next = open(...uids);
    const atFirst = next.chosen.value.length;
    next.setAll(false);
    return [atFirst, next.chosen.value];
  };
  expect(offAgain(5n, 6n, 7n)).toEqual([3, [7n]]);
  // The remembered 7 has left, so the choice falls back to the first one present, 5.
  expect(offAgain(5n, 6n)).toEqual([2, [5n]]);
});

/**
 * One gift from a sender to a single receiver; `more` comes last and may override any of the
 * defaults.
 */
const given = (senderId: bigint, receiver: bigint, more: Omit<MessageInitShape<typeof GivingGiftSchema>, '$typeName'> = {}) =>
  create(GivingGiftSchema, { gift: { giftId: 5n }, amount: 1, senderId, receivers: { [`${receiver}`]: '' }, ...more });
const lucky = { comboId: 'c', backCoins: 5n, sendGiftInfo: { giftId: 7n, sendGiftType: GiftType.GIFT_TYPE_BACK_COINS_MYSTERY } };

test('two notices at a time: dear ones and those for me come first, and a row of lucky gifts is one notice', () => {
  const bands = createBands(scope, { slots: 2, stayMs: () => 2000 });
  const senders = () => bands.shown.value.map((band) => band?.gift.senderId);
  for (const sender of [1n, 2n, 3n]) bands.offer(given(sender, 50n));
  expect([senders(), bands.waiting()]).toEqual([[1n, 2n], 1]);
  bands.offer(given(4n, ME)); // takes the place of a less important one at once
  expect(senders()).toEqual([4n, 2n]);
  bands.offer(given(5n, 50n, { channelBannerLevel: ChannelBannerLevel.CB_LV2 }));
  bands.offer(given(ME, 50n, lucky));
  expect(senders()).toEqual([4n, ME]);
  // The same comboId joins the row on show: amounts add up to 1 + 1 = 2 and coins to 5 + 5 = 10.
  bands.offer(given(ME, 50n, lucky));
  const row = bands.shown.value.find((band) => band?.gift.senderId === ME);
  expect([row?.gift.amount, row?.gift.backCoins]).toEqual([2, 10n]);
  vi.advanceTimersByTime(2500);
  // Sender 3 has waited since the start: being overtaken by more important notices delays it but
  // doesn't drop it.
  expect(senders()).toContain(3n);
});

test('who gives a row reads until its end how many they have given', () => {
  const bands = createBands(scope, { slots: 2, stayMs: () => 6000 });
  for (const amount of [1, 2, 3]) bands.offer(given(ME, 50n, { gift: rose, comboEnd: true, amount }));
  vi.advanceTimersByTime(6000);
  // After the full stay the last amount stands as it came, 3 and not the sum 6, and the other slot
  // is empty.
  expect(bands.shown.value.map((band) => band?.gift.amount)).toEqual([3, undefined]);
});

test('the waiting row of effects has an end, counts equal gifts together and keeps my own', () => {
  const { small, offer, watch } = createEffects(scope);
  offer(given(ME, 50n)); // nobody looks
  expect(small.playing.value).toEqual([]);
  scope.own(watch());
  offer(given(ME, 50n));
  expect(small.playing.value).toHaveLength(1);
  // Two hundred different senders can't be counted together, so they push the queue to its limit
  // of 50.
  for (let sender = 100n; sender < 300n; sender++) small.offer(given(sender, 50n));
  small.offer(given(299n, 50n));
  expect(small.waiting()).toBeLessThanOrEqual(50);
  const most = small.playing.value.length;
  small.finish(small.playing.value[0]!.key);
  // Finishing one effect lets a waiting one move up at once, so the number playing stays the same.
  expect(small.playing.value).toHaveLength(most);
  vi.advanceTimersByTime(15_000); // a stuck effect makes way
  expect(small.playing.value.every(({ gift }) => gift.senderId > 100n)).toBe(true);
});

test('levels and colours follow the tiers of the gift', () => {
  const tier = (tierLevel: number, requiredSendCount: number, colours: string[] = []) =>
    create(ComboEffectTierSchema, { tierLevel, requiredSendCount, style: { backgroundGradientColors: colours } });
  const tiers = [tier(2, 20), tier(1, 10), tier(9, 30), tier(0, 5)];
  // The tiers are out of order on purpose. At 9 only the tier of level 0 is passed, which doesn't
  // count, so the present 1 stays; 25 passes 10 and 20 and gives 2; 35 reaches level 9, which is
  // capped at 6.
  expect([9, 10, 25, 35].map((total) => matchLevel(tiers, total, 1))).toEqual([1, 1, 2, 6]);
  expect(matchLevel(tiers, 3, 4)).toBe(4);
  // Eight digits after # put the alpha first, and it moves to the end: #80FFAA00 becomes
  // #FFAA0080. The decimal 4278255360 is 0xFF00FF00 and is read in the same order.
  expect(['#00FF00', '0x00FF00', ' 4278255360 ', '#80FFAA00', 'xyz', ''].map(parseColour)).toEqual([
    '#00FF00ff',
    '#00FF0000',
    '#00ff00ff',
    '#FFAA0080',
    undefined,
    undefined,
  ]);
  expect(bandColours([tier(1, 0, ['#111111', '#222222']), tier(2, 50, ['#333333'])], 20)).toEqual(['#111111ff', '#222222ff']);
  // At 60 the second tier is reached, which has a single colour; the pair that comes back belongs
  // to neither tier.
  expect(bandColours([tier(1, 0, ['#111111', '#222222']), tier(2, 50, ['#333333'])], 60)).toEqual(['#16D083', '#A8FF8F']);
});
