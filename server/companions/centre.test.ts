/*
 * Checks the companion's side of the service through its public calls: taking orders, greetings,
 * working hours, quick orders and the ranking of givers. Ana is hired once and serves as the
 * companion in several tests, so what one test changes about her is still there in the next. Where
 * a test needs a history without such traces, it signs in new people. Some rows are written
 * straight into the database, because only their effect on the answers matters.
 */
import { expect, test } from 'vitest';
import { PlatformContribution } from '#proto/activity/platformcontribution/platformcontribution_pb';
import { Channel } from '#proto/channel/channel_pb';
import { TakeOrderType } from '#proto/game_accompany/enums_pb';
import { GameAccompany } from '#proto/game_accompany/game_accompany_pb';
import { FlashOrderGameType, FlashOrderService } from '#proto/gameaccompany/flashorder/flashorder_pb';
import { Order, OrderState } from '#proto/gameaccompany/order_pb';
import { saveTags } from '#server/profile/tags';
import { createRoom } from '#server/room/rooms';
import { signedInPerson, useService } from '#server/testing';
import { moveCoins } from '#server/wallet/wallet';
import { isWorkTime } from './centre';
import { hire } from './testing';

const service = await useService();
const apis = { centre: GameAccompany, orders: Order, quick: FlashOrderService };
const [ana, ben] = [signedInPerson(service, { nickname: 'Ana' }, apis), signedInPerson(service, { nickname: 'Ben' }, apis)];
hire(service, ana.uid);

test('who takes no orders is out of the list, and can’t be ordered', async () => {
  // Ben asks, because the list matters as others see it.
  const isListed = async () => (await ben.centre.getSkillList({})).skillCover.some(({ uid }) => uid === ana.uid);
  expect(await isListed()).toBe(true);
  await ana.centre.setPersonalCenter({ takeOrderType: TakeOrderType.TAKE_ORDER_REJECT });
  expect(await isListed()).toBe(false);
  const order = { companionUid: ana.uid, skillId: `${ana.uid}_mobile_legends`, times: 1, totalPrice: 60 };
  await expect(ben.orders.create(order)).rejects.toThrow('doesn’t take your orders');
  // Who answers a quick order takes that one all the same.
  moveCoins(service, { requestId: 'ben', to: ben.uid, amount: 60, reason: 'top up' });
  const { orderId } = (await ben.quick.createFlashOrder({})).order!.order!;
  await ana.quick.offerOrder({ orderId });
  // This is the order that was refused above, with nothing added but flashorderId, and Ana still
  // rejects orders. So it is her offer that opens the way.
  await ben.orders.create({ ...order, flashorderId: orderId });
  // Ana is shared with the tests below, so she takes orders again.
  await ana.centre.setPersonalCenter({ takeOrderType: TakeOrderType.TAKE_ORDER_NORMAL });
  expect(await isListed()).toBe(true);
});

test('a companion greets once a day, with other words outside working hours', async () => {
  // Counts only what Ana sent to Ben; letters the other way don't disturb the number.
  const letters = () =>
    service.database.get<{ count: bigint }>('SELECT count(*) AS count FROM message WHERE sender = ? AND receiver = ?', [ana.uid, ben.uid])!
      .count;
  await ben.centre.accompanyAutoReply({ companionId: ana.uid });
  expect(letters()).toBe(0n); // she has written nothing
  service.database.run("UPDATE companion_skill SET greeting = 'Hi', greeting_away = 'Tomorrow' WHERE uid = ?", [ana.uid]);
  for (const _visit of [1, 2]) await ben.centre.accompanyAutoReply({ companionId: ana.uid });
  expect(letters()).toBe(1n);
  // A companion may open their own page: the call has to go through without an error.
  await ana.centre.accompanyAutoReply({ companionId: ana.uid });

  const week = [{ localizedWeekKey: 'monday', selected: true }];
  // Minutes that aren't given are 0, so the shift runs from minute 1320 to minute 120 of the next
  // day. takeOrderType is left out and so stays as it was.
  await ana.centre.setPersonalCenter({ timeTag: { week, since: { hours: 22 }, until: { hours: 2 } } });
  // The copy of the service gets its own clock, so the shared one isn't touched.
  const worksAt = (moment: string) => isWorkTime({ ...service, now: () => Date.parse(moment) }, ana.uid);
  // The first of January 2024 is a Monday. Its shift lasts 240 minutes: 21:59 is too early, 22:00
  // is in, Tuesday 01:59 still belongs to Monday's shift and 02:00 is its end, which no longer
  // counts. Tuesday 22:00 is out because only Monday was chosen.
  const moments = ['2024-01-01T21:59Z', '2024-01-01T22:00Z', '2024-01-02T01:59Z', '2024-01-02T02:00Z', '2024-01-02T22:00Z'];
  expect(moments.map(worksAt)).toEqual([false, true, true, false, false]);
});

test('a quick order begins with the wishes of the last one, and companions whom a locked room awaits come in', async () => {
  const apis = { orders: FlashOrderService, rooms: Channel };
  const [kim, lea] = [signedInPerson(service, {}, apis), signedInPerson(service, {}, apis)];
  saveTags(service, kim.uid, 'mobile_legends', { rank: ['rank_epic'] });
  const usual = async () => (await kim.orders.getFlashOrderPage({})).matchingFlashOrder?.metadata;
  // Kim has never made a quick order, so the wishes come from the tags saved in the profile.
  expect((await usual())?.mlbbTags?.tags.map(({ id }) => id)).toEqual(['rank_epic']);
  const room = createRoom(service, { ownerUid: kim.uid, name: 'Tea', tabId: 101, password: '1234' });
  await kim.rooms.quickJoinChannel({ channelId: room });
  await expect(lea.rooms.quickJoinChannel({ channelId: room })).rejects.toThrow('needs a password');
  moveCoins(service, { requestId: 'kim', to: kim.uid, amount: 100, reason: 'top up' });
  const gameType = FlashOrderGameType.FLASH_ORDER_GAME_TYPE_MLBB_ORDER_CHANNEL;
  const { order } = await kim.orders.createFlashOrder({ remark: 'Patient, please', gameType, channelId: room });
  // The open order alone doesn't unlock the room: Lea isn't a companion yet. Once she is hired,
  // the same call succeeds without the password.
  await expect(lea.rooms.quickJoinChannel({ channelId: room })).rejects.toThrow('needs a password');
  hire(service, lea.uid);
  await lea.rooms.quickJoinChannel({ channelId: room });
  await kim.orders.cancelOrder({ orderId: order!.order!.orderId });
  // The order was cancelled, yet its remark is still offered for the next one.
  expect((await usual())?.remark).toBe('Patient, please');
});

test('who has given a companion most stands first, by gifts and by orders', async () => {
  const [kim, lea] = [signedInPerson(service, {}, { ranks: PlatformContribution }), signedInPerson(service)];
  const gift = 'INSERT INTO gift_record (gift_id, amount, price, sender, receiver, at) VALUES (1, 1, ?, ?, ?, 1)';
  service.database.run(gift, [50, kim.uid, ana.uid]);
  service.database.run(gift, [40, lea.uid, ana.uid]);
  const order = `INSERT INTO companion_order (uid, companion_uid, collection, price, discount, times, total, state, created_at)
    VALUES (?, ?, 'mobile_legends', 60, 100, 1, 60, ?, 1)`;
  // Kim leads by gifts alone, 50 to 40. Lea's finished order adds 60 and makes 100, while Kim's
  // cancelled one adds nothing, so the order of the two turns round.
  service.database.run(order, [lea.uid, ana.uid, OrderState.FINISHED_BY_USER]);
  service.database.run(order, [kim.uid, ana.uid, OrderState.INVALID_CANCELLED]);
  // No type is given, so gifts and orders are both counted.
  const { rankList } = await kim.ranks.getPlatformContributionsRank({ targetUid: ana.uid, topN: 3 });
  expect(rankList[0]?.items.map(({ uid, goldCoinCount }) => [uid, goldCoinCount])).toEqual([
    [lea.uid, 100],
    [kim.uid, 50],
  ]);
});
