import { InviteEventSchema } from '#proto/game/invite/invite_pb';
import type { Random } from '#server/base/random';
import type { Service } from '#server/base/service';
import { named } from '#server/configuration/names';
import { roomTabOf } from '#server/configuration/tabs';
import { pictureUrl } from '#server/pictures/pictures';
import { hasFeature, type Room, roomOf } from '#server/room/rooms';

const LASTS_SECONDS = 300;
const idOf = ({ id }: Room) => `players for ${id}`;

/** Whoever follows the owner and is in another room now. Those in a game are called by it alone. */
const friendsElsewhere = ({ database }: Service, room: Room) =>
  database.all<{ uid: bigint; language: string }>(
    `SELECT follow.uid, language FROM follow JOIN presence ON presence.uid = follow.uid JOIN profile ON profile.uid = follow.uid
     WHERE target = ?1 AND NOT ended AND room_id != ?2 AND follow.uid NOT IN (SELECT other FROM apart WHERE apart.uid = ?1)`,
    [room.owner_uid, room.id],
  );

/** Tells those who follow the owner that players are wanted here. */
export function callPlayers(service: Service, room: Room): void {
  const tab = roomTabOf(room.tab_id);
  if (!tab || room.password || !hasFeature(room, 'players')) return;
  const createTime = BigInt(Math.floor(service.now() / 1000));
  for (const { uid, language } of friendsElsewhere(service, room)) {
    const info = {
      inviteId: idOf(room),
      initiatorUid: room.owner_uid,
      targetChannelId: room.id,
      createTime,
      currentSvrTime: createTime,
      expireTime: LASTS_SECONDS,
      gameInviteStr: room.name,
      gameInviteIcon: pictureUrl(tab.icon),
      tabId: room.tab_id,
      imGameInviteTabName: named(tab.name, language),
    };
    service.pushToUser(uid, InviteEventSchema, { event: { case: 'create', value: { info } } });
  }
}

/** Nobody is wanted any more. */
export function endCall(service: Service, room: Room): void {
  for (const { uid } of friendsElsewhere(service, room))
    service.pushToUser(uid, InviteEventSchema, { event: { case: 'close', value: { inviteId: idOf(room) } } });
}

/** People of the world call those who follow them, when they sit in a room for a game with a seat to spare. */
export function callFollowers(service: Service, random: Random): void {
  const rooms = service.database.all<{ id: bigint }>(
    `SELECT DISTINCT room.id FROM follow JOIN presence ON presence.uid = follow.uid JOIN room ON owner_uid = target
     WHERE NOT ended AND room_id != room.id AND follow.uid NOT IN (SELECT uid FROM world_person) AND target IN (SELECT uid FROM world_person)
       AND EXISTS (SELECT 1 FROM seat WHERE seat.room_id = room.id AND seat.uid = target)
       AND EXISTS (SELECT 1 FROM seat WHERE seat.room_id = room.id AND seat.uid IS NULL)`,
  );
  if (rooms.length) callPlayers(service, roomOf(service, random.pick(rooms).id));
}
