/*
 * Shows the gift held in the call's gift signal over the call, then empties that signal after a
 * fixed time. The signal is the whole state: whoever writes a gift into it makes the picture
 * appear, and the timer here takes it away again. The layer ignores touches, so the call's buttons
 * still work beneath it.
 */
import { useEffect } from 'preact/hooks';
import { lookupMessage } from '#l10n';
import { NetworkImageView } from '#ui/pictures/NetworkImageView';
import type { Call } from './call';

const GIFT_MS = 3500;

/** A gift from one of the two to the other. It goes by itself. */
export function GivenGift({ call: { gift: given } }: { call: Call }) {
  const shown = given.value;
  // Depends on the gift object, so a new one cancels the old timer and gets its full time: a gift
  // at 0 ms replaced at 3000 ms goes at 6500 ms.
  useEffect(() => {
    if (!shown) return undefined;
    const timer = setTimeout(() => {
      given.value = undefined;
    }, GIFT_MS);
    return () => clearTimeout(timer);
  }, [shown]);
  if (!shown?.gift) return null;
  const { gift, amount, senderId, senderNickname, receivers } = shown;
  // The key replays the entrance when sender, gift or amount changes.
  return (
    <div
      key={`${senderId} ${gift.giftId} ${amount}`}
      role="status"
      class="pointer-events-none absolute inset-0 grid animate-pop-in place-content-center place-items-center gap-3"
    >
      <NetworkImageView address={gift.imageUri} fit="contain" class="size-40 drop-shadow-lg" />
      <p class="flex max-w-80 flex-wrap items-center justify-center gap-1 rounded-full bg-scrim px-5 py-2 text-sm">
        <bdi class="max-w-28 truncate">{senderNickname}</bdi> {lookupMessage('present_giving')}{' '}
        <bdi class="max-w-28 truncate">{Object.values(receivers)[0]}</bdi>
        <b dir="ltr" class="text-gift">
          x{amount}
        </b>
      </p>
    </div>
  );
}
