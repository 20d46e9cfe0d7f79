/*
 * Fills treasure boxes through deliver, the same way that gifts reach them in a room, and checks
 * who gets which prize and when it is told. The first box takes 2000, and the amounts are chosen
 * to stop just short of that, reach it or run over. Pushes are watched with spies, and later
 * moments are simulated by copies of the service with another clock. Each test opens its own room,
 * so that boxes filled in one don't count in another.
 */
import { expect, test, vi } from 'vitest';
import { DAY_MS } from '#core/clock';
import type { ChannelNotifyMessage } from '#proto/channel/notify_pb';
import { TopicChannel } from '#proto/topic_channel/topic_channel_pb';
import { giftOf } from '#server/gifts/giftList';
import { deliver } from '#server/gifts/giving';
import { callAs, signedInPerson, useService } from '#server/testing';
import { tellPrizes } from './boxes';
import { enterRoom, leaveRoom } from './presence';
import { createRoom, roomOf } from './rooms';

const service = await useService();

test('gifts fill one treasure box after the other; each opens once, with the best prize for who gave most', async () => {
  const [rich, last] = [signedInPerson(service, { nickname: 'Rich' }), signedInPerson(service, { nickname: 'Last' })];
  const channelId = createRoom(service, { ownerUid: rich.uid, name: 'Tea', tabId: 101 });
  for (const { uid } of [rich, last]) enterRoom(service, roomOf(service, channelId), uid);
  // The spy still lets pushes through. It has to be in place before the first gift, or openings
  // would be missed.
  const told = vi.spyOn(service, 'pushToRoom');
  // Price and amount are the same here, so the numbers below can be read as what goes into the
  // box.
  const give = (sender: bigint, amount: number) =>
    deliver(service, {
      data: giftOf(1n)!,
      amount,
      sender,
      receivers: [{ uid: rich.uid, nickname: '', gender: 1 }],
      roomId: channelId,
      price: amount,
    });
  const openings = () =>
    told.mock.calls.filter(([, , record]) => (record as ChannelNotifyMessage).event?.case === 'channelBoxReady').length;
  // Each box as its progress, whether it is the one being filled, and the nickname of whoever made
  // it open.
  const boxes = async () =>
    (await callAs(service, TopicChannel, last.token).getChannelBoxInfo({ channelId, tabId: 101 })).boxList.map(
      ({ progressBarVal, inProgress, triggerNickname }) => [Number(progressBarVal), inProgress, triggerNickname],
    );
  give(rich.uid, 1990);
  expect(openings()).toBe(0);
  expect((await boxes())[0]).toEqual([1990, true, '']);
  // This gift fills the missing 10 and carries the other 10 over; with the 5 that follow, the
  // second box stands at 15.
  give(last.uid, 20);
  give(last.uid, 5);
  expect(openings()).toBe(1);
  expect((await boxes()).slice(0, 3)).toEqual([
    [2000, false, 'Last'],
    [15, true, ''],
    [0, false, ''],
  ]);
  // The best prize goes to who gave 1990, not to who made the box open with 20.
  const won = service.database.all("SELECT item FROM backpack WHERE uid = ? AND item LIKE 'gift %'", [rich.uid]);
  expect(won).toEqual([{ item: 'gift 8' }]);

  const push = vi.spyOn(service, 'pushToUser');
  const results = () => push.mock.calls.filter(([, , record]) => (record as ChannelNotifyMessage).event?.case === 'channelBoxResult');
  // Right after the opening nothing is told yet; the results wait for some seconds.
  tellPrizes(service);
  expect(results()).toEqual([]);
  // The second round shows that prizes are told once: both rounds together give one result for
  // each person.
  for (let times = 0; times < 2; times++) tellPrizes({ ...service, pushToUser: push, now: () => Date.now() + 8000 });
  expect(results().map(([uid]) => uid)).toEqual([rich.uid, last.uid]);
});

test('who gave most gets the best prize, also when somebody else fills the box after they have left', () => {
  const [best, last] = [signedInPerson(service), signedInPerson(service)];
  const room = roomOf(service, createRoom(service, { ownerUid: last.uid, name: 'Tea', tabId: 101 }));
  const give = (sender: bigint, amount: number) => {
    const receivers = [{ uid: last.uid, nickname: '', gender: 1 }];
    deliver(service, { data: giftOf(1n)!, amount, sender, receivers, roomId: room.id, price: amount });
  };
  for (const { uid } of [best, last]) enterRoom(service, room, uid);
  give(best.uid, 1900);
  // Leaves with 1900 in the box, before the last 100 open it. What somebody gave has to count
  // without their presence.
  leaveRoom(service, best.uid);
  give(last.uid, 100);
  expect(service.database.all("SELECT item FROM backpack WHERE uid = ? AND item LIKE 'gift %'", [best.uid])).toEqual([{ item: 'gift 8' }]);
});

test('a box that opens right before midnight can be opened again the next day', () => {
  const { uid } = signedInPerson(service, { nickname: 'Late' });
  const roomId = createRoom(service, { ownerUid: uid, name: 'Tea', tabId: 101 });
  // Here the day turns at 21:00 UTC, which is midnight at UTC+3, and not at a multiple of DAY_MS.
  // The next UTC midnight is taken as the base, so the moment always lies ahead.
  const midnight = Math.ceil(Date.now() / DAY_MS) * DAY_MS + 21 * 3_600_000;
  // Gives enough for one full box at the given moment, then counts the room's stored boxes over
  // all days.
  const openedAt = (now: number) => {
    const receivers = [{ uid, nickname: '', gender: 1 }];
    const then = { ...service, now: () => now };
    deliver(then, { data: giftOf(1n)!, amount: 2000, sender: uid, receivers, roomId, price: 2000 });
    return service.database.all('SELECT level FROM room_box WHERE room_id = ?', [roomId]).length;
  };
  expect(openedAt(midnight - 1000)).toBe(1);
  // A minute after the turn the same gift adds a second row, so yesterday's box doesn't block
  // today's.
  expect(openedAt(midnight + 60_000)).toBe(2);
});
