/*
 * Shows what giving or opening a gift has brought, as three dialogs that the sending code opens
 * without waiting for them. The results for returned coins and for a magic gift are one large
 * button each: a timer closes them, and a tap does so earlier. The result for opened boxes has no
 * timer and offers a button to close it.
 */
import { useSignal } from '@preact/signals';
import { useEffect } from 'preact/hooks';
import { lookupMessage } from '#l10n';
import { formatIgnoringPound } from '#l10n/serverText';
import type { SelfOpenGiftBox } from '#proto/gift/backpack_pb';
import type { Gift } from '#proto/gift/gift_pb';
import { Animation } from '#ui/animation/Animation';
import { showAppDialog } from '#ui/overlay';
import { NetworkImageView } from '#ui/pictures/NetworkImageView';
import { Picture } from '#ui/pictures/Picture';

/**
 * How long a result stays, counted from when it is mounted.
 */
const RESULT_MS = 3500;
/**
 * Counted from the same moment as RESULT_MS, so the unwrapped gift is seen for 3500 - 1200 = 2300
 * ms. It has to stay the smaller of the two, or the dialog closes before the gift is shown.
 */
const WRAPPED_MS = 1200;

/** Coins that a gift has brought back. It goes by itself. */
export const showBackCoinsResult = (coins: bigint): Promise<unknown> =>
  showAppDialog((dialog) => <BackCoins coins={coins} close={() => dialog.closeWhenOnTop()} />, {
    name: 'channel_back_coin_gift_result',
    label: lookupMessage('present_tab_gift'),
  });

function BackCoins({ coins, close }: { coins: bigint; close: () => void }) {
  // The empty dependency list starts the timer once. The close function is created anew whenever
  // the dialog's content is rendered, so depending on it would start the time over.
  useEffect(() => {
    const timer = setTimeout(close, RESULT_MS);
    // After a tap the component goes before its time is up; clearing the timer keeps it from
    // closing the dialog a second time.
    return () => clearTimeout(timer);
  }, []);
  return (
    <button type="button" class="relative mx-auto grid size-68 place-items-center text-white" onClick={close}>
      <Animation name="assets/lottie/channel/channel_back_coins_result/data.json" loop={false} class="absolute inset-0 size-full" />
      <span dir="ltr" class="relative flex items-center gap-1 rounded-full bg-black/60 px-5 py-3">
        <Picture name="assets/channel/channel_back_coins_win.webp" class="h-4 w-auto" />
        <span class="text-[15px]">x</span>
        <b class="font-semibold text-xl">{`${coins}`}</b>
        <Picture name="assets/entertainment/binding_award_coin.webp" class="size-4.5" />
      </span>
    </button>
  );
}

/** What a magic gift has become. It unwraps itself, and goes by itself. */
export const showSurprise = (gift: Gift): Promise<unknown> =>
  showAppDialog((dialog) => <Surprise gift={gift} close={() => dialog.closeWhenOnTop()} />, {
    name: 'mystery_gift_result',
    label: lookupMessage('present_tab_gift'),
  });

function Surprise({ gift: { imageUri, name }, close }: { gift: Gift; close: () => void }) {
  // While this is false the wrapped animation plays; turning it true renders the picture and name
  // in its place.
  const isOpen = useSignal(false);
  useEffect(() => {
    const open = () => {
      isOpen.value = true;
    };
    // Both timers start together instead of one after the other, so the total stays RESULT_MS
    // however long the wrapping is shown.
    const timers = [setTimeout(open, WRAPPED_MS), setTimeout(close, RESULT_MS)];
    // A tap during the wrapping leaves both timers pending, so both are cleared. The index and
    // array that forEach also passes are ignored by clearTimeout.
    return () => timers.forEach(clearTimeout);
  }, []);
  return (
    <button type="button" class="relative mx-auto grid size-68 place-items-center text-white" onClick={close}>
      {isOpen.value ? (
        <span class="flex animate-pop-in flex-col items-center gap-3">
          <NetworkImageView address={imageUri} fit="contain" class="size-40 drop-shadow-lg" />
          <b class="rounded-full bg-black/60 px-5 py-2 text-base">{formatIgnoringPound(name)}</b>
        </span>
      ) : (
        <Animation name="assets/lottie/channel/mystery_gift/mystery_gift.zip" loop={false} class="size-60" />
      )}
    </button>
  );
}

/** What was in the boxes that somebody has opened. */
export function showBoxGiftResult(boxes: readonly SelfOpenGiftBox[]): Promise<unknown> {
  // A single gift gets a larger tile and picture; several share the width in smaller tiles that
  // wrap and scroll.
  const isOne = boxes.length === 1;
  // The tiles are keyed by giftId, which relies on each gift being listed once, with its number in
  // giftNum. The caller opens this only when there is something to list.
  return showAppDialog(
    (dialog) => (
      <div class="mx-auto flex max-h-98.75 w-68.75 flex-col items-center gap-4 rounded-sheet border-2 border-[#FFE1A8] bg-linear-to-b from-[#FFF3D6] to-[#FFD9A0] px-4 pt-6 pb-4 text-[#A25F32]">
        <Picture name="assets/channel/ic_36_room_gift.webp" class="size-14 shrink-0 animate-pop-in" />
        <ul class="flex min-h-0 flex-wrap justify-center gap-x-2.5 gap-y-4 overflow-y-auto pt-2">
          {boxes.map(({ giftId, giftName, giftNum, giftPic }) => (
            <li key={giftId} class={`flex flex-col items-center gap-1 ${isOne ? 'w-30 text-xs' : 'w-17.5 text-2xs'}`}>
              <span class="relative grid w-full aspect-square place-items-center rounded-card-small bg-white/70">
                <NetworkImageView address={giftPic} fit="contain" class={isOne ? 'size-25' : 'size-12.5'} />
                <b dir="ltr" class="-end-1 -top-1.5 absolute rounded-full bg-[#FF7A3C] px-1.5 py-0.5 text-white leading-none">
                  x{`${giftNum}`}
                </b>
              </span>
              <span class="max-w-full truncate">{formatIgnoringPound(giftName)}</span>
            </li>
          ))}
        </ul>
        <button
          type="button"
          class="pressable h-11 w-38.75 shrink-0 rounded-full bg-linear-to-b from-gold to-[#FF7A3C] font-bold text-base text-white"
          onClick={() => dialog.close()}
        >
          {lookupMessage('gift_wall_okay')}
        </button>
        <p class="shrink-0 text-2xs opacity-70">{lookupMessage('present_box_tips')}</p>
      </div>
    ),
    { name: 'channel_box_gift_result', label: lookupMessage('present_tab_gift') },
  );
}
