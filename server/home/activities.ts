import type { MessageInitShape } from '@bufbuild/protobuf';
import type { LanguageCode } from '#l10n/languageNames';
import type { ActivityRoomInfoSchema } from '#proto/topic_channel/room_pb';
import { giftOf } from '#server/gifts/giftList';
import { pictureUrl } from '#server/pictures/pictures';
import { seatsOf } from '#server/room/seats';
import type { Service } from '#server/service';
import { roomItemsOf } from './roomItems';

interface Activity {
  room_id: bigint;
  theme: string;
  time_text: string;
  name_colours: string;
}

const GIFTS_SHOWN = 6;
/** What was given before is no news. */
const GIFT_MS = 60_000;

/** The room with something special on, while people are in it. */
export function activityRoom(
  service: Service,
  uid: bigint,
  language: LanguageCode,
): MessageInitShape<typeof ActivityRoomInfoSchema> | undefined {
  const { database } = service;
  const activity = database.get<Activity>(
    `SELECT room_activity.* FROM room_activity JOIN room ON room.id = room_id
     WHERE password = '' AND EXISTS (SELECT 1 FROM presence WHERE presence.room_id = room.id) ORDER BY room_id LIMIT 1`,
  );
  if (!activity) return undefined;
  const gifts = database.all<{ sender: bigint; gift_id: bigint; amount: bigint }>(
    'SELECT sender, gift_id, amount FROM gift_record WHERE room_id = ? AND at > ? ORDER BY at DESC LIMIT ?',
    [activity.room_id, service.now() - GIFT_MS, GIFTS_SHOWN],
  );
  return {
    channelInfo: roomItemsOf(service, [activity.room_id], uid, language)[0],
    activityTheme: activity.theme,
    activityTimeText: activity.time_text,
    activityNameColors: JSON.parse(activity.name_colours),
    seatUids: seatsOf(service, activity.room_id).flatMap(({ micUid }) => micUid || []),
    activityGiftBarrages: gifts.map(({ sender, gift_id, amount }) => ({
      sender,
      giftIcon: pictureUrl(giftOf(gift_id)?.icon ?? 'wrapped-gift'),
      num: amount,
    })),
  };
}
