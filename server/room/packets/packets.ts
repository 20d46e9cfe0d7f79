import { randomInt } from 'node:crypto';
import type { MessageInitShape } from '@bufbuild/protobuf';
import {
  RedPacketCurrencyType,
  type RedPacketInfoSchema,
  RedPacketOpenResult,
  RedPacketReceiveCondition,
  RedPacketStatus,
  RoomRedPacketListPushSchema,
} from '#proto/kesto/activity/red_packet_pb';
import { each } from '#server/base/failures';
import type { Service } from '#server/base/service';
import { follows, isBlockBetween, setFollow } from '#server/contacts/follows';
import { userInfoOf } from '#server/profile/people';
import { moveCoins } from '#server/wallet/wallet';
import { isInRoom } from '../rights';
import { tellWorld } from '../worldBanners';

/** What a lucky bag may hold, in coins, and for how many people. Everybody hears of those from `broadcast` on. */
export const bounds = { minAmount: 100, maxAmount: 100_000, minCount: 3, maxCount: 300, broadcast: 5_000 };
/** So long people can reach into it; then the rest goes back. */
const OPEN_MS = 10 * 60_000;

export interface Packet {
  id: bigint;
  room_id: bigint;
  sender_uid: bigint;
  amount: bigint;
  count: bigint;
  amount_left: bigint;
  count_left: bigint;
  condition: bigint;
  created_at: bigint;
  expires_at: bigint;
  is_over: bigint;
}

export interface Share {
  id: bigint;
  packet_id: bigint;
  uid: bigint;
  amount: bigint;
  taken_at: bigint;
  sender_uid: bigint;
  is_luckiest: bigint;
}

export const currencyType = RedPacketCurrencyType.RED_PACKET_CURRENCY_TYPE_COINS;

export const packetOf = ({ database }: Service, id: bigint) => database.get<Packet>('SELECT * FROM packet WHERE id = ?', [id]);

function statusOf({ count_left, is_over }: Packet): RedPacketStatus {
  if (!count_left) return RedPacketStatus.RED_PACKET_STATUS_FINISHED;
  return is_over ? RedPacketStatus.RED_PACKET_STATUS_EXPIRED : RedPacketStatus.RED_PACKET_STATUS_ACTIVE;
}

/** Shares with their packet; the largest is known once no other can come. */
export const shares = `SELECT share.*, sender_uid, is_over AND share.id = (
    SELECT id FROM packet_share WHERE packet_id = packet.id ORDER BY amount DESC, id LIMIT 1
  ) AS is_luckiest
  FROM packet_share AS share JOIN packet ON packet.id = packet_id`;

export const shareOf = ({ database }: Service, packetId: bigint, uid: bigint) =>
  database.get<Share>(`${shares} WHERE packet_id = ? AND uid = ?`, [packetId, uid]);

/** What a packet held, and what has become of it. */
export const stateOf = (packet: Packet) => ({
  id: packet.id,
  roomId: packet.room_id,
  totalAmount: packet.amount,
  remainAmount: packet.amount_left,
  totalCount: Number(packet.count),
  remainCount: Number(packet.count_left),
  status: statusOf(packet),
  createdAt: packet.created_at,
  expireAt: packet.expires_at,
  currencyType,
});

/** The packet as a reader sees it; without one, as the whole room does. */
export function infoOf(service: Service, packet: Packet, reader?: bigint): MessageInitShape<typeof RedPacketInfoSchema> {
  const { nickname, avatarObjectKey } = userInfoOf(service, packet.sender_uid);
  return {
    ...stateOf(packet),
    senderUid: packet.sender_uid,
    senderNickname: nickname,
    senderAvatar: avatarObjectKey,
    condition: Number(packet.condition),
    isReceived: reader !== undefined && shareOf(service, packet.id, reader) !== undefined,
  };
}

export const openPackets = ({ database }: Service, roomId: bigint): Packet[] =>
  database.all('SELECT * FROM packet WHERE room_id = ? AND NOT is_over ORDER BY id', [roomId]);

/** Tells the room which bags can be opened there. */
function tellPackets(service: Service, roomId: bigint): void {
  const list = openPackets(service, roomId).map((packet) => infoOf(service, packet));
  service.pushToRoom(roomId, RoomRedPacketListPushSchema, { roomId, list });
}

export interface NewPacket {
  roomId: bigint;
  sender: bigint;
  amount: number;
  count: number;
  condition?: RedPacketReceiveCondition;
}

/** Puts a bag of coins into a room. The caller has taken the coins from somewhere. */
export function throwPacket(service: Service, { roomId, sender, amount, count, condition = 0 }: NewPacket): Packet {
  const { database, now } = service;
  const packet = database.get<Packet>(
    `INSERT INTO packet (room_id, sender_uid, amount, count, amount_left, count_left, condition, created_at, expires_at)
     VALUES (?1, ?2, ?3, ?4, ?3, ?4, ?5, ?6, ?7) RETURNING *`,
    [roomId, sender, amount, count, condition, now(), now() + OPEN_MS],
  )!;
  tellPackets(service, roomId);
  if (amount >= bounds.broadcast)
    tellWorld(service, 'world_banner_lucky_bag', {
      roomId,
      uid: sender,
      values: { coins: String(amount) },
      link: `&redPacketId=${packet.id}`,
    });
  return packet;
}

/** What the next person finds: up to twice the average of what is left, at least a coin. The last one gets the rest. */
function drawShare(amountLeft: number, countLeft: number): number {
  if (countLeft === 1) return amountLeft;
  const most = Math.min(Math.floor((2 * amountLeft) / countLeft), amountLeft - countLeft + 1);
  return randomInt(1, most + 1);
}

const { RED_PACKET_RECEIVE_CONDITION_FOLLOW_USER: FOLLOW_USER, RED_PACKET_RECEIVE_CONDITION_FOLLOW_ROOM: FOLLOW_ROOM } =
  RedPacketReceiveCondition;

/** Lets who opens a bag follow whom it asks for. Tells the condition when that is new, and nothing when it can't be met. */
function meetCondition(service: Service, { condition, sender_uid, room_id }: Packet, uid: bigint): RedPacketReceiveCondition | undefined {
  const { database, now } = service;
  if (Number(condition) === FOLLOW_USER && uid !== sender_uid && !follows(service, uid, sender_uid)) {
    if (isBlockBetween(service, sender_uid, uid)) return undefined;
    setFollow(service, uid, sender_uid);
    return FOLLOW_USER;
  }
  if (Number(condition) === FOLLOW_ROOM && database.run('INSERT OR IGNORE INTO room_favourite VALUES (?, ?, ?)', [uid, room_id, now()]))
    return FOLLOW_ROOM;
  return RedPacketReceiveCondition.RED_PACKET_RECEIVE_CONDITION_NONE;
}

const {
  RED_PACKET_OPEN_RESULT_SUCCESS: SUCCESS,
  RED_PACKET_OPEN_RESULT_EMPTY: EMPTY,
  RED_PACKET_OPEN_RESULT_EXPIRED: EXPIRED,
  RED_PACKET_OPEN_RESULT_ALREADY_RECEIVED: ALREADY_RECEIVED,
  RED_PACKET_OPEN_RESULT_CONDITION_FAILED: CONDITION_FAILED,
  RED_PACKET_OPEN_RESULT_FORBIDDEN: FORBIDDEN,
} = RedPacketOpenResult;

/** Gives somebody their share, if there is one left for them. */
export function openPacket(service: Service, id: bigint, roomId: bigint, uid: bigint) {
  const { database, now } = service;
  const packet = packetOf(service, id);
  if (packet?.room_id !== roomId || !mayReach(service, roomId, uid)) return { result: FORBIDDEN };
  const info = infoOf(service, packet, uid);
  if (info.isReceived) return { result: ALREADY_RECEIVED, info };
  if (!packet.count_left) return { result: EMPTY, info };
  if (packet.is_over || packet.expires_at <= now()) return { result: EXPIRED, info };
  const conditionResult = meetCondition(service, packet, uid);
  if (conditionResult === undefined) return { result: CONDITION_FAILED, info };

  const amount = drawShare(Number(packet.amount_left), Number(packet.count_left));
  database.run('INSERT INTO packet_share (packet_id, uid, amount, taken_at) VALUES (?, ?, ?, ?)', [id, uid, amount, now()]);
  database.run('UPDATE packet SET amount_left = amount_left - ?2, count_left = count_left - 1, is_over = (count_left = 1) WHERE id = ?1', [
    id,
    amount,
  ]);
  moveCoins(service, { requestId: `lucky bag ${id} for ${uid}`, to: uid, amount, reason: 'lucky bag' });
  const left = packetOf(service, id)!;
  if (left.is_over) tellPackets(service, roomId); // not for each share: a thousand people may reach for them at once
  const isLuckiest = Boolean(shareOf(service, id, uid)?.is_luckiest);
  return { result: SUCCESS, amount: BigInt(amount), isLuckiest, info: infoOf(service, left, uid), conditionResult };
}

/** Who is in the room, or could simply walk in. */
export function mayReach(service: Service, roomId: bigint, uid: bigint): boolean {
  if (isInRoom(service, uid, roomId)) return true;
  const room = service.database.get<{ owner_uid: bigint; password: string }>('SELECT owner_uid, password FROM room WHERE id = ?', [roomId]);
  const isBanned = service.database.get('SELECT 1 FROM room_ban WHERE room_id = ? AND uid = ? AND until > ?', [roomId, uid, service.now()]);
  return room !== undefined && !room.password && !isBanned && !isBlockBetween(service, uid, room.owner_uid);
}

/** Gives back what nobody has taken in time. */
export function returnPackets(service: Service): void {
  const { database, now } = service;
  const due = database.all<Packet>('SELECT * FROM packet WHERE NOT is_over AND expires_at <= ?', [now()]);
  each(service, due, (packet) => returnRest(service, packet));
}

function returnRest(service: Service, { id, room_id, sender_uid, amount_left }: Packet): void {
  service.database.run('UPDATE packet SET is_over = 1 WHERE id = ?', [id]);
  moveCoins(service, { requestId: `lucky bag ${id} back`, to: sender_uid, amount: Number(amount_left), reason: 'lucky bag returned' });
  tellPackets(service, room_id);
}

export function forgetPackets(service: Service, uid: bigint): void {
  const { database } = service;
  const packets = database.all<Packet>('DELETE FROM packet WHERE sender_uid = ? RETURNING *', [uid]);
  for (const { room_id } of packets.filter(({ is_over }) => !is_over)) tellPackets(service, room_id);
  database.run('DELETE FROM packet_share WHERE uid = ?', [uid]);
}
