/*
 * Checks the weekly playmates prize end to end against a service with a real database table.
 * Orders are written straight into the table, the standings are read for the running week, then
 * the payout runs with a clock set one week on.
 */
import { expect, test } from 'vitest';
import { OrderState } from '#proto/gameaccompany/order_pb';
import { WEEK_MS, weekOf } from '#server/base/weeks';
import { signedInPerson, useService } from '#server/testing';
import { balanceOf } from '#server/wallet/wallet';
import { describePlaymateWeek, payBestPlaymates } from './week';

const service = await useService({ world: 'none' });

test('who has played most with companions within a week gets the prize when it is over, once', () => {
  const [ana, ben, companion] = ['Ana', 'Ben', 'Cleo'].map((nickname) => signedInPerson(service, { nickname }).uid);
  // The time given serves as both creation and end; only the end decides to which week an order
  // counts.
  const order = (uid: bigint, times: number, at: number, state = OrderState.FINISHED_BY_USER) =>
    service.database.run(
      `INSERT INTO companion_order (uid, companion_uid, collection, price, discount, times, total, state, created_at, ended_at)
       VALUES (?, ?, 'pubg', 10, 100, ?, 10, ?, ?, ?)`,
      [uid, companion!, times, state, at, at],
    );
  const week = weekOf(Date.now());
  order(ana!, 1, week + 1);
  order(ben!, 2, week + 2);
  // Neither this cancelled order nor the next one, which ended a millisecond before the week
  // began, may count: Ana stays at 1 game, not 15.
  order(ana!, 5, week + 3, OrderState.INVALID_CANCELLED);
  order(ana!, 9, week - 1);
  expect(describePlaymateWeek(service, ana!, { language: 'en' }).list.map(({ name, games }) => [name, games])).toEqual([
    ['Ben', 2],
    ['Ana', 1],
  ]);
  // A shallow copy with another clock still uses the same database, so the balances can be read
  // through the original service.
  const later = { ...service, now: () => week + WEEK_MS };
  payBestPlaymates(later);
  payBestPlaymates(later);
  expect([ben!, ana!].map((uid) => balanceOf(service, uid, 'amethyst'))).toEqual([1000n, 600n]);
});
