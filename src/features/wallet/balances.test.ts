/*
 * Checks against a test service that a pushed coin count survives the answer to a request made
 * before it.
 */
import { create } from '@bufbuild/protobuf';
import { anyPack } from '@bufbuild/protobuf/wkt';
import { expect, test } from 'vitest';
import { dispatchPush } from '#core/push/subscribe';
import { sessionScope, startSession } from '#core/session';
import { CoinUpdateEventSchema } from '#proto/pay/pay_pb';
import { signedInPerson } from '#server/testing';
import { moveCoins } from '#server/wallet/wallet';
import { connectToService } from '#testing';
import { coins, keepBalances, refreshCoins } from './balances';

const service = await connectToService();

test('what was told meanwhile is newer than an answer that comes late', async () => {
  const { uid, token } = signedInPerson(service);
  moveCoins(service, { requestId: `pocket ${uid}`, to: uid, amount: 100, reason: 'top up' });
  startSession(uid, token);
  keepBalances(sessionScope());
  // It must not be awaited yet: the push has to arrive while this request is open. If the request
  // is number 1, the push becomes 2, and the answer, being older, leaves the 70 alone.
  const late = refreshCoins();
  dispatchPush(anyPack(CoinUpdateEventSchema, create(CoinUpdateEventSchema, { uid, coin: 70n })));
  await late;
  expect(coins.value).toBe(70);
});
