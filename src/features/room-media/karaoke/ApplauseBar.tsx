/*
 * Draws an upright bar for either gifts or likes, filled by score over goal, with marks at half
 * and at the end. Score and goal come from the shared karaoke object, while the floating hearts
 * belong to this component alone. The button opens the gift page or sends a like, depending on
 * which of the two the bar stands for.
 */
import { useSignal } from '@preact/signals';
import { openPage } from '#core/pages';
import { lookupMessage } from '#l10n';
import { showLocalizedToast, showRequestError } from '#ui/overlay';
import { Picture } from '#ui/pictures/Picture';
import type { Karaoke } from './karaoke';

const HEART_MS = 2000;
const HALF = 0.5;

/** How many gifts or likes the singer has on the way to the goal, and the button that adds to them. */
export function ApplauseBar({ karaoke, of }: { karaoke: Karaoke; of: 'gifts' | 'likes' }) {
  const { score, goal, current } = karaoke[of];
  const hearts = useSignal<readonly number[]>([]);
  // Stands after useSignal, since hooks have to run in the same order whether or not somebody
  // sings.
  if (!karaoke.isSinging.value) return null;
  // Capped, so that the bar stays within its track and the check for exactly 1 also holds beyond
  // the goal: 90 of 60 counts as 1, while 30 of 60 is 0.5 and shows the picture for half way.
  const done = Math.min(1, score.value / goal.value);
  const isGift = of === 'gifts';
  /** Empty, it would look like something to scroll with. */
  const hidden = score.value ? '' : 'invisible';

  function like() {
    if (karaoke.isMine.peek()) return showLocalizedToast('channel_ktv_like_myself_error');
    karaoke.like().catch(showRequestError);
    // The moment is the heart's key, the mark by which the timer finds it again, and what picks
    // its side: 1503.7 is cut to 1503, which is odd, so it rises at the end side. It doesn't wait
    // for the answer to the request.
    const heart = performance.now();
    hearts.value = [...hearts.value, heart];
    // Takes out this heart alone, so quick likes overlap and each keeps its own two seconds.
    setTimeout(() => {
      hearts.value = hearts.peek().filter((other) => other !== heart);
    }, HEART_MS);
  }

  // The gift animation has the gift's score as its key, so it is mounted anew and plays again when
  // that score changes.
  return (
    <div class="relative flex w-12 flex-col items-center gap-1.5">
      <span class={`font-semibold text-2xs tabular-nums ${hidden}`}>{score.value}</span>
      {(done === 1 || done === HALF) && (
        <Picture
          key={done}
          name="assets/lottie/channel/mission_luminous/data.json"
          class={`pointer-events-none absolute size-12 ${done === 1 ? 'top-0' : 'top-11'}`}
        />
      )}
      {/* Half way and the goal are celebrated. */}
      {[HALF, 1].map((mark) => (
        <Picture
          key={mark}
          name="assets/channel/ico_channel_setting_collect.webp"
          class={`absolute start-8 size-3 ${hidden} ${mark === 1 ? 'top-5' : 'top-16'} ${done < mark ? 'opacity-60 grayscale' : ''}`}
        />
      ))}
      <div
        role="progressbar"
        aria-label={lookupMessage(isGift ? 'present_tab_gift' : 'channel_ktv_like_guide')}
        aria-valuenow={score.value}
        aria-valuemax={goal.value}
        class={`relative flex h-24 w-2 flex-col justify-end overflow-hidden rounded-full bg-white/15 ${hidden}`}
      >
        <span
          class={`rounded-full transition-[height] duration-1000 ${isGift ? 'bg-linear-to-t from-[#FF9900] to-[#FFE38A]' : 'bg-linear-to-t from-pink to-[#FFB3D1]'}`}
          style={{ height: `${done * 100}%` }}
        />
      </div>
      {isGift && current.value?.isLive && current.value.count === 1 && (
        <Picture
          key={current.value.score}
          name="assets/lottie/channel/mission_sing/data.json"
          class="pointer-events-none absolute bottom-9 size-10"
        />
      )}
      {hearts.value.map((heart) => (
        <Picture
          key={heart}
          name="assets/channel/img_18_like.webp"
          class={`floating-heart pointer-events-none absolute bottom-9 size-4.5 ${Math.floor(heart) % 2 ? 'end-1' : 'start-1'}`}
        />
      ))}
      <button
        type="button"
        data-applause={of}
        aria-label={lookupMessage(isGift ? 'present_tab_gift' : 'channel_ktv_like_guide')}
        class="pressable touch-target grid size-9 place-items-center rounded-full bg-white/10"
        onClick={() => (isGift ? void openPage('channel/present') : like())}
      >
        <Picture name={isGift ? 'assets/channel/ic_btn_gift.webp' : 'assets/channel/img_18_like.webp'} class="size-6" />
      </button>
    </div>
  );
}
