/*
 * Shows the managers of a room which of those present have no companion skill, page by page or as
 * a number. Both methods first pass managedRoom, then query the same part of SQL, so list and
 * count follow one definition. The list also says who has an order under way.
 */
import { Channel } from '#proto/channel/channel_pb';
import { FlashOrderMatchStatus } from '#proto/gameaccompany/flashorder/flashorder_pb';
import { OrderState } from '#proto/gameaccompany/order_pb';
import { callerOf } from '#server/base/caller';
import { page, startOf } from '#server/base/paging';
import type { Router, Service } from '#server/base/service';
import { MATCH_SECONDS } from '#server/companions/quickOrders';
import { membersOf } from './members';
import { needManager, needPresence } from './rights';
import { needFeature, roomOf } from './rooms';

const PER_PAGE = 30;
/**
 * Its placeholder stands first, so channelId must be the first parameter wherever this is used.
 */
const guests = 'FROM presence WHERE room_id = ? AND uid NOT IN (SELECT uid FROM companion_skill)';

/** Those whom companions can play for, as the managers of a room see them. */
export function routes(router: Router, service: Service) {
  const { database } = service;

  // The caller must be in the room as well as manage it, and the room must have the feature
  // 'hire'.
  function managedRoom(channelId: bigint, uid: bigint) {
    const room = roomOf(service, channelId);
    needPresence(service, channelId, uid);
    needManager(service, room, uid);
    needFeature(room, 'hire');
    return room;
  }

  // BETWEEN includes both ends and relies on the numeric order of the states. A quick order counts
  // only while it is matching and younger than MATCH_SECONDS.
  const ordering = (uid: bigint): boolean =>
    database.get(
      `SELECT 1 FROM companion_order WHERE uid = ?1 AND state BETWEEN ?2 AND ?3
       UNION ALL SELECT 1 FROM quick_order WHERE uid = ?1 AND state = ?4 AND created_at > ?5`,
      [
        uid,
        OrderState.NEED_PAY,
        OrderState.NEED_CONFIRM,
        FlashOrderMatchStatus.FLASH_ORDER_MATCH_STATUS_MATCHING,
        service.now() - MATCH_SECONDS * 1000,
      ],
    ) !== undefined;

  router.rpc(Channel.method.getChannelNonAccompanyMember, ({ channelId, loadMore }, context) => {
    const room = managedRoom(channelId, callerOf(context));
    // Asks for 31 rows to fill a page of 30: the extra one tells whether more follow. The next
    // page starts after the last revision, so people who leave meanwhile don't shift it.
    const found = database.all<{ uid: bigint; revision: bigint }>(
      `SELECT uid, revision ${guests} AND revision > ? ORDER BY revision LIMIT ?`,
      [channelId, startOf(loadMore, 0n), PER_PAGE + 1],
    );
    const { rows, loadMore: next } = page(found, PER_PAGE, ({ revision }) => revision);
    const people = membersOf(
      service,
      room,
      rows.map(({ uid }) => uid),
    );
    return {
      members: people.map(({ uid, nickname, numerical, decorationList }) => ({
        uid,
        nickname,
        numerical,
        decorations: { decorationList },
        hasOrder: ordering(uid),
      })),
      loadMore: next,
    };
  });

  router.rpc(Channel.method.getChannelNonAccompanyMemberCount, ({ channelId }, context) => {
    managedRoom(channelId, callerOf(context));
    return { count: Number(database.get<{ people: bigint }>(`SELECT count(*) AS people ${guests}`, [channelId])!.people) };
  });
}
