/*
 * Picks one room with an activity from those given and gathers what its card shows: the room
 * itself, the theme, recent gifts and the people on seats. The first query decides on the room,
 * and the others read only that one. Without an activity in these rooms the result is undefined.
 */
import type { MessageInitShape } from '@bufbuild/protobuf';
import type { LanguageCode } from '#l10n/languageNames';
import type { ActivityRoomInfoSchema } from '#proto/topic_channel/room_pb';
import type { Service } from '#server/base/service';
import { spokenIn } from '#server/configuration/names';
import { giftOf } from '#server/gifts/giftList';
import { pictureUrl } from '#server/pictures/pictures';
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

/** Of the rooms that somebody finds, the one with something special on, in their language if there is one. */
export function activityRoom(
  service: Service,
  rooms: readonly bigint[],
  uid: bigint,
  language: LanguageCode,
): MessageInitShape<typeof ActivityRoomInfoSchema> | undefined {
  const { database } = service;
  // The ids travel as one JSON text, so 5 and 8 become “[5,8]”; JSON.stringify would throw on
  // bigints. A row in the caller's language comes first, then English, then the lowest room_id.
  // The LEFT JOIN keeps a room whose owner has no profile row.
  const activity = database.get<Activity>(
    `SELECT room_activity.* FROM room_activity JOIN room ON id = room_id LEFT JOIN profile ON uid = owner_uid
     WHERE room_id IN (SELECT value FROM json_each(?)) ORDER BY language = ? DESC, language = 'en' DESC, room_id LIMIT 1`,
    [`[${rooms.join()}]`, spokenIn(language)],
  );
  if (!activity) return undefined;
  // The newest gifts of the last minute, without those from people whom the apart table lists for
  // this reader.
  const gifts = database.all<{ sender: bigint; gift_id: bigint; amount: bigint }>(
    `SELECT sender, gift_id, amount FROM gift_record WHERE room_id = ? AND at > ? AND sender NOT IN (SELECT other FROM apart WHERE uid = ?)
     ORDER BY at DESC LIMIT ?`,
    [activity.room_id, service.now() - GIFT_MS, uid, GIFTS_SHOWN],
  );
  // Rows without a number are left out, and the order of the numbers is the order of seatUids.
  const seated = database.all<{ uid: bigint }>(
    'SELECT uid FROM in_sight WHERE reader = ? AND room_id = ? AND number NOT NULL ORDER BY number',
    [uid, activity.room_id],
  );
  return {
    channelInfo: roomItemsOf(service, [activity.room_id], uid, language)[0],
    activityTheme: activity.theme,
    activityTimeText: activity.time_text,
    activityNameColors: JSON.parse(activity.name_colours),
    seatUids: seated.map((person) => person.uid),
    activityGiftBarrages: gifts.map(({ sender, gift_id, amount }) => ({
      sender,
      giftIcon: pictureUrl(giftOf(gift_id)?.icon ?? 'wrapped-gift'),
      num: amount,
    })),
  };
}
