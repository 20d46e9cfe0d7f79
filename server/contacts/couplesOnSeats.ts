import type { MessageInitShape } from '@bufbuild/protobuf';
import type { CouplePositionInfoSchema } from '#proto/channel/couple_pb';
import { RelationShipType } from '#proto/friendship/relations_pb';
import type { Service } from '#server/base/service';
import { pictureUrl } from '#server/pictures/pictures';
import { tellRoom } from '#server/room/news';
import { coupleLevelOf, heartOf, partnerOf, rewardOf } from './couples';
import { closenessOf } from './intimacy';

const SHOWN = { seconds: 10n };

/** How a room shows somebody on a seat whose partner has one too: by a line to the next seat, else by a mark. */
export function coupleStyleOf(service: Service, roomId: bigint, uid: bigint) {
  const coupleUid = partnerOf(service, uid);
  if (!coupleUid || !service.database.get('SELECT 1 FROM seat WHERE room_id = ? AND uid = ?', [roomId, coupleUid])) return undefined;
  const url = pictureUrl(heartOf(coupleLevelOf(closenessOf(service, uid, coupleUid))));
  return {
    coupleUid,
    heartbeat: { leftHeartLineUrl: url, rightHeartLineUrl: url, showDuration: SHOWN },
    cpMark: { cpMarkUrl: pictureUrl('frame-love'), showDuration: SHOWN },
  };
}

/** Partners who sit side by side, each pair under the number of its first seat. Whether both stand in one row is the app's to know. */
export function couplePositionsIn(service: Service, roomId: bigint): MessageInitShape<typeof CouplePositionInfoSchema>[] {
  const pairs = service.database.all<{ number: bigint; uid: bigint; other: bigint }>(
    `SELECT seat.number, seat.uid, next.uid AS other FROM seat
     JOIN seat AS next ON next.room_id = seat.room_id AND next.number = seat.number + 1
     JOIN relation ON one = min(seat.uid, next.uid) AND relation.other = max(seat.uid, next.uid) AND type = ${RelationShipType.RelationType_CP}
     WHERE seat.room_id = ? ORDER BY seat.number`,
    [roomId],
  );
  return pairs.map(({ number, uid, other }) => ({
    positionId: Number(number),
    showCp: true,
    cpUserMic: { [`${uid}`]: Number(number), [`${other}`]: Number(number) + 1 },
    reward: rewardOf(coupleLevelOf(closenessOf(service, uid, other))),
  }));
}

/** Tells the room when partners both have a seat. */
export function showCouple(service: Service, roomId: bigint, uid: bigint): void {
  const style = coupleStyleOf(service, roomId, uid);
  if (!style) return;
  const { coupleUid, heartbeat, cpMark } = style;
  tellRoom(service, roomId, { case: 'onMicShowHeartbeatLine', value: { channelId: roomId, uid, coupleUid, ...heartbeat } });
  tellRoom(service, roomId, { case: 'onMicUserShowCouple', value: { channelId: roomId, uid, coupleUid, ...cpMark } });
  tellCouplePositions(service, roomId);
}

export const tellCouplePositions = (service: Service, channelId: bigint) =>
  tellRoom(service, channelId, { case: 'coupleMicUserShowInfo', value: { channelId, Infos: couplePositionsIn(service, channelId) } });
