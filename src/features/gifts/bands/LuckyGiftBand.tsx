/*
 * Draws the band of a lucky gift that has won: the giver, the gift and the coins on one side, and
 * how many times it won on a label at the other. All of it comes from the two props. Beyond
 * drawing, it only makes the giver's device vibrate.
 */
import { useEffect } from 'preact/hooks';
import { currentUserId } from '#core/session';
import { lookupMessage } from '#l10n';
import { vibrate } from '#platform/vibrate';
import type { GivingGift, LuckyGiftWin } from '#proto/gift/gift_pb';
import { AvatarImage } from '#ui/pictures/AvatarImage';
import { avatarUrl } from '#ui/pictures/addresses';
import { NetworkImageView } from '#ui/pictures/NetworkImageView';
import { Picture } from '#ui/pictures/Picture';

/** The label of a win, by how great it is */
const labels = [
  { ground: '#ECDACC, #CAAB8B', text: '#8F5E4E' },
  { ground: '#EFF2F9, #ACB8D0', text: '#626783' },
  { ground: '#FFE5A6, #FFAE00', text: '#DF5E00' },
] as const;

/** A gift that has won coins for who gave it. */
export function LuckyGiftBand({ gift: { senderId, senderNickname, gift }, win }: { gift: GivingGift; win: LuckyGiftWin }) {
  const { level, times, coins, isVibrate } = win;
  // Levels count from 1 and the list from 0. Level 0 is raised to 1 and takes the first label,
  // level 5 is lowered to 3 and takes the last, so the index stays inside the list.
  const label = labels[Math.min(Math.max(level, 1), labels.length) - 1]!;
  // Runs once for each mounted band, so drawing it again does not repeat the vibration. The win
  // must ask for it and the current user must be the sender.
  useEffect(() => {
    if (isVibrate && senderId === currentUserId.peek()) vibrate(500);
  }, []);
  return (
    <div class="flex h-9.5 items-center gap-2">
      <div class="flex h-9.5 w-49.25 items-center gap-1.5 rounded-full bg-linear-to-r from-[#0E9197] to-transparent ps-1.25 rtl:bg-linear-to-l">
        <AvatarImage uid={senderId} url={avatarUrl('user', senderId, '')} size={28} />
        <span class="flex min-w-0 flex-col">
          <bdi class="truncate font-semibold text-xs">{senderNickname}</bdi>
          <span class="flex items-center gap-0.5 text-2xs">
            {lookupMessage('send')}
            <NetworkImageView address={gift?.imageUri ?? ''} fit="contain" class="size-3.5" />
            {lookupMessage('lucky_gift_band_won')}
            <Picture name="assets/present/ic_bonus_koin.webp" class="size-2.5" />
            {coins}
          </span>
        </span>
      </div>
      <span class="relative -ms-8 grid h-18 w-16 shrink-0 place-items-center">
        <Picture name="assets/present/img_win.webp" class="absolute inset-0 size-full" />
        <b
          class="absolute bottom-2 max-w-full truncate rounded-full px-1.5 text-2xs"
          style={{ background: `linear-gradient(${label.ground})`, color: label.text }}
        >
          x{times} {lookupMessage('lucky_gift_win_times')}
        </b>
      </span>
    </div>
  );
}
