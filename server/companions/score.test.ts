import { expect, test } from 'vitest';
import { Order, OrderState } from '#proto/gameaccompany/order_pb';
import { signedInPerson, useService } from '#server/testing';
import { WEEK_MS } from '#server/weeks';
import { levelOf, scoreOf } from './score';
import { hire } from './testing';

const service = await useService();

test('a companion rises with content customers who come back, on Monday', async () => {
  const [ana, ben] = [signedInPerson(service, {}, { orders: Order }), signedInPerson(service)];
  hire(service, ben.uid);
  const before = levelOf(service, ben.uid);
  for (const id of [1, 2, 3, 4, 5, 6]) {
    service.database.run(
      `INSERT INTO companion_order (id, uid, companion_uid, collection, price, discount, times, total, state, created_at)
       VALUES (?, ?, ?, 'mobile_legends', 60, 100, 1, 60, ?, ?)`,
      [id, ana.uid, ben.uid, OrderState.FINISHED_BY_USER, service.now()],
    );
    await ana.orders.evaluate({ orderId: `${id}`, scoreSkill: 10, scoreAttitude: 10 });
  }
  expect(scoreOf(service, ben.uid, service.now())).toMatchObject({ ability: 200 + 6 * 10 + 5 * 5, deduct: 0 });
  expect(levelOf(service, ben.uid)).toBe(before);
  expect(levelOf({ ...service, now: () => Date.now() + WEEK_MS }, ben.uid)).toBe(before + 1);
});
