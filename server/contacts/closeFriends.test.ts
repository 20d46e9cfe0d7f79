/*
 * Checks what confidants, mentors and companions get back from the CloseFriend calls. Rows go
 * straight into the tables and bringCloser raises the closeness, so a test starts from a known
 * bond without sending or answering an invitation. The tests share one service and its database,
 * so each signs in people of its own and asks only for lists and balances that belong to them.
 */
import { expect, test } from 'vitest';
import { CloseFriend } from '#proto/closefriend/closefriend_pb';
import { OrderState } from '#proto/gameaccompany/order_pb';
import { signedInPerson, useService } from '#server/testing';
import { balanceOf } from '#server/wallet/wallet';
import { bringCloser } from './intimacy';

const service = await useService();
const person = (nickname: string) => signedInPerson(service, { nickname }, { people: CloseFriend });

test('both confidants find each other, with what they have reached', async () => {
  const [mentor, newcomer, other] = [person('Mia'), person('Noa'), person('Oli')];
  // A bond counts as answered once since is set; its value matters here only for not being null.
  service.database.run('INSERT INTO confidant (mentor, uid, since) VALUES (?, ?, 1)', [mentor.uid, newcomer.uid]);
  service.database.run('INSERT INTO confidant (mentor, uid) VALUES (?, ?)', [mentor.uid, other.uid]); // not answered yet
  bringCloser(service, mentor.uid, newcomer.uid, 30);
  // Thirty points reach the first step and not the second. The two empty objects match whatever
  // the later steps hold, but there must be exactly four steps, because toMatchObject compares the
  // length of arrays.
  const reached = { task: { statuses: [{ complete: true }, { complete: false }, {}, {}], allCompleted: false } };
  expect((await mentor.people.getCloseFriendList({})).CloseFriendInfoList).toMatchObject([{ uid: newcomer.uid, ...reached }]);
  expect((await newcomer.people.getCloseFriendList({})).CloseFriendInfoList).toMatchObject([{ uid: mentor.uid, ...reached }]);
  expect((await other.people.getCloseFriendList({})).CloseFriendInfoList).toEqual([]);
});

test('who takes a newcomer along is paid for each step once; the newcomer is not', async () => {
  const [mentor, newcomer] = [person('Mia'), person('Noa')];
  const diamonds = () => [mentor, newcomer].map(({ uid }) => balanceOf(service, uid, 'blueDiamond'));
  bringCloser(service, mentor.uid, newcomer.uid, 30);
  expect(diamonds()).toEqual([0n, 0n]); // not confidants yet
  service.database.run('INSERT INTO confidant (mentor, uid, since) VALUES (?, ?, 1)', [mentor.uid, newcomer.uid]);
  // The pair is named the other way round here: the diamonds must go to the mentor of the bond,
  // not to whoever comes first in the call.
  bringCloser(service, newcomer.uid, mentor.uid, 50);
  bringCloser(service, mentor.uid, newcomer.uid, 5);
  expect(diamonds()).toEqual([12n, 0n]);
  expect((await mentor.people.getCloseFriendList({})).CloseFriendInfoList).toMatchObject([{ task: { award: '12 💎' } }]);
  expect((await mentor.people.getUserTotalBenefit({})).benefit).toBe('12 💎');
});

test('a companion finds who has played with them, and how often', async () => {
  const [companion, ana, ben] = [person('Cleo'), person('Ana'), person('Ben')];
  const order = (uid: bigint, state: OrderState) =>
    service.database.run(
      `INSERT INTO companion_order (uid, companion_uid, collection, price, discount, times, total, state, created_at)
       VALUES (?, ?, 'mobile_legends', 10, 100, 1, 10, ?, 1)`,
      [uid, companion.uid, state],
    );
  order(ana.uid, OrderState.FINISHED_BY_USER);
  // A refused order doesn't count, so Ben is missing from the list, while both ways of finishing
  // count and give Ana 2.
  order(ben.uid, OrderState.INVALID_REFUSED);
  order(ana.uid, OrderState.FINISHED_BY_COMPANION);
  const { customerUserList } = await companion.people.getCustomerList({});
  expect(customerUserList).toMatchObject([{ userInfo: { uid: ana.uid }, orderNum: 2 }]);
});
