/*
 * Reads the gift_record table for two views: what the caller has given or received in a room, and
 * the wall of what a person has been given, one entry per gift. Both take names and pictures from
 * the current gift list, so each has to cope with a record whose gift is no longer in it. Times
 * are kept in milliseconds and sent in whole seconds.
 */
import { GiftSrv } from '#proto/gift/gift_srv_pb';
import { GiftWallViewType } from '#proto/gift/rankings_pb';
import { callerOf, languageOf } from '#server/base/caller';
import type { Router, Service } from '#server/base/service';
import { pictureUrl } from '#server/pictures/pictures';
import { giftOf } from './giftList';
import { giftRecordOf } from './lists';

const RECORDS_SHOWN = 100;

export function routes(router: Router, service: Service) {
  const { database } = service;

  router.rpc(GiftSrv.method.getMyChannelGiftRecord, ({ isSender, channelId }, context) => {
    // isSender just chooses between two fixed column names; the values are bound. Nicknames come
    // from the profiles, so they are today's.
    const rows = database.all<{
      sender: bigint;
      receiver: bigint;
      sender_name: string;
      receiver_name: string;
      gift_id: bigint;
      amount: bigint;
      at: bigint;
    }>(
      `SELECT sender, receiver, giver.nickname AS sender_name, getter.nickname AS receiver_name, gift_id, amount, at FROM gift_record
       JOIN profile AS giver ON giver.uid = sender JOIN profile AS getter ON getter.uid = receiver
       WHERE room_id = ? AND ${isSender ? 'sender' : 'receiver'} = ? ORDER BY gift_record.id DESC LIMIT ?`,
      [channelId, callerOf(context), RECORDS_SHOWN],
    );
    return {
      list: rows.map(({ sender, receiver, sender_name, receiver_name, gift_id, amount, at }) => ({
        sender,
        receiver,
        senderName: sender_name,
        receiverName: receiver_name,
        giftId: gift_id,
        giftImg: pictureUrl(giftOf(gift_id)?.icon ?? 'wrapped-gift'),
        giftAmount: Number(amount),
        createTime: at / 1000n,
      })),
    };
  });

  router.rpc(GiftSrv.method.getGiftWall, ({ targetUid, viewType, limit }, context) => {
    const order = viewType === GiftWallViewType.SORT_BY_TIME ? 'last_time DESC' : 'price DESC, last_time DESC';
    // A record's price is for its whole amount, so dividing gives the price of one: 3 roses for 3
    // coins count as 1.
    const rows = database.all<{ gift_id: bigint; amount: bigint; last_time: bigint }>(
      `SELECT gift_id, sum(amount) AS amount, max(at) AS last_time, max(price / amount) AS price FROM gift_record
       WHERE receiver = ? GROUP BY gift_id ORDER BY ${order}`,
      [targetUid],
    );
    const items = rows.flatMap(({ gift_id, amount, last_time }) => {
      // A gift that has left the list is dropped here, while the record above keeps it with a
      // general picture.
      const gift = giftOf(gift_id);
      return gift ? [{ gift: giftRecordOf(gift, languageOf(context)), amount: Number(amount), lastTime: last_time / 1000n }] : [];
    });
    // A limit of 0 shows everything. total counts before the cut: 12 gifts with a limit of 5 give
    // 5 items and a total of 12.
    return {
      itemList: limit ? items.slice(0, limit) : items,
      viewType: viewType || GiftWallViewType.SORT_BY_PRICE,
      total: items.length,
    };
  });
}
