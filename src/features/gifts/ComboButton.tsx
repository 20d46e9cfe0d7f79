import { useEffect, useMemo, useRef } from 'preact/hooks';
import { lookupMessage } from '#l10n';
import { vibrate } from '#platform/vibrate';
import { Animation } from '#ui/animation/Animation';
import { NetworkImageView } from '#ui/pictures/NetworkImageView';
import { Picture } from '#ui/pictures/Picture';
import { burstAt, drawnNumber } from './comboNumber';
import { GiftCountText } from './GiftCountText';
import type { RoomGifts } from './roomGifts';

const REPEAT_MS = 150;
/** It comes where "Send" was: what follows so soon is the second half of a double tap, and nobody wants to pay for it. */
const DOUBLE_TAP_MS = 500;

/** One more of the same gift with each tap, or seven a second while it is held. */
export function ComboButton({ gifts, class: className = 'bottom-24' }: { gifts: RoomGifts; class?: string }) {
  const { combo } = gifts;
  const repeating = useRef<ReturnType<typeof setInterval>>(undefined);
  const wasHeld = useRef(false);
  const stop = () => clearInterval(repeating.current);
  useEffect(() => stop, []);
  const running = combo.running.value;
  useEffect(() => void (running ?? stop()), [running]);
  const cameAt = useMemo(() => performance.now(), [running !== undefined]);
  if (!running) return null;
  const total = combo.total.value;
  const number = drawnNumber(total);
  const burst = burstAt(total);

  /** A busy device hears late of a tap: what counts is when it was made. */
  function press(tappedAt = performance.now()) {
    if (tappedAt - cameAt < DOUBLE_TAP_MS) return;
    vibrate(300);
    gifts.pressAgain();
  }
  function hold() {
    stop();
    wasHeld.current = false;
    repeating.current = setInterval(() => {
      wasHeld.current = true;
      press();
    }, REPEAT_MS);
  }
  return (
    <div class={`absolute inset-e-3 flex flex-col items-center gap-1 ${className}`}>
      {burst > 0 && (
        <Animation
          key={`burst ${burst}`}
          name="assets/component/combo_gift_firework/video.mp4"
          loop={false}
          class="pointer-events-none absolute -inset-8 size-37"
        />
      )}
      {number ? (
        <Animation key={number} name={number} loop={false} class="h-9 w-21" />
      ) : (
        <span key={running.presses} class="gift-count">
          <GiftCountText count={total} class="text-2xl" />
        </span>
      )}
      <button
        type="button"
        aria-label={lookupMessage('send')}
        class="pressable pointer-events-auto relative grid size-21 touch-none place-items-center active:scale-95"
        onPointerDown={hold}
        onPointerUp={stop}
        onPointerLeave={stop}
        onPointerCancel={stop}
        onContextMenu={(event) => event.preventDefault()}
        onClick={({ timeStamp }) => wasHeld.current || press(timeStamp)}
      >
        <Picture name="assets/component/gift_combo_btn_bg.webp" class="absolute inset-1 size-19" />
        <span key={running.presses} class="combo-time absolute inset-0 rounded-full" />
        <NetworkImageView address={running.gift.imageUri} fit="contain" class="relative size-11" />
      </button>
    </div>
  );
}
