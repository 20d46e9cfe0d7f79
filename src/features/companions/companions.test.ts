/*
 * Tries out the models behind the companion pages without drawing anything. The tests of ordering,
 * skills and the questionnaire talk to a connected service and partly read its database, so they
 * see what was stored as well as what the app holds. Each of them signs somebody in and starts the
 * session first, because the models aren't told who is using them. The others only need local
 * state or plain functions.
 */
import { create } from '@bufbuild/protobuf';
import { expect, test } from 'vitest';
import { clockText } from '#core/clock';
import { createScope } from '#core/scope';
import { startSession } from '#core/session';
import { balances, refreshCoins } from '#features/wallet/balances';
import { FlashOrderSelectorGroupSchema, FlashOrderSelectorGroupTagSchema } from '#proto/gameaccompany/flashorder/flashorder_pb';
import { OrderState } from '#proto/gameaccompany/order_pb';
import { hire, rate } from '#server/companions/testing';
import { signedInPerson } from '#server/testing';
import { moveCoins } from '#server/wallet/wallet';
import { connectToService } from '#testing';
import { orderOf } from './orders/order';
import { createOrdering } from './orders/ordering';
import { monthOf } from './orders/orderList';
import { afterOrder, createSurvey } from './orders/survey';
import { countdownText, createWishes } from './quickOrder/quickOrder';
import { powerText } from './skills/skillFacts';
import { createSkillForm } from './skills/skillForm';

/**
 * Shared by the tests below, which sign in people of their own so that orders and coins don't mix.
 */
const service = await connectToService();

test('what is ordered is paid at the price that was shown', async () => {
  const [me, companion] = [signedInPerson(service), signedInPerson(service, { nickname: 'Ben' })];
  moveCoins(service, { requestId: 'pocket', to: me.uid, amount: 200, reason: 'top up' });
  hire(service, companion.uid);
  startSession(me.uid, me.token);
  await refreshCoins();
  const scope = createScope('test');
  const ordering = createOrdering({ companionUid: companion.uid, collectionId: 'mobile_legends', from: 'test' }, scope);
  await ordering.load();
  // Half off makes 30 out of 60 for one round.
  expect([ordering.coupon.value?.config?.percent, ordering.price.value?.discountedTotalPrice]).toEqual([50, 30]);
  // Both are started without waiting, so the number is already 3 while its price is still on the
  // way. Ordering in that moment must give nothing.
  const taps = [ordering.setTimes(2), ordering.setTimes(3)];
  expect([ordering.times.value, await ordering.order()]).toEqual([3, undefined]); // nobody knows yet what three cost
  await Promise.all(taps);
  // Without the coupon three rounds cost 3 × 60 = 180, which leaves 20 of the 200 coins.
  await ordering.setCoupon(undefined);
  const orderId = await ordering.order();
  expect(balances.value.coins).toBe(20);
  expect(orderOf(orderId!).value).toMatchObject({ orderState: OrderState.NEED_ACCEPT, times: 3, companionName: 'Ben' });

  await ordering.setTimes(1);
  // Raises only the balance that the app holds; the service still counts 20 coins.
  balances.value = { ...balances.peek(), coins: 1000 };
  const left = ordering.order();
  // The order is under way when its scope ends. It must come back as undefined, and the single row
  // found below is the first order.
  scope.end(); // the page is left while the service is asked
  expect(await left).toBeUndefined();
  expect(service.database.all('SELECT id FROM companion_order WHERE uid = ?', [me.uid])).toHaveLength(1);
});

test('a companion changes a skill, and nothing is lost by looking', async () => {
  const { uid, token } = signedInPerson(service);
  hire(service, uid);
  rate(service, uid, 300); // enough to choose a price
  startSession(uid, token);
  const form = createSkillForm('mobile_legends');
  await form.load();
  const chosen = (section: string) =>
    form.tags.value!.sections.find(({ id }) => id === section)!.tagsSelectorInput!.tags.flatMap(({ id, selected }) => (selected ? id : []));
  form.choose('price', '60'); // a price is needed, so that the chosen one stays
  form.choose('buy_n', '3');
  // The second tap takes the 3 away again, as this section may be empty, while the price of 60
  // stays.
  form.choose('buy_n', '3');
  expect([chosen('price'), chosen('buy_n')]).toEqual([['60'], []]);
  form.choose('buy_n', '5');
  form.introduction.value = 'Patient';
  await form.save();
  expect(form.isChanged.value).toBe(false);
  // Loading again shows that the 5 and the text come from the service and not from what the form
  // still held.
  await form.load();
  expect([chosen('buy_n'), form.introduction.value]).toEqual([['5'], 'Patient']);
});

test('each gender keeps its requirements, and "anything goes" stands alone', () => {
  const wishes = createWishes();
  const [win, voice, all] = [2, 4, 9].map((type) => create(FlashOrderSelectorGroupTagSchema, { id: `${type}`, type }));
  const chosen = () => wishes.requirements.value.map(({ id }) => id).join();
  for (const tag of [win!, voice!]) wishes.toggle(tag);
  expect(chosen()).toBe('2,4');
  wishes.toggle(all!);
  wishes.toggle(all!); // the only one stays
  expect(chosen()).toBe('9');
  // The other gender has a list of its own: the 2 toggled here must not show up when the gender
  // goes back to 0, where 9 is still chosen.
  wishes.gender.value = 100;
  wishes.toggle(win!);
  wishes.gender.value = 0;
  expect(chosen()).toBe('9');
  // A particular wish pushes "anything goes" out, so 4 is left alone.
  wishes.toggle(voice!);
  expect(chosen()).toBe('4');
  // The offer doesn't contain the 4 that was chosen; afterwards the first tag offered, 9, holds
  // instead.
  wishes.offer([0, 100].map((gender) => create(FlashOrderSelectorGroupSchema, { gender: { gender }, tags: [all!, win!] })));
  expect(chosen()).toBe('9'); // at first, what stands first
});

// Time that has run out reads as zero. Hours aren't split off: 3725 seconds are 62 × 60 + 5. The
// two texts differ only at 61, where the countdown drops the leading zero.
test.each([
  [-1, '00:00', '00:00'],
  [9, '00:09', '00:09'],
  [61, '1:01', '01:01'],
  [3725, '62:05', '62:05'],
])('%i seconds are left', (seconds, countdown, clock) => expect([countdownText(seconds), clockText(seconds)]).toEqual([countdown, clock]));

// Thousands are cut and not rounded, so 1999 gives 1.9k instead of 2k. Exactly 1000 is still
// written out, and a whole number of thousands gets no decimal.
test.each([
  [1000, '1000'],
  [1999, '1.9k'],
  [25_000, '25k'],
])('a strength of %i', (power, text) => expect(powerText(power)).toBe(text));

test('a month reaches from its first to its last day', () => {
  // Date counts months from 0, so this is a day in February 2024, a leap year with 29 days. The
  // results are in seconds, hence the factor 1000 below.
  const { from, to } = monthOf(new Date(2024, 1, 17, 15));
  expect([from, to].map((at) => new Date(Number(at) * 1000).getDate())).toEqual([1, 29]);
});

test('a questionnaire can be sent once each question has an answer', async () => {
  const { uid, token } = signedInPerson(service);
  startSession(uid, token);
  const { questions, isComplete, toggle, send } = createSurvey(afterOrder);
  const [again, matters] = questions;
  // This question holds one answer, so the 1 replaces the 0. The survey is still incomplete,
  // because the second question has none.
  for (const index of [0, 1]) toggle(again!, index);
  expect(isComplete.value).toBe(false);
  // Sending too early is refused, and the single row at the end shows that nothing was stored by
  // it.
  await expect(send()).rejects.toThrow();
  // This question holds several answers: 2, 1 and 0 are added, the second 1 takes the first away,
  // and 0 and 2 remain in ascending order.
  for (const index of [2, 1, 0, 1]) toggle(matters!, index);
  expect([again!.chosen.value, matters!.chosen.value, isComplete.value]).toEqual([[1], [0, 2], true]);
  await send();
  expect(service.database.all('SELECT uid FROM companion_survey')).toEqual([{ uid }]);
});
