import type { Service } from '#server/base/service';
import { tellRoom } from '#server/room/news';
import { roomOf } from '#server/room/rooms';
import { endCall } from './playerCalls';

export const seconds = (ms: number) => Math.max(0, Math.ceil(ms / 1000));

/** A room calls for company for a while, and then not again at once. */
export const publicationOf = ({ database, now }: Service, roomId: bigint) => {
  const kept = database.get<{ until: bigint; again_at: bigint }>('SELECT * FROM room_publication WHERE room_id = ?', [roomId]);
  return { life: seconds(Number(kept?.until ?? 0) - now()), countdown: seconds(Number(kept?.again_at ?? 0) - now()) };
};

/** For how many seconds the room still calls for company, and until it may do so again. */
export function publishingOf(service: Service, roomId: bigint) {
  const { life: publishLife, countdown: publishCountdown } = publicationOf(service, roomId);
  return { publishLife, publishCountdown };
}

/** Stops looking for company, as its owner is told. */
export function endPublication(service: Service, roomId: bigint): void {
  const { life, countdown } = publicationOf(service, roomId);
  if (!life) return;
  service.database.run('UPDATE room_publication SET until = 0 WHERE room_id = ?', [roomId]);
  endCall(service, roomOf(service, roomId));
  tellRoom(service, roomId, { case: 'channelPublish', value: { countdown, event: { case: 'cancel', value: {} } } });
}
