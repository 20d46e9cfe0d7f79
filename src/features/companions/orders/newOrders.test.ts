/*
 * Checks that a companion who signs in after an order was placed and paid gets the page for new
 * orders. The order is made entirely through the test service; then the session starts and the
 * test waits for the page to open.
 */
import { beforeAll, expect, test } from 'vitest';
import { openPages } from '#core/pages';
import { setPageDefinitions } from '#core/pages/navigation';
import { keepPersonalPush } from '#core/push/pushStream';
import { appScope, startSession } from '#core/session';
import { refreshMyProfile } from '#features/account';
import { GameAccompany } from '#proto/game_accompany/game_accompany_pb';
import { Order } from '#proto/gameaccompany/order_pb';
import { signedInPerson } from '#server/testing';
import { moveCoins } from '#server/wallet/wallet';
import { connectToService, until } from '#testing';
import { announceNewOrders } from './newOrders';

const service = await connectToService();
// No page stack is set up here, which is why the test below looks for one name among the open
// pages and not for an exact list.
beforeAll(() => {
  setPageDefinitions(() => ({ look: () => ({ kind: 'page', draw: () => null }) }));
  keepPersonalPush(appScope);
  announceNewOrders(appScope);
});

test('a companion hears of an order that was placed while they were away', async () => {
  const ben = signedInPerson(service, { nickname: 'Ben' }, { skills: GameAccompany });
  const ana = signedInPerson(service, {}, { orders: Order });
  // Ben has to become a companion before Ana can order from him.
  await ben.skills.applyCompanion({});
  // Exactly the price of one order, so the payment below goes through and leaves nothing over.
  moveCoins(service, { requestId: 'pocket', to: ana.uid, amount: 60, reason: 'test' });
  const request = { companionUid: ben.uid, skillId: `${ben.uid}_mobile_legends`, times: 1, totalPrice: 60 };
  const { gameAccompanyOrderInfo } = await ana.orders.create(request);
  await ana.orders.pay({ orderId: gameAccompanyOrderInfo!.order!.orderId, price: 60 });

  // Signing in comes only after the payment, so nobody was signed in on this device while the
  // order was placed.
  startSession(ben.uid, ben.token);
  await refreshMyProfile();
  // The page opens some time after sign-in, so the check is repeated until it holds.
  await until(() => expect(openPages.value.map(({ name }) => name)).toContain('new_order'));
});
