/*
 * Answers the calls about lucky bags: settings, sending, opening, lists, details, thanks and a
 * person's own records. It checks who may do or see what and leaves the bags themselves to the
 * imported functions. Sending puts refusal, payment and the new bag into one transaction, and
 * opening has one as well. Bags are shown to those who can reach their room, and a single one also
 * to its sender and to those who took from it. Records are paged from the newest down, with the
 * last shown id as the cursor.
 */
import { create } from '@bufbuild/protobuf';
import { DAY_MS } from '#core/clock';
import { mentionTag } from '#core/mentions';
import { ChannelImMessageSchema } from '#proto/channel/chat_pb';
import { RedPacketApi, RedPacketSendResult } from '#proto/kesto/activity/red_packet_pb';
import { callerOf, languageOf, requestOf } from '#server/base/caller';
import type { Router, Service } from '#server/base/service';
import { named } from '#server/configuration/names';
import { peopleByUid, userInfoOf } from '#server/profile/people';
import { balanceOf, moveCoins } from '#server/wallet/wallet';
import { sayInRoom } from '../chat';
import { isInRoom } from '../rights';
import { roomOf } from '../rooms';
import { soundMessage } from '../sentMessages';
import {
  bounds,
  currencyType,
  infoOf,
  mayReach,
  type NewPacket,
  openPacket,
  openPackets,
  type Packet,
  packetOf,
  type Share,
  shareOf,
  shares,
  stateOf,
  throwPacket,
} from './packets';

/**
 * Both are measured over the last DAY_MS before the call, so room for new bags returns gradually
 * as old ones pass out of that span.
 */
const MOST_PER_DAY = { packets: 50, coins: 1_000_000 };
const LARGEST_PAGE = 50;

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
  // Each person must be able to get a coin: 200 coins for 250 people keep to all the bounds but
  // fail the last comparison.
  const isSound =
    amount >= bounds.minAmount && amount <= bounds.maxAmount && count >= bounds.minCount && count <= bounds.maxCount && amount >= count;
  if (!isSound) return INVALID;
  // Being able to walk in is not enough for sending: the sender must be in the room now.
  if (!isInRoom(service, sender, roomId)) return MAY_NOT_SEND;
  if (balanceOf(service, sender) < amount) return TOO_FEW_COINS;
  // Without any bag in that span the sum would be NULL, and coalesce makes it 0.
  const today = database.get<{ packets: bigint; coins: bigint }>(
    'SELECT count(*) AS packets, coalesce(sum(amount), 0) AS coins FROM packet WHERE sender_uid = ? AND created_at > ?',
    [sender, now() - DAY_MS],
  )!;
  // The bags are counted without the new one, the coins with it: the 50th bag passes, and so does
  // a sum of exactly 1,000,000.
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
 * Zero falls back to 20, and anything above LARGEST_PAGE is cut to it.
 */
const sizeOf = (pageSize: bigint) => Math.min(Number(pageSize) || 20, LARGEST_PAGE);

/** One page, and where the next begins: 0 when there is none. */
function pageOf<Row extends { id: bigint }>(rows: readonly Row[], size: number) {
  // The callers fetch size + 1 rows. The surplus row is never shown but proves that another page
  // exists; it comes first there, as the next query asks for ids below the last one shown.
  const shown = rows.slice(0, size);
  return { shown, nextId: rows.length > size ? shown.at(-1)!.id : 0n };
}

export function routes(router: Router, service: Service) {
  const { database } = service;
  // Looks up the people of a whole page in one call, to be found by their uid.
  const peopleOf = (uids: readonly bigint[]) => peopleByUid(service, uids, (uid) => uid);

  router.rpc(RedPacketApi.method.getRedPacketConfig, () => ({
    enable: true,
    minAmount: BigInt(bounds.minAmount),
    maxAmount: BigInt(bounds.maxAmount),
    minCount: bounds.minCount,
    maxCount: bounds.maxCount,
    broadcastAmount: BigInt(bounds.broadcast),
  }));

  router.rpc(RedPacketApi.method.sendRedPacket, ({ roomId, amount, count, condition }, context) => {
    // The amount comes as a bigint and is made a number here, for the comparisons and sums that
    // follow.
    const wish: NewPacket = { roomId, sender: callerOf(context), amount: Number(amount), count, condition };
    // Keeps the checked balance and daily sums valid until the coins are taken and the bag exists.
    return database.transaction(() => {
      const refused = refusalOf(service, wish);
      if (refused) return { result: refused };
      // The coins are taken under the id of the request, before throwPacket puts the bag into the
      // room.
      moveCoins(service, { requestId: requestOf(context), from: wish.sender, amount: wish.amount, reason: 'lucky bag' });
      return { result: SENT, info: infoOf(service, throwPacket(service, wish), wish.sender) };
    });
  });

  router.rpc(RedPacketApi.method.openRedPacket, ({ redPacketId, roomId }, context) =>
    database.transaction(() => openPacket(service, redPacketId, roomId, callerOf(context))),
  );

  router.rpc(RedPacketApi.method.listRoomRedPacket, ({ roomId }, context) => {
    const uid = callerOf(context);
    // Whoever can't reach the room gets an empty list rather than an error.
    return { list: mayReach(service, roomId, uid) ? openPackets(service, roomId).map((packet) => infoOf(service, packet, uid)) : [] };
  });

  router.rpc(RedPacketApi.method.getRedPacketDetail, ({ redPacketId }, context) => {
    const packet = packetOf(service, redPacketId);
    const uid = callerOf(context);
    // Lets senders and receivers look at the bag even when they can no longer reach its room.
    const isTheirs = packet?.sender_uid === uid || shareOf(service, redPacketId, uid);
    // An unknown bag and one out of reach get the same answer, so it doesn't tell which of the two
    // it was.
    if (!packet || !(isTheirs || mayReach(service, packet.room_id, uid))) return { info: { id: redPacketId } };
    const taken = database.all<Share>(`${shares} WHERE packet_id = ? ORDER BY share.id DESC`, [redPacketId]);
    // The uid in this callback is each receiver's and hides the caller's only there.
    const people = peopleOf(taken.map(({ uid }) => uid));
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
    // Built before the update, so a failure here leaves the shares unmarked and the thanks still
    // possible.
    const message = soundMessage(
      service,
      roomOf(service, roomId),
      uid,
      create(ChannelImMessageSchema, { content: { case: 'atText', value } }),
    );
    // The mark on each share is what makes thanks happen once. Several bags from one sender in
    // this room are covered by one message, while bags in other rooms stay unthanked.
    const thanked = database.run(
      `UPDATE packet_share SET is_thanked = 1 WHERE uid = ?1 AND NOT is_thanked
       AND packet_id IN (SELECT id FROM packet WHERE room_id = ?2 AND sender_uid = ?3)`,
      [uid, roomId, toUid],
    );
    // Zero changed rows mean nothing to be thankful for, or thanks already given: then nothing is
    // said, and success is false.
    if (thanked) sayInRoom(service, roomId, uid, message);
    return { success: thanked > 0 };
  });

  router.rpc(RedPacketApi.method.listUserReceiveRecord, ({ nextId, pageSize }, context) => {
    const uid = callerOf(context);
    const size = sizeOf(pageSize);
    // Walking by id instead of an offset keeps pages from shifting when new shares arrive between
    // two calls.
    const rows = database.all<Share>(`${shares} WHERE uid = ?1 AND (?2 = 0 OR share.id < ?2) ORDER BY share.id DESC LIMIT ?3`, [
      uid,
      nextId,
      size + 1,
    ]);
    const { shown, nextId: next } = pageOf(rows, size);
    // The total ignores the cursor, so it covers more than the rows of this page.
    const { total } = database.get<{ total: bigint }>('SELECT count(*) AS total FROM packet_share WHERE uid = ?', [uid])!;
    const senders = peopleOf(shown.map(({ sender_uid }) => sender_uid));
    const list = shown.map((share) => ({
      ...recordOf(share),
      receiverUid: uid,
      senderUid: share.sender_uid,
      senderNickname: senders.get(share.sender_uid)?.nickname,
    }));
    return { list, total, nextId: next };
  });

  router.rpc(RedPacketApi.method.listUserSendRecord, ({ nextId, pageSize }, context) => {
    const uid = callerOf(context);
    const size = sizeOf(pageSize);
    // The same cursor as for received shares, but over the ids of the packets themselves.
    const rows = database.all<Packet>('SELECT * FROM packet WHERE sender_uid = ?1 AND (?2 = 0 OR id < ?2) ORDER BY id DESC LIMIT ?3', [
      uid,
      nextId,
      size + 1,
    ]);
    const { shown, nextId: next } = pageOf(rows, size);
    const { total } = database.get<{ total: bigint }>('SELECT count(*) AS total FROM packet WHERE sender_uid = ?', [uid])!;
    // The packet's id is added as redPacketId on top of what stateOf gives. No names are looked
    // up, since the sender of all these is the caller.
    return { list: shown.map((packet) => ({ ...stateOf(packet), redPacketId: packet.id })), total, nextId: next };
  });
}
