import { useSignal } from '@preact/signals';
import { useEffect } from 'preact/hooks';
import type { GivingGift } from '#proto/gift/gift_pb';
import { Animation } from '#ui/animation/Animation';
import { AvatarImage } from '#ui/pictures/AvatarImage';
import { avatarUrl } from '#ui/pictures/addresses';
import { Picture } from '#ui/pictures/Picture';

/** The rain of coins has the screen for a moment before it says how many. */
const RAIN_MS = 1700;

/** How many times its price a lucky gift has won; the great wins with a rain of coins. */
export function LuckyWin({ win: { multiplier, comboTier, isBigReward, senderId } }: { win: GivingGift }) {
  const frame = `assets/channel/lucky_gift_time_level_${Math.min(Math.max(comboTier, 1), 4) as 1 | 2 | 3 | 4}.png` as const;
  const isTold = useSignal(!isBigReward);
  useEffect(() => {
    const timer = setTimeout(() => {
      isTold.value = true;
    }, RAIN_MS);
    return () => clearTimeout(timer);
  }, []);
  return (
    <div class="absolute inset-x-0 top-15 grid aspect-square place-items-center">
      {isBigReward && (
        <Animation name="assets/component/lucky_gift_big_win/video.mp4" loop={false} class="absolute inset-0 m-auto size-50" />
      )}
      {isTold.value && (
        <div class="relative grid size-40 animate-pop-in place-items-center">
          <Picture name={frame} class="absolute inset-0 size-full" />
          <AvatarImage
            uid={senderId}
            url={avatarUrl('user', senderId, '')}
            size={isBigReward ? 64 : 36}
            class="absolute top-2 rounded-full border border-gold"
          />
          <b dir="ltr" class="gift-count relative text-gift text-[42px] italic [-webkit-text-stroke:1px_#A03000]">
            x{multiplier}
          </b>
        </div>
      )}
    </div>
  );
}
