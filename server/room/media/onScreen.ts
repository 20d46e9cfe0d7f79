import { PlayStatus } from '#proto/core/enums_pb';
import type { Service } from '#server/base/service';

/** A film plays, or is paused, in this room. */
export const isFilmOn = ({ database }: Service, roomId: bigint): boolean =>
  Boolean(
    database.get("SELECT 1 FROM room_film WHERE room_id = ? AND video != '' AND status != ?", [roomId, PlayStatus.PLAY_STATUS_FINISHED]),
  );
