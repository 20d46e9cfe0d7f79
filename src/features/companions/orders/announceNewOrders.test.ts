/*
 * Checks, against a test service, that a companion who signs in is told of orders paid while they
 * were away, and that nothing pops up after they sign out. Two orders wait, so the test also
 * covers the one whose turn is still to come when the session ends.
 */
import { beforeAll, expect, test } from 'vitest';
import { openPages } from '#core/pages';
import { setPageDefinitions } from '#core/pages/navigation';
import { createEntry, setEntries } from '#core/pages/stack';
import { keepPersonalPush } from '#core/push/pushStream';
import { appScope, endSession, startSession } from '#core/session';
import { refreshMyProfile } from '#features/account';
import { Order } from '#proto/gameaccompany/order_pb';
import { hire } from '#server/companions/testing';
import { signedInPerson } from '#server/testing';
import { moveCoins } from '#server/wallet/wallet';
import { connectToService, until } from '#testing';
import { announceNewOrders } from './announceNewOrders';

const service = await connectToService();
// The page definitions draw nothing, as only the names of open pages count. The stack starts with
// the main page so that it can be compared exactly.
beforeAll(() => {
  setPageDefinitions(() => ({ look: () => ({ kind: 'page', draw: () => null }) }));
  setEntries([createEntry('main', {}, { kind: 'page', draw: () => null })]);
  keepPersonalPush(appScope);
  announceNewOrders(appScope);
});

test('a companion hears of orders that were placed while they were away, and nobody else at this device does', async () => {
  const ben = signedInPerson(service, { nickname: 'Ben' });
  hire(service, ben.uid);
  // Each customer gets 60 coins, just the price of the order, and pays at once. Both orders are
  // then waiting for acceptance before Ben signs in.
  for (const customer of ['Ana', 'Eve']) {
    const { uid, orders } = signedInPerson(service, {}, { orders: Order });
    moveCoins(service, { requestId: customer, to: uid, amount: 60, reason: 'test' });
    const request = { companionUid: ben.uid, skillId: `${ben.uid}_mobile_legends`, times: 1, totalPrice: 60 };
    const { gameAccompanyOrderInfo } = await orders.create(request);
    await orders.pay({ orderId: gameAccompanyOrderInfo!.order!.orderId, price: 60 });
  }
  const names = () => openPages.value.map(({ name }) => name);
  // The profile is needed too, since waiting orders are looked up only for someone tagged as a
  // companion. The exact list shows that two orders open a single page.
  const signIn = async () => {
    startSession(ben.uid, ben.token);
    await refreshMyProfile();
    await until(() => expect(names()).toEqual(['main', 'new_order']));
  };
  await signIn();
  // The session ends before the page is closed, so the second order gets its turn when nobody is
  // signed in. Index 1 is the new order page, above main.
  endSession();
  openPages.value[1]!.close();
  await new Promise((resolve) => setTimeout(resolve, 1000)); // the second one's turn
  expect(names()).toEqual(['main']);
  // Ending the session also forgot which orders were announced, so the same ones must be told
  // again.
  await signIn();
});
