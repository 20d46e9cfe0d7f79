/*
 * Draws the two bubbles that a gift can leave in the room's chat. Their values match what giftLine
 * and luckyLines put together in giftLines.ts, so a lucky gift to three people can give one bubble
 * with three receivers and three more with one receiver each. GiftCard puts one phrase in place of
 * the receivers when everybody on a seat got the gift. LuckyGiftCard names a single receiver,
 * tells of a win only when rewardTimes is above zero, and ends with a button to the page for
 * presents. Neither card keeps state, and every name with its face is a button that carries the
 * marks of personMark.
 */
import { openPage } from '#core/pages';
import { GiftCountText } from '#features/gifts/GiftCountText';
import { userBadges } from '#features/people/badges';
import { lookupMessage } from '#l10n';
import type { Gender } from '#proto/core/enums_pb';
import { avatarUrl } from '#ui/pictures/addresses';
import { Picture } from '#ui/pictures/Picture';
import { personMark } from './gestures';
import type { CardProps } from './MessageCard';
import { MessageBubble, ringOf } from './MessageRow';

/**
 * The ring takes its colour from the gender only where one is given. GiftCard passes it for the
 * sender alone, since receivers and both people of a lucky gift come without it and get the pale
 * border. A gender of zero counts as not given too. The picture has no text of its own because the
 * nickname stands beside it in the same button.
 */
const Face = ({ uid, gender }: { uid: bigint; gender?: Gender }) => (
  <img
    src={avatarUrl('user', uid, '', { size: 'small' })}
    alt=""
    draggable={false}
    decoding="async"
    class={`inline-block size-6 rounded-full border bg-white/10 ${gender ? ringOf(gender) : 'border-white/40'}`}
  />
);
/**
 * Without an address there is no element at all, so the browser has no broken picture to show and
 * the wrapping row leaves no gap for it. The gift may be missing from what giftLine reads, so the
 * cards must be able to do without a picture.
 */
const GiftPicture = ({ address }: { address: string }) =>
  address ? <img src={address} alt="" draggable={false} decoding="async" class="inline-block size-6" /> : null;

/** Who gave what to whom. */
export const GiftCard = ({ value: { sender, medals, receivers, isToAll, picture, count } }: CardProps<'gift'>) => (
  <MessageBubble class="flex max-w-[72%] flex-col gap-1 p-2 text-white text-xs">
    <button type="button" class="pressable flex items-center gap-2" {...personMark(sender.uid, sender.nickname)}>
      <Face uid={sender.uid} gender={sender.gender} />
      {sender.isNew && <Picture name="assets/im/ic_room_new.webp" class="-me-1 size-4.5 shrink-0" />}
      <span dir="auto" class="truncate font-semibold">
        {sender.nickname}
      </span>
      {userBadges({ medals })}
    </button>
    <span class="flex flex-wrap items-center gap-x-2 gap-y-1.5">
      {lookupMessage('present_giving')}
      {isToAll ? (
        <span class="text-accent-bright">{lookupMessage('all_on_mic')}</span>
      ) : (
        receivers.map(({ uid, nickname }) => (
          <button key={uid} type="button" class="pressable flex min-w-0 items-center gap-1" {...personMark(uid, nickname)}>
            <Face uid={uid} />
            <span dir="auto" class="truncate text-accent-bright">
              {nickname}
            </span>
          </button>
        ))
      )}
      <GiftPicture address={picture} />
      <GiftCountText count={count} class="text-sm" />
    </span>
  </MessageBubble>
);

/** A lucky gift, what it won, and the way to try one's own luck. */
export const LuckyGiftCard = ({ value: { sender, receiver, gift, count, rewardTimes } }: CardProps<'luckyGift'>) => (
  <MessageBubble class="flex max-w-[72%] flex-col gap-1 p-2 text-white text-xs">
    <button type="button" class="pressable flex items-center gap-1" {...personMark(sender.uid, sender.nickname)}>
      <Face uid={sender.uid} />
      <span dir="auto" class="truncate font-semibold text-[#FFCE05]">
        {sender.nickname}
      </span>
    </button>
    <span class="flex flex-wrap items-center gap-x-1 gap-y-0.5">
      {lookupMessage('present_to')}
      <button type="button" class="pressable flex min-w-0 items-center gap-1" {...personMark(receiver.uid, receiver.nickname)}>
        <Face uid={receiver.uid} />
        <span dir="auto" class="truncate font-semibold text-accent-bright">
          {receiver.nickname}
        </span>
      </button>
      <GiftPicture address={gift.picture} />
      <span dir="ltr" class="font-semibold text-gift">
        x{count}
      </span>
      {rewardTimes > 0 && (
        <span>
          {lookupMessage('lucky_gift_im_rewards')}{' '}
          <b dir="ltr" class="text-[#0AF78C] text-[15px] italic">
            x{rewardTimes}
          </b>{' '}
          {lookupMessage('lucky_gift_im_rewards_time')}
        </span>
      )}
    </span>
    <button
      type="button"
      class="pressable touch-target self-end font-semibold text-[#0AF78C]"
      onClick={() => void openPage('channel/present')}
    >
      {lookupMessage('lucky_gift_im_rewards_button')}
    </button>
  </MessageBubble>
);
