/*
 * Checks how a companion's score adds up from reviews, answer times, minutes online and labels,
 * and when it changes the level. The tests share one service, so each signs in people of its own.
 * Orders are written straight into the table to give them the states and times needed.
 */
import { expect, test } from 'vitest';
import { Order, OrderState } from '#proto/gameaccompany/order_pb';
import { WEEK_MS } from '#server/base/weeks';
import { signedInPerson, useService } from '#server/testing';
import { labelsOf } from './labels';
import { countOnline, levelOf, scoreOf } from './score';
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
  // Six full reviews bring 60, and six orders by one customer are five comebacks at 5 each.
  // Without paid_at or counted minutes, service and activity stay at their starting 30 and 15.
  expect(scoreOf(service, ben.uid, service.now())).toMatchObject({ ability: 200 + 6 * 10 + 5 * 5, service: 30, activity: 15, deduct: 0 });
  expect(levelOf(service, ben.uid)).toBe(before);
  // The level goes by the score at the start of the week, so these orders count only a week later:
  // 285 + 30 + 15 = 330 passes the 300 for gold.
  expect(levelOf({ ...service, now: () => Date.now() + WEEK_MS }, ben.uid)).toBe(before + 1);
});

test('what counts is how fast a companion answers, not how late the customer paid, and how long they are here', () => {
  const [ana, ben] = [signedInPerson(service), signedInPerson(service)];
  hire(service, ben.uid);
  const MINUTE = 60_000;
  // Payment comes ten minutes after creation, a delay that must not count. Only state 10 gets
  // accepted_at; otherwise the wait runs to ended_at.
  const answered = (afterMs: number, state: OrderState) =>
    service.database.run(
      `INSERT INTO companion_order (uid, companion_uid, collection, price, discount, times, total, state, created_at, paid_at, accepted_at, ended_at)
       VALUES (?, ?, 'mobile_legends', 60, 100, 1, 60, ?4, ?5 - 600000, ?5, CASE WHEN ?4 = 10 THEN ?5 + ?3 END, ?5 + ?3)`,
      [ana.uid, ben.uid, afterMs, state, service.now() - 1],
    );
  answered(MINUTE / 2, OrderState.FINISHED_BY_USER);
  expect(scoreOf(service, ben.uid, service.now()).service).toBe(33);
  answered(15 * MINUTE, OrderState.INVALID_TIMEOUT);
  // Fifteen minutes would cost 5, but the loss stops at 4: 33 - 4 = 29.
  expect(scoreOf(service, ben.uid, service.now()).service).toBe(29);

  const here = (minute: number) => countOnline({ ...service, now: () => service.now() + minute * MINUTE, connected: () => [ben.uid] });
  // The first call opens a row with 0 minutes and later ones add to it. Two full hours make 15 + 2
  // = 17.
  for (let minute = 0; minute <= 125; minute++) here(minute);
  here(125); // within the same minute
  expect(scoreOf(service, ben.uid, service.now() + 126 * MINUTE).activity).toBe(17);
});

test('what customers agree on becomes a label', () => {
  const ben = signedInPerson(service);
  hire(service, ben.uid);
  for (const by of ['Ana', 'Cleo', 'Dana'])
    service.database.run(
      `INSERT INTO companion_order (uid, companion_uid, collection, price, discount, times, total, state, created_at, comments)
       VALUES (?, ?, 'mobile_legends', 60, 100, 1, 60, ?, 1, '["voice"]')`,
      [signedInPerson(service, { nickname: by }).uid, ben.uid, OrderState.FINISHED_BY_USER],
    );
  expect(labelsOf(service, ben.uid)).toEqual(['Suara bagus']);
  // Created in 1970, these orders lie outside the month that is scored, yet their label still
  // brings 5.
  expect(scoreOf(service, ben.uid, service.now()).label).toBe(5);
});
