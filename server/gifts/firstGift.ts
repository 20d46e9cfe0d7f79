import type { MessageInitShape } from '@bufbuild/protobuf';
import { DAY_MS } from '#core/clock';
import { EmojiType } from '#proto/channel/chat_pb';
import { ChannelNotifyMessageSchema } from '#proto/channel/notify_pb';
import type { ChannelOnlineEvent_Enter_EnterWelcomeSchema } from '#proto/channel/presence_pb';
import type { Service } from '#server/base/service';
import { isBlockBetween } from '#server/contacts/follows';
import { soloEffectUrl } from '#server/pictures/effects';
import { movingPictureUrl } from '#server/pictures/pictures';
import { userInfosOf } from '#server/profile/people';

/** A heart: the house pays it, once for each new person. */
const FIRST_GIFT = 240060;
const NEW_MS = 7 * DAY_MS;
const MOST_RECEIVERS = 3;
const STICKER_SIDE = 120;

/** Where the app says that a gift comes from, when it is this one. */
const SOURCE = 'new_user_send_free';

/** In SQL: of an account that came after `since` and has given nothing yet. */
const isOwed = (since: string) => `created_at > ${since} AND NOT EXISTS (SELECT 1 FROM gift_record WHERE sender = account.uid)`;

const hasFirstGift = ({ database, now }: Service, uid: bigint): boolean =>
  database.get(`SELECT 1 FROM account WHERE uid = ?1 AND ${isOwed('?2')}`, [uid, now() - NEW_MS]) !== undefined;

interface Wish {
  data: { id: number };
  amount: number;
  sender: bigint;
  receivers: readonly unknown[];
}

/** Whether this is the gift that the house pays. */
export const isFirstGift = (service: Service, { data, amount, sender, receivers }: Wish, from: string): boolean =>
  from === SOURCE && data.id === FIRST_GIFT && amount === 1 && receivers.length <= MOST_RECEIVERS && hasFirstGift(service, sender);

/** What a new person is offered in a room: to give something to those on its seats, and what is seen of it then. */
export function firstGiftIn(
  service: Service,
  roomId: bigint,
  uid: bigint,
): MessageInitShape<typeof ChannelOnlineEvent_Enter_EnterWelcomeSchema> | undefined {
  if (!hasFirstGift(service, uid)) return undefined;
  const seated = service.database
    .all<{ uid: bigint; number: bigint; is_played: bigint }>(
      `SELECT uid, number, EXISTS (SELECT 1 FROM world_person WHERE world_person.uid = seat.uid) AS is_played
       FROM seat WHERE room_id = ? AND uid NOT NULL AND uid <> ? ORDER BY is_played, number`,
      [roomId, uid],
    )
    .filter((seat) => !isBlockBetween(service, uid, seat.uid))
    .slice(0, MOST_RECEIVERS);
  if (!seated.length) return undefined;
  const applause = movingPictureUrl('clapping-hands', 'shake');
  const sticker = {
    emojiType: EmojiType.EMOJI_STICKER_OFFICIAL,
    thumbnailUrl: applause,
    detailImageUrl: applause,
    rawImageUrl: applause,
    width: STICKER_SIDE,
    height: STICKER_SIDE,
  };
  // Real people thank in their own way.
  const played = seated.filter(({ is_played }) => is_played).map((seat) => seat.uid);
  return {
    newUserDialogShow: true,
    giftId: BigInt(FIRST_GIFT),
    welcomeUserMic: Object.fromEntries(seated.map((seat) => [`${seat.uid}`, Number(seat.number)])),
    powerEmojiList: userInfosOf(service, played).map(({ uid: by, nickname, gender }) => ({
      channelId: roomId,
      sender: { uid: by, nickname, gender },
      message: { content: { case: 'powerEmoji', value: sticker } },
    })),
    micEmojiUrl: soloEffectUrl('party-popper'),
  };
}

/** Whoever still has their first gift to give hears of somebody who has never been in a room before. */
export function offerWelcome(service: Service, roomId: bigint, newcomer: bigint): void {
  const givers = service.database.all<{ uid: bigint }>(
    `SELECT uid FROM presence JOIN account USING (uid)
     WHERE room_id = ?1 AND uid <> ?2 AND ${isOwed('?3')} AND uid NOT IN (SELECT other FROM apart WHERE uid = ?2)`,
    [roomId, newcomer, service.now() - NEW_MS],
  );
  const value = { giftIds: [BigInt(FIRST_GIFT)], userInfo: userInfosOf(service, [newcomer])[0] };
  for (const { uid } of givers) service.pushToUser(uid, ChannelNotifyMessageSchema, { event: { case: 'newUserWelcomeGiftNotify', value } });
}
