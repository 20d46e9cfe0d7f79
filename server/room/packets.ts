/*
 * Runs lucky bags, from the coins put in to the last share or the return of the rest. Sending
 * checks the limits, takes the sender's coins and inserts a packet; opening draws a random share,
 * records it, lowers what is left and pays it out. A separate pass ends packets whose time is up,
 * and has to be called again and again. The flag is_over, set by the last share or by that pass,
 * decides which packets are listed and when the luckiest is known. Sending and opening rely on the
 * transaction that their routes put around them.
 */
import { randomInt } from 'node:crypto';
import { create, type MessageInitShape } from '@bufbuild/protobuf';
import { mentionTag } from '#core/mentions';
import { ChannelImMessageSchema } from '#proto/channel/chat_pb';
import {
  RedPacketApi,
  RedPacketCurrencyType,
  type RedPacketInfoSchema,
  RedPacketOpenResult,
  RedPacketReceiveCondition,
  RedPacketSendResult,
  RedPacketStatus,
  RoomRedPacketListPushSchema,
} from '#proto/kesto/activity/red_packet_pb';
import { callerOf, languageOf, requestOf } from '#server/caller';
import { named } from '#server/configuration/names';
import { blocks, follows, setFollow } from '#server/contacts/follows';
import { userInfoOf, userInfosOf } from '#server/profile/people';
import type { Router, Service } from '#server/service';
import { balanceOf, moveCoins } from '#server/wallet/wallet';
import { sayInRoom } from './chat';
import { isInRoom, roomOf } from './rooms';
import { soundMessage } from './sentMessages';
import { tellWorld } from './worldBanners';

/** What a lucky bag may hold, in coins, and for how many people. Everybody hears of those from `broadcast` on. */
export const bounds = { minAmount: 100, maxAmount: 100_000, minCount: 3, maxCount: 300, broadcast: 5_000 };
/** So long people can reach into it; then the rest goes back. */
const OPEN_MS = 10 * 60_000;

/**
 * The limits look back this far from the present moment, not to the start of a calendar day.
 */
const DAY_MS = 24 * 3600_000;
/**
 * The coins include the bag being sent: after 950,000 another 50,000 still goes through, 50,001
 * doesn't.
 */
const MOST_PER_DAY = { packets: 50, coins: 1_000_000 };
const LARGEST_PAGE = 50;

/**
 * A row of the packet table. Numbers come as bigint, so they are converted before arithmetic with
 * plain numbers. While a packet is open, amount_left must be at least count_left, or somebody
 * would find nothing.
 */
interface Packet {
  id: bigint;
  room_id: bigint;
  sender_uid: bigint;
  amount: bigint;
  count: bigint;
  /**
   * Falls with each share. After expiry it keeps the sum that went back to the sender.
   */
  amount_left: bigint;
  count_left: bigint;
  /**
   * The number of a RedPacketReceiveCondition.
   */
  condition: bigint;
  created_at: bigint;
  expires_at: bigint;
  /**
   * 1 once nobody can open it any more, whether it was emptied or its time ran out.
   */
  is_over: bigint;
}

/**
 * A row of packet_share, with the last two fields worked out by joining its packet.
 */
interface Share {
  id: bigint;
  packet_id: bigint;
  uid: bigint;
  amount: bigint;
  taken_at: bigint;
  sender_uid: bigint;
  /**
   * Stays 0 for every share while the packet is open, as a larger one could still come. Among
   * equal amounts the share with the lowest id wins.
   */
  is_luckiest: bigint;
}

const currencyType = RedPacketCurrencyType.RED_PACKET_CURRENCY_TYPE_COINS;

const packetOf = ({ database }: Service, id: bigint) => database.get<Packet>('SELECT * FROM packet WHERE id = ?', [id]);

/**
 * The count goes first because an emptied packet is over as well and would otherwise read as
 * expired. A packet past its time stays active until the returning pass has marked it.
 */
function statusOf({ count_left, is_over }: Packet): RedPacketStatus {
  if (!count_left) return RedPacketStatus.RED_PACKET_STATUS_FINISHED;
  return is_over ? RedPacketStatus.RED_PACKET_STATUS_EXPIRED : RedPacketStatus.RED_PACKET_STATUS_ACTIVE;
}

/** Shares with their packet; the largest is known once no other can come. */
const shares = `SELECT share.*, sender_uid, is_over AND share.id = (
    SELECT id FROM packet_share WHERE packet_id = packet.id ORDER BY amount DESC, id LIMIT 1
  ) AS is_luckiest
  FROM packet_share AS share JOIN packet ON packet.id = packet_id`;

/**
 * Finds what this person took from this packet. A result means that they can't open it again.
 */
const shareOf = ({ database }: Service, packetId: bigint, uid: bigint) =>
  database.get<Share>(`${shares} WHERE packet_id = ? AND uid = ?`, [packetId, uid]);

/** The packet as a reader sees it; without one, as the whole room does. */
function infoOf(service: Service, packet: Packet, reader?: bigint): MessageInitShape<typeof RedPacketInfoSchema> {
  // The sender is looked up for each packet, so name and picture are as they are now, not as they
  // were when the bag was thrown.
  const { nickname, avatarObjectKey } = userInfoOf(service, packet.sender_uid);
  // The amounts come from the row passed in. After a change the packet has to be read again before
  // it is described.
  return {
    id: packet.id,
    roomId: packet.room_id,
    senderUid: packet.sender_uid,
    senderNickname: nickname,
    senderAvatar: avatarObjectKey,
    totalAmount: packet.amount,
    remainAmount: packet.amount_left,
    totalCount: Number(packet.count),
    remainCount: Number(packet.count_left),
    condition: Number(packet.condition),
    status: statusOf(packet),
    createdAt: packet.created_at,
    expireAt: packet.expires_at,
    isReceived: reader !== undefined && shareOf(service, packet.id, reader) !== undefined,
    currencyType,
  };
}

/**
 * Goes by is_over alone, so a bag past its time remains listed until the returning pass has run,
 * though opening it already gives EXPIRED.
 */
const openPackets = ({ database }: Service, roomId: bigint): Packet[] =>
  database.all('SELECT * FROM packet WHERE room_id = ? AND NOT is_over ORDER BY id', [roomId]);

/** Tells the room which bags can be opened there. */
function tellPackets(service: Service, roomId: bigint): void {
  // One list goes to the whole room, so there is no reader and isReceived is false for each packet
  // in it.
  const list = openPackets(service, roomId).map((packet) => infoOf(service, packet));
  service.pushToRoom(roomId, RoomRedPacketListPushSchema, { roomId, list });
}

/**
 * The amount is the total in coins, not what each person gets.
 */
export interface NewPacket {
  roomId: bigint;
  sender: bigint;
  amount: number;
  count: number;
  condition?: RedPacketReceiveCondition;
}

/** Puts a bag of coins into a room. The caller has taken the coins from somewhere. */
export function throwPacket(service: Service, { roomId, sender, amount, count, condition = 0 }: NewPacket): Packet {
  // The bounds are not checked here but in refusalOf. The world's people also throw bags of 66 or
  // 88 coins, below the minimum for guests. Callers must still give at least one coin per person.
  const { database, now } = service;
  // Parameters ?3 and ?4 are used twice, so what is left starts equal to the whole. RETURNING
  // hands back the row with its new id, which the banner's link needs.
  const packet = database.get<Packet>(
    `INSERT INTO packet (room_id, sender_uid, amount, count, amount_left, count_left, condition, created_at, expires_at)
     VALUES (?1, ?2, ?3, ?4, ?3, ?4, ?5, ?6, ?7) RETURNING *`,
    [roomId, sender, amount, count, condition, now(), now() + OPEN_MS],
  )!;
  // Must follow the insert, or the new bag would be missing from the list.
  tellPackets(service, roomId);
  // The limit itself counts: a bag of 5,000 is told to the world, one of 4,999 only to its room.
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
  // This makes the shares add up to exactly the whole amount.
  if (countLeft === 1) return amountLeft;
  // The second bound keeps a coin for each of the others. With 100 coins for 4 people, twice the
  // average is 50 and the bound 97, so the draw is from 1 to 50. With 4 coins for 4 people the
  // bound is 1, and everybody gets one coin. Fewer coins than people would leave no valid range,
  // and randomInt would throw.
  const most = Math.min(Math.floor((2 * amountLeft) / countLeft), amountLeft - countLeft + 1);
  // The upper end of randomInt is exclusive, hence the added 1.
  return randomInt(1, most + 1);
}

const { RED_PACKET_RECEIVE_CONDITION_FOLLOW_USER: FOLLOW_USER, RED_PACKET_RECEIVE_CONDITION_FOLLOW_ROOM: FOLLOW_ROOM } =
  RedPacketReceiveCondition;

/** Lets who opens a bag follow whom it asks for. Tells the condition when that is new, and nothing when it can't be met. */
function meetCondition(service: Service, { condition, sender_uid, room_id }: Packet, uid: bigint): RedPacketReceiveCondition | undefined {
  const { database, now } = service;
  // Senders needn't follow themselves, and who already follows falls through to the end, where
  // nothing new is reported.
  if (Number(condition) === FOLLOW_USER && uid !== sender_uid && !follows(service, uid, sender_uid)) {
    // A block in either direction rules out the follow, and with it the share. Blocks matter only
    // here, when a new follow would be needed.
    if (blocks(service, sender_uid, uid) || blocks(service, uid, sender_uid)) return undefined;
    setFollow(service, uid, sender_uid);
    return FOLLOW_USER;
  }
  // The insert is ignored when the room is a favourite already. Then run reports no changed row,
  // and the result is NONE.
  if (Number(condition) === FOLLOW_ROOM && database.run('INSERT OR IGNORE INTO room_favourite VALUES (?, ?, ?)', [uid, room_id, now()]))
    return FOLLOW_ROOM;
  // NONE means that nothing stands in the way and nothing new was followed. It must stay distinct
  // from undefined, which refuses the share.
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
  // An unknown packet has no room_id and so fails the same comparison as one from another room. No
  // info goes with this answer.
  if (packet?.room_id !== roomId || !mayReach(service, roomId, uid)) return { result: FORBIDDEN };
  const info = infoOf(service, packet, uid);
  // Comes before the checks for empty and expired, so that people who have their share are told so
  // even after the bag has ended.
  if (info.isReceived) return { result: ALREADY_RECEIVED, info };
  // An emptied packet is over too, so this has to come before the check for expiry.
  if (!packet.count_left) return { result: EMPTY, info };
  // Looks at the time as well, since the returning pass may not have reached this packet yet.
  if (packet.is_over || packet.expires_at <= now()) return { result: EXPIRED, info };
  // The last check, because it can write: nobody is made to follow somebody for a bag that they
  // could not open anyway.
  const conditionResult = meetCondition(service, packet, uid);
  if (conditionResult === undefined) return { result: CONDITION_FAILED, info };

  // Draws from the row read above. The surrounding transaction keeps those numbers valid until the
  // update below.
  const amount = drawShare(Number(packet.amount_left), Number(packet.count_left));
  database.run('INSERT INTO packet_share (packet_id, uid, amount, taken_at) VALUES (?, ?, ?, ?)', [id, uid, amount, now()]);
  // In SQL the right-hand sides see the old row, so count_left = 1 means that this was the last
  // share. From 3 left it goes to 2 and stays open; from 1 it goes to 0 and is over.
  database.run('UPDATE packet SET amount_left = amount_left - ?2, count_left = count_left - 1, is_over = (count_left = 1) WHERE id = ?1', [
    id,
    amount,
  ]);
  // Nobody is named as payer, as the coins left the sender when the bag was thrown. The request id
  // is fixed for each bag and person.
  moveCoins(service, { requestId: `lucky bag ${id} for ${uid}`, to: uid, amount, reason: 'lucky bag' });
  // The row read at the start still holds the old amounts, so the answer needs a fresh one.
  const left = packetOf(service, id)!;
  if (left.is_over) tellPackets(service, roomId); // not for each share: a thousand people may reach for them at once
  // Has to be asked after the update, because a luckiest share exists only once the packet is
  // over. Here it can therefore be true only for whoever takes the last share; others see it later
  // in the details or their records.
  const isLuckiest = Boolean(shareOf(service, id, uid)?.is_luckiest);
  return { result: SUCCESS, amount: BigInt(amount), isLuckiest, info: infoOf(service, left, uid), conditionResult };
}

/** Who is in the room, or could simply walk in. */
function mayReach(service: Service, roomId: bigint, uid: bigint): boolean {
  // Whoever is inside already passes without a look at bans or the password.
  if (isInRoom(service, uid, roomId)) return true;
  // A ban counts only until its time has passed.
  const isBanned = service.database.get('SELECT 1 FROM room_ban WHERE room_id = ? AND uid = ? AND until > ?', [roomId, uid, service.now()]);
  return !isBanned && !service.database.get("SELECT 1 FROM room WHERE id = ? AND password <> ''", [roomId]);
}

/** Gives back what nobody has taken in time. */
export function returnPackets(service: Service): void {
  const { database, now } = service;
  // A function, because it is asked twice: once to see whether there is any work, and again inside
  // the transaction for the rows to be returned.
  const due = () => database.all<Packet>('SELECT * FROM packet WHERE NOT is_over AND expires_at <= ?', [now()]);
  // Spares a transaction on the many calls that may find nothing due.
  if (!due().length) return;
  database.transaction(() => {
    for (const packet of due()) returnRest(service, packet);
  });
}

function returnRest(service: Service, { id, room_id, sender_uid, amount_left }: Packet): void {
  // Leaves amount_left and count_left as they are. A count above zero together with is_over is
  // what makes the status expired rather than finished.
  service.database.run('UPDATE packet SET is_over = 1 WHERE id = ?', [id]);
  // The rest goes to the sender of the packet, also where that is one of the world's people.
  moveCoins(service, { requestId: `lucky bag ${id} back`, to: sender_uid, amount: Number(amount_left), reason: 'lucky bag returned' });
  // Told after the update, so the list no longer holds this bag.
  tellPackets(service, room_id);
}

export function forgetPackets({ database }: Service, uid: bigint): void {
  database.run('DELETE FROM packet WHERE sender_uid = ?', [uid]);
  database.run('DELETE FROM packet_share WHERE uid = ?', [uid]);
}

const {
  RED_PACKET_SEND_RESULT_SUCCESS: SENT,
  RED_PACKET_SEND_RESULT_FORBIDDEN: MAY_NOT_SEND,
  RED_PACKET_SEND_RESULT_INVALID_PARAM: INVALID,
  RED_PACKET_SEND_RESULT_BALANCE_NOT_ENOUGH: TOO_FEW_COINS,
  RED_PACKET_SEND_RESULT_RISK_LIMITED: LIMITED,
} = RedPacketSendResult;

/** Why this person may not send this bag now, if so. */
function refusalOf(service: Service, { roomId, sender, amount, count }: NewPacket): RedPacketSendResult | undefined {
  const { database, now } = service;
  // The last comparison isn't covered by the others: 100 coins for 300 people lie within all four
  // bounds, yet would leave some without a coin and break drawShare.
  const isSound =
    amount >= bounds.minAmount && amount <= bounds.maxAmount && count >= bounds.minCount && count <= bounds.maxCount && amount >= count;
  if (!isSound) return INVALID;
  if (!isInRoom(service, sender, roomId)) return MAY_NOT_SEND;
  // Comes before the daily limits, so somebody who fails both hears about the coins.
  if (balanceOf(service, sender) < amount) return TOO_FEW_COINS;
  // The sum over no rows is NULL, hence the coalesce. Bags that came back unopened count like any
  // others.
  const today = database.get<{ packets: bigint; coins: bigint }>(
    'SELECT count(*) AS packets, coalesce(sum(amount), 0) AS coins FROM packet WHERE sender_uid = ? AND created_at > ?',
    [sender, now() - DAY_MS],
  )!;
  // With 50 bags already sent the next is refused, however small it is.
  return today.packets >= MOST_PER_DAY.packets || Number(today.coins) + amount > MOST_PER_DAY.coins ? LIMITED : undefined;
}

const recordOf = ({ id, packet_id, amount, taken_at, is_luckiest }: Share) => ({
  id,
  redPacketId: packet_id,
  amount,
  isLuckiest: Boolean(is_luckiest),
  receivedAt: taken_at,
  currencyType,
});

/**
 * A size of 0, as when none is given, becomes 20, and 200 becomes 50.
 */
const sizeOf = (pageSize: bigint) => Math.min(Number(pageSize) || 20, LARGEST_PAGE);

/** One page, and where the next begins: 0 when there is none. */
function pageOf<Row extends { id: bigint }>(rows: readonly Row[], size: number) {
  // Expects one row more than a page holds. With a size of 20, 21 rows mean that another page
  // follows, and the id of the 20th becomes the cursor; 20 rows or fewer give 0.
  const shown = rows.slice(0, size);
  return { shown, nextId: rows.length > size ? shown.at(-1)!.id : 0n };
}

export function routes(router: Router, service: Service) {
  const { database } = service;

  router.rpc(RedPacketApi.method.getRedPacketConfig, () => ({
    enable: true,
    minAmount: BigInt(bounds.minAmount),
    maxAmount: BigInt(bounds.maxAmount),
    minCount: bounds.minCount,
    maxCount: bounds.maxCount,
    broadcastAmount: BigInt(bounds.broadcast),
  }));

  router.rpc(RedPacketApi.method.sendRedPacket, ({ roomId, amount, count, condition }, context) => {
    // The sender is whoever calls, never a field of the request.
    const wish: NewPacket = { roomId, sender: callerOf(context), amount: Number(amount), count, condition };
    // Check, payment and new packet share one transaction, so the balance and the daily sums still
    // hold when the coins are taken.
    return database.transaction(() => {
      const refused = refusalOf(service, wish);
      if (refused) return { result: refused };
      moveCoins(service, { requestId: requestOf(context), from: wish.sender, amount: wish.amount, reason: 'lucky bag' });
      return { result: SENT, info: infoOf(service, throwPacket(service, wish), wish.sender) };
    });
  });

  // openPacket reads the packet, then writes the share, the packet and the coins, and opens no
  // transaction itself.
  router.rpc(RedPacketApi.method.openRedPacket, ({ redPacketId, roomId }, context) =>
    database.transaction(() => openPacket(service, redPacketId, roomId, callerOf(context))),
  );

  router.rpc(RedPacketApi.method.listRoomRedPacket, ({ roomId }, context) => ({
    list: openPackets(service, roomId).map((packet) => infoOf(service, packet, callerOf(context))),
  }));

  router.rpc(RedPacketApi.method.getRedPacketDetail, ({ redPacketId }, context) => {
    const packet = packetOf(service, redPacketId);
    // For an unknown packet the answer has just the id that was asked for, and no list.
    if (!packet) return { info: { id: redPacketId } };
    const taken = database.all<Share>(`${shares} WHERE packet_id = ? ORDER BY share.id DESC`, [redPacketId]);
    const uids = taken.map(({ uid }) => uid);
    // One lookup for all receivers instead of one for each share.
    const people = new Map(userInfosOf(service, uids).map((person) => [person.uid, person]));
    return {
      info: infoOf(service, packet, callerOf(context)),
      list: taken.map((share) => ({
        ...recordOf(share),
        receiverUid: share.uid,
        receiverNickname: people.get(share.uid)?.nickname,
        receiverAvatar: people.get(share.uid)?.avatarObjectKey,
      })),
    };
  });

  /** Thanks the sender aloud, once for each bag that the person found something in. */
  router.rpc(RedPacketApi.method.sendThanks, ({ roomId, toUid }, context) => {
    const uid = callerOf(context);
    if (!isInRoom(service, uid, roomId)) return { success: false };
    const { nickname: atNickname = '' } = userInfoOf(service, toUid);
    const text = `${mentionTag(toUid, atNickname)} ${named('Thank you for the lucky bag!', languageOf(context))}`;
    const value = { message: text, atUid: String(toUid), atNickname };
    // Made before any share is marked: if this throws, the thanks can still be sent later.
    const message = soundMessage(
      service,
      roomOf(service, roomId),
      uid,
      create(ChannelImMessageSchema, { content: { case: 'atText', value } }),
    );
    // Marks all unthanked shares from this sender's bags in this room at once, so three bags get a
    // single message. A repeat changes no row and stays silent.
    const thanked = database.run(
      `UPDATE packet_share SET is_thanked = 1 WHERE uid = ?1 AND NOT is_thanked
       AND packet_id IN (SELECT id FROM packet WHERE room_id = ?2 AND sender_uid = ?3)`,
      [uid, roomId, toUid],
    );
    if (thanked) sayInRoom(service, roomId, uid, message);
    return { success: thanked > 0 };
  });

  router.rpc(RedPacketApi.method.listUserReceiveRecord, ({ nextId, pageSize }, context) => {
    const uid = callerOf(context);
    const size = sizeOf(pageSize);
    // A cursor of 0 starts at the newest. The extra row only tells pageOf whether there is more.
    const rows = database.all<Share>(`${shares} WHERE uid = ?1 AND (?2 = 0 OR share.id < ?2) ORDER BY share.id DESC LIMIT ?3`, [
      uid,
      nextId,
      size + 1,
    ]);
    const { shown, nextId: next } = pageOf(rows, size);
    // Counts the records of all pages, regardless of the cursor.
    const { total } = database.get<{ total: bigint }>('SELECT count(*) AS total FROM packet_share WHERE uid = ?', [uid])!;
    const list = shown.map((share) => ({
      ...recordOf(share),
      receiverUid: uid,
      senderUid: share.sender_uid,
      senderNickname: userInfoOf(service, share.sender_uid).nickname,
    }));
    return { list, total, nextId: next };
  });

  router.rpc(RedPacketApi.method.listUserSendRecord, ({ nextId, pageSize }, context) => {
    const uid = callerOf(context);
    const size = sizeOf(pageSize);
    const rows = database.all<Packet>('SELECT * FROM packet WHERE sender_uid = ?1 AND (?2 = 0 OR id < ?2) ORDER BY id DESC LIMIT ?3', [
      uid,
      nextId,
      size + 1,
    ]);
    const { shown, nextId: next } = pageOf(rows, size);
    const { total } = database.get<{ total: bigint }>('SELECT count(*) AS total FROM packet WHERE sender_uid = ?', [uid])!;
    const list = shown.map((packet) => {
      // No reader is given, so isReceived would say nothing here and is left out, as are the
      // sender's own details.
      const { id, roomId, totalAmount, remainAmount, totalCount, remainCount, status, createdAt, expireAt } = infoOf(service, packet);
      return { id, redPacketId: id, roomId, totalAmount, remainAmount, totalCount, remainCount, status, createdAt, expireAt, currencyType };
    });
    return { list, total, nextId: next };
  });
}
