/*
 * Keeps people's favourite rooms, one row for each person and room. Adding a room again leaves the
 * first row and its time as they were; an operation of another kind changes nothing, yet is
 * answered alike.
 */
import { Channel } from '#proto/channel/channel_pb';
import { callerOf } from '#server/caller';
import type { Router, Service } from '#server/service';
import { roomOf } from './rooms';

export function routes(router: Router, service: Service) {
  const { database, now } = service;

  router.rpc(Channel.method.operateFavor, ({ channelId, operation }, context) => {
    const uid = callerOf(context);
    roomOf(service, channelId);
    if (operation.case === 'addFavor') database.run('INSERT OR IGNORE INTO room_favourite VALUES (?, ?, ?)', [uid, channelId, now()]);
    if (operation.case === 'deleteFavor') database.run('DELETE FROM room_favourite WHERE uid = ? AND room_id = ?', [uid, channelId]);
    return {};
  });
}
