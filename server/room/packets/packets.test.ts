/*
 * Runs the lucky bags end to end against a service with a database: mostly through the RPC client
 * of a signed-in person, with the wallet's balances as the proof that no coin appears or vanishes.
 * The tests share one service but make their own people and rooms, so balances in one don't touch
 * another. The last test starts a service of its own, because it needs a world with people in it.
 */
import { expect, test, vi } from 'vitest';
import type { ChannelNotifyMessage } from '#proto/channel/notify_pb';
import {
  RedPacketApi,
  RedPacketOpenResult,
  RedPacketReceiveCondition,
  RedPacketSendResult,
  RedPacketStatus,
} from '#proto/kesto/activity/red_packet_pb';
import { createRandom } from '#server/base/random';
import { follows } from '#server/contacts/follows';
import { startService } from '#server/start';
import { signedInPerson, useService } from '#server/testing';
import { balanceOf, moveCoins } from '#server/wallet/wallet';
import { act } from '#server/world/life';
import { enterRoom } from '../presence';
import { createRoom, roomOf } from '../rooms';
import { shareLuckyBag } from './life';
import { returnPackets } from './packets';

const service = await useService();
const newPerson = (nickname = 'Ana') => signedInPerson(service, { nickname }, { packets: RedPacketApi });

/**
 * The sender owns the room, is present in it and has a known balance, so a test can compare exact
 * sums afterwards. The request id contains the room's id and so differs for each call.
 */
function newRoom(coins = 10_000) {
  const sender = newPerson('Rich');
  const roomId = createRoom(service, { ownerUid: sender.uid, name: 'Tea', tabId: 101 });
  enterRoom(service, roomOf(service, roomId), sender.uid);
  if (coins) moveCoins(service, { requestId: `start ${roomId}`, to: sender.uid, amount: coins, reason: 'test' });
  return { sender, roomId };
}

const total = (amounts: readonly bigint[]) => amounts.reduce((sum, amount) => sum + amount, 0n);

test('a thousand people reach for a hundred shares at once: a hundred get one each, and the sum is exact', async () => {
  const { sender, roomId } = newRoom();
  const { info } = await sender.packets.sendRedPacket({ roomId, amount: 9_973n, count: 100 });
  expect(balanceOf(service, sender.uid)).toBe(27n);
  const people = Array.from({ length: 1000 }, () => signedInPerson(service));
  // All requests go through the sender's client; the authorization header makes each count as
  // another person. That spares a thousand clients.
  const reach = ({ token }: { token: string }) =>
    sender.packets.openRedPacket({ redPacketId: info!.id, roomId }, { headers: { authorization: `Bearer ${token}` } });
  // The requests start together, so any gap between reading what is left and writing it back would
  // show up as a 101st winner or a wrong sum.
  const answers = await Promise.all(people.map(reach));
  const lucky = answers.filter(({ result }) => result === RedPacketOpenResult.RED_PACKET_OPEN_RESULT_SUCCESS);
  const late = answers.filter(({ result }) => result === RedPacketOpenResult.RED_PACKET_OPEN_RESULT_EMPTY);
  expect([lucky.length, late.length]).toEqual([100, 900]);
  expect(lucky.every(({ amount }) => amount > 0n)).toBe(true);
  // The bag took 9,973 of 10,000 coins, which left the sender 27. The people began with nothing,
  // so their balances must add up to the whole bag; the last share takes whatever remains.
  expect(total(people.map(({ uid }) => balanceOf(service, uid)))).toBe(9_973n);

  const { list, info: after } = await sender.packets.getRedPacketDetail({ redPacketId: info!.id });
  expect(after).toMatchObject({ status: RedPacketStatus.RED_PACKET_STATUS_FINISHED, remainAmount: 0n, remainCount: 0 });
  expect(total(list.map(({ amount }) => amount))).toBe(9_973n);
  // The luckiest share is marked only once the bag is over, which the hundredth share has just
  // brought about.
  const [best] = list.filter(({ isLuckiest }) => isLuckiest);
  expect(list.every(({ amount }) => amount <= best!.amount)).toBe(true);
});

test('who has opened a bag gets nothing more from it, and what nobody took goes back once', async () => {
  const { sender, roomId } = newRoom(1000);
  const guest = newPerson();
  const { info } = await sender.packets.sendRedPacket({ roomId, amount: 1000n, count: 3 });
  const open = () => guest.packets.openRedPacket({ redPacketId: info!.id, roomId });
  const { amount } = await open();
  expect((await open()).result).toBe(RedPacketOpenResult.RED_PACKET_OPEN_RESULT_ALREADY_RECEIVED);
  // At the real time the bag isn't due yet, so this must give nothing back: the sender put in all
  // 1000 coins and still has 0.
  returnPackets(service);
  expect(balanceOf(service, sender.uid)).toBe(0n);
  // The shifted clock is ten minutes ahead, just as long as a bag stays open, and a bag is due
  // from that very moment on. The second round must find nothing, since the first has marked the
  // bag as over.
  for (let times = 0; times < 2; times++) returnPackets({ ...service, now: () => Date.now() + 600_000 });
  expect([balanceOf(service, sender.uid), balanceOf(service, guest.uid)]).toEqual([1000n - amount, amount]);
  // The service's own clock hasn't moved, so it is the mark that refuses the newcomer. Two shares
  // were left, otherwise the answer would be that the bag is empty.
  expect((await newPerson().packets.openRedPacket({ redPacketId: info!.id, roomId })).result).toBe(
    RedPacketOpenResult.RED_PACKET_OPEN_RESULT_EXPIRED,
  );
  expect((await guest.packets.listUserReceiveRecord({})).list).toMatchObject([{ amount, senderNickname: 'Rich' }]);
});

test('who opens a bag follows whom it asks for, and can thank the sender once', async () => {
  const { sender, roomId } = newRoom();
  const guest = newPerson();
  enterRoom(service, roomOf(service, roomId), guest.uid);
  const condition = RedPacketReceiveCondition.RED_PACKET_RECEIVE_CONDITION_FOLLOW_USER;
  // The guest doesn't follow the sender yet, so opening the bag creates the follow and the answer
  // names the condition. Had they followed already, it would name none.
  const { info } = await sender.packets.sendRedPacket({ roomId, amount: 100n, count: 3, condition });
  expect(await guest.packets.openRedPacket({ redPacketId: info!.id, roomId })).toMatchObject({ conditionResult: condition });
  expect(follows(service, guest.uid, sender.uid)).toBe(true);

  // Watching starts only after the bag was sent and opened, so those pushes don't count. Two
  // attempts at thanks must then lead to a single message.
  const told = vi.spyOn(service, 'pushToRoom');
  const thank = () => guest.packets.sendThanks({ roomId, toUid: sender.uid });
  expect([(await thank()).success, (await thank()).success]).toEqual([true, false]);
  const said = told.mock.calls.map(([, , record]) => (record as ChannelNotifyMessage).event?.case);
  expect(said).toEqual(['channelImMessage']);
});

test.each([
  ['too small', { amount: 99n }, RedPacketSendResult.RED_PACKET_SEND_RESULT_INVALID_PARAM],
  ['for too few', { count: 2 }, RedPacketSendResult.RED_PACKET_SEND_RESULT_INVALID_PARAM],
  ['beyond the balance', { amount: 20_000n }, RedPacketSendResult.RED_PACKET_SEND_RESULT_BALANCE_NOT_ENOUGH],
  ['into another room', { roomId: 1n }, RedPacketSendResult.RED_PACKET_SEND_RESULT_FORBIDDEN],
])('a bag %s is refused, and costs nothing', async (_what, wish, result) => {
  const { sender, roomId } = newRoom();
  // The wish is spread last and replaces one valid value at a time. 99 and 2 lie one below the
  // bounds of 100 and 3, while 20,000 is within the bounds but above the 10,000 coins owned.
  expect(await sender.packets.sendRedPacket({ roomId, amount: 1000n, count: 10, ...wish })).toMatchObject({ result });
  expect(balanceOf(service, sender.uid)).toBe(10_000n);
});

test('nobody reaches from outside into a locked room, or past its owner’s block', async () => {
  const { sender, roomId } = newRoom();
  const { info } = await sender.packets.sendRedPacket({ roomId, amount: 1000n, count: 3 });
  const reach = (person: ReturnType<typeof newPerson>) => person.packets.openRedPacket({ redPacketId: info!.id, roomId });
  const forbidden = { result: RedPacketOpenResult.RED_PACKET_OPEN_RESULT_FORBIDDEN };
  const blocked = newPerson();
  // The sender owns the room, so this is the owner's block. It is tried before the password is
  // set, so that only the block can be the reason for the refusal.
  service.database.run('INSERT INTO block (uid, target, since) VALUES (?, ?, 0)', [sender.uid, blocked.uid]);
  expect(await reach(blocked)).toMatchObject(forbidden);
  service.database.run("UPDATE room SET password = '1234' WHERE id = ?", [roomId]);
  expect(await reach(newPerson())).toMatchObject(forbidden);
});

test('the people of the world leave a bag where a guest is, and leave something in it for them', async () => {
  const living = await startService({ world: 'still' });
  const guest = signedInPerson(living, {}, { packets: RedPacketApi });
  const { room_id: roomId } = living.database.get<{ room_id: bigint }>(
    'SELECT room_id FROM presence GROUP BY room_id ORDER BY count(*) DESC',
  )!;
  enterRoom(living, roomOf(living, roomId), guest.uid);
  // A fixed seed makes the choices drawn from it repeatable. The sizes of shares come from another
  // source, so the checks below compare counts and not amounts.
  const random = createRandom(3);
  const moment = () => act(living, { besideGuests: shareLuckyBag }, random);
  const found = async () => (await guest.packets.listRoomRedPacket({ roomId })).list[0];
  // A bag appears with a chance of 4 in 100 per moment, so this waits for the first one and gives
  // up after a hundred.
  for (let moments = 0; moments < 100 && !(await found()); moments++) moment();
  const bag = await found();
  for (let moments = 0; moments < 10; moments++) moment();
  const { info, list } = await guest.packets.getRedPacketDetail({ redPacketId: bag!.id });
  expect(info!.remainCount).toBe(info!.totalCount - list.length);
  expect(list.length).toBeGreaterThan(0);
  await living.close();
});
