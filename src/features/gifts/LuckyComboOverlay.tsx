/*
 * Draws the stage over the room while a row of lucky gifts is running. Taps on its button go to
 * lucky.tap, and level, total and remaining time come back through the signals of the same object.
 * The stage itself remembers only the level on show, which lags behind the real one when that
 * rises; while the two differ, the level-up picture is drawn.
 */
import { useComputed } from '@preact/signals';
import { useEffect, useRef, useState } from 'preact/hooks';
import { lookupMessage } from '#l10n';
import { Animation } from '#ui/animation/Animation';
import { NetworkImageView } from '#ui/pictures/NetworkImageView';
import { Picture } from '#ui/pictures/Picture';
import type { RoomGifts } from './roomGifts';

type Level = 1 | 2 | 3 | 4 | 5 | 6;
const LEVEL_UP_MS = 1500;
const LAST_SECONDS_MS = 3000;

const outlined = 'font-bold text-[#FEEF74] italic leading-none [-webkit-text-stroke:1px_#FFA030] [paint-order:stroke]';

/** A row of lucky gifts: each tap gives one more, and the stage grows with the row. */
export function LuckyComboOverlay({ gifts: { lucky } }: { gifts: RoomGifts }) {
  // Reduced to a boolean, so this component draws again when a row starts or ends, not with each
  // change inside the row.
  const isRunning = useComputed(() => lucky.running.value !== undefined);
  return isRunning.value ? <Stage lucky={lucky} /> : null;
}

function Stage({ lucky }: { lucky: RoomGifts['lucky'] }) {
  const button = useRef<HTMLButtonElement>(null);
  // The defaults stand in should the row end while the stage is still mounted.
  const { level = 1, total = 0, wish } = lucky.running.value ?? {};
  const shown = useShownLevel(level as Level);
  // The parent of the button is the whole panel, so all of it bounces. A new wrapper around the
  // button would shrink that to the wrapper.
  const bounce = () =>
    button.current?.parentElement?.animate(
      { transform: ['none', 'translateY(-12px)', 'translateY(8px)', 'none'], offset: [0, 0.34, 0.7, 1] },
      { duration: 520, easing: 'ease-out' },
    );
  return (
    <div class="absolute inset-0 overflow-hidden">
      <div class="absolute inset-x-0 bottom-0 h-57.5 bg-linear-to-t from-black/90 to-transparent" />
      <div class="lucky-panel absolute -bottom-7.5 left-1/2 h-95 w-93.75 -translate-x-1/2">
        {level >= 3 && shown === level && (
          <Animation
            name={
              level < 5
                ? 'assets/component/lucky_gift_combo_bg_light_level_1/video.mp4'
                : 'assets/component/lucky_gift_combo_bg_light_level_2/video.mp4'
            }
            class="absolute inset-x-0 -bottom-10 size-93.75 opacity-60"
          />
        )}
        <Picture name={`assets/channel/lucky_gift_combo_level_${shown}.png`} class="absolute inset-0 size-full" />
        {shown !== level && (
          <Picture
            name={`assets/channel/lucky_gift_combo_change_state_${Math.min(level - 1, 5) as 1 | 2 | 3 | 4 | 5}.png`}
            class="lucky-level-up absolute inset-x-0 top-24 mx-auto h-11 w-40"
          />
        )}
        <button
          ref={button}
          type="button"
          aria-label={lookupMessage('send')}
          class="pointer-events-auto absolute bottom-16.25 left-1/2 grid size-25 -translate-x-1/2 cursor-pointer touch-none place-items-center rounded-full"
          onPointerDown={({ timeStamp }) => {
            // The gift is given as the finger goes down, without waiting for a click. The event's
            // own time goes along, so a handler that runs late still reports when the tap was
            // made.
            bounce();
            void lucky.tap(timeStamp);
          }}
          onKeyDown={(event) => {
            // A key press fires no pointerdown, so Enter is handled here. Repeats are dropped: a
            // held key gives one gift, not a stream of them.
            if (event.key === 'Enter' && !event.repeat) void lucky.tap(event.timeStamp);
          }}
        >
          <NetworkImageView address={wish?.gift.imageUri ?? ''} fit="contain" class="mt-5 size-12" />
        </button>
        <Countdown lucky={lucky} />
        <span key={total} dir="ltr" class={`gift-count absolute inset-e-12.5 bottom-41 text-[42px] ${outlined}`}>
          {total > 0 && `x${total}`}
        </span>
      </div>
    </div>
  );
}

/** Only this is drawn ten times a second. */
function Countdown({ lucky: { remainingMs } }: { lucky: RoomGifts['lucky'] }) {
  // Marks the time from 3000 ms down to just above zero; at 0 the mark is gone again.
  const isEnding = remainingMs.value > 0 && remainingMs.value <= LAST_SECONDS_MS;
  return (
    <span dir="ltr" class={`absolute inset-x-0 bottom-34.25 text-center text-xl ${outlined} ${isEnding ? 'lucky-last-seconds' : ''}`}>
      {(remainingMs.value / 1000).toFixed(1)}s
    </span>
  );
}

/** A higher level appears in the middle of its announcement, a lower one at once. */
function useShownLevel(level: Level): Level {
  // From level 2 to 3, this stays 2 for 750 ms and then becomes 3. Another rise within that time
  // clears the timer and starts a new one, so 2, 3, 4 in quick succession goes from 2 straight to
  // 4.
  const [shown, setShown] = useState(level);
  useEffect(() => {
    if (level <= shown) return setShown(level);
    const swap = setTimeout(() => setShown(level), LEVEL_UP_MS / 2);
    return () => clearTimeout(swap);
  }, [level]);
  return shown;
}
