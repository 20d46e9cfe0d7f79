import { expect, test } from 'vitest';
import { TakeOrderType } from '#proto/game_accompany/enums_pb';
import { GameAccompany } from '#proto/game_accompany/game_accompany_pb';
import { Order } from '#proto/gameaccompany/order_pb';
import { signedInPerson, useService } from '#server/testing';
import { isWorkTime } from './centre';
import { hire } from './testing';

const service = await useService();
const apis = { centre: GameAccompany, orders: Order };
const [ana, ben] = [signedInPerson(service, { nickname: 'Ana' }, apis), signedInPerson(service, { nickname: 'Ben' }, apis)];
hire(service, ana.uid);

test('who takes no orders is out of the list, and can’t be ordered', async () => {
  const isListed = async () => (await ben.centre.getSkillList({})).skillCover.some(({ uid }) => uid === ana.uid);
  expect(await isListed()).toBe(true);
  await ana.centre.setPersonalCenter({ takeOrderType: TakeOrderType.TAKE_ORDER_REJECT });
  expect(await isListed()).toBe(false);
  const order = { companionUid: ana.uid, skillId: `${ana.uid}_mobile_legends`, times: 1, totalPrice: 60 };
  await expect(ben.orders.create(order)).rejects.toThrow('doesn’t take your orders');
  await ana.centre.setPersonalCenter({ takeOrderType: TakeOrderType.TAKE_ORDER_NORMAL });
  expect(await isListed()).toBe(true);
});

test('a companion greets once a day, with other words outside working hours', async () => {
  const letters = () =>
    service.database.get<{ count: bigint }>('SELECT count(*) AS count FROM message WHERE sender = ? AND receiver = ?', [ana.uid, ben.uid])!
      .count;
  await ben.centre.accompanyAutoReply({ companionId: ana.uid });
  expect(letters()).toBe(0n); // she has written nothing
  service.database.run("UPDATE companion_skill SET greeting = 'Hi', greeting_away = 'Tomorrow' WHERE uid = ?", [ana.uid]);
  for (const _visit of [1, 2]) await ben.centre.accompanyAutoReply({ companionId: ana.uid });
  expect(letters()).toBe(1n);
  await ana.centre.accompanyAutoReply({ companionId: ana.uid });

  const week = [{ localizedWeekKey: 'monday', selected: true }];
  await ana.centre.setPersonalCenter({ timeTag: { week, since: { hours: 22 }, until: { hours: 2 } } });
  const worksAt = (moment: string) => isWorkTime({ ...service, now: () => Date.parse(moment) }, ana.uid);
  const moments = ['2024-01-01T21:59Z', '2024-01-01T22:00Z', '2024-01-02T01:59Z', '2024-01-02T02:00Z', '2024-01-02T22:00Z'];
  expect(moments.map(worksAt)).toEqual([false, true, true, false, false]);
});
