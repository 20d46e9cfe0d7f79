/*
 * Adds rooms to the caller's favourites and removes them again, in the table that chooseRooms
 * reads when own is 'favourite'.
 */
import { Channel } from '#proto/channel/channel_pb';
import { callerOf } from '#server/base/caller';
import type { Router, Service } from '#server/base/service';
import { roomOf } from '#server/room/rooms';

export function routes(router: Router, service: Service) {
  const { database, now } = service;
  router.rpc(Channel.method.operateFavor, ({ channelId, operation }, context) => {
    const uid = callerOf(context);
    if (operation.case === 'addFavor') {
      roomOf(service, channelId);
      // A row that clashes with a stored one is skipped, so the first added_at, by which the list
      // is sorted, stays.
      database.run('INSERT OR IGNORE INTO room_favourite VALUES (?, ?, ?)', [uid, channelId, now()]);
    }
    if (operation.case === 'deleteFavor') database.run('DELETE FROM room_favourite WHERE uid = ? AND room_id = ?', [uid, channelId]);
    return {};
  });
}
