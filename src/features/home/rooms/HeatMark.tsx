import type { TopicChannelItem } from '#proto/topic_channel/room_pb';
import { hasHeat } from './roomFacts';

const STEPS = 9;
const HEIGHT = 10;

/**
 * Three bars in each state of their dance, one state below the other. Moved behind a window, the whole is one thing that
 * moves: a long list has many of them.
 */
const dance = Array.from({ length: STEPS * 3 }, (_, index) => {
  const [step, bar] = [Math.floor(index / 3), index % 3];
  const length = HEIGHT * (0.575 - 0.325 * Math.cos(2 * Math.PI * (step / STEPS + bar * 0.3)));
  return `M${bar * 3 + 1} ${(step * HEIGHT + (HEIGHT - length) / 2).toFixed(1)}v${length.toFixed(1)}`;
}).join('');

/** How much goes on in a room. */
export function HeatMark({ room, class: className = '' }: { room: TopicChannelItem; class?: string }) {
  return (
    <span class={`flex items-center gap-0.75 font-semibold text-2xs ${className}`}>
      {hasHeat(room) && (
        <span class="overflow-hidden" style={{ height: HEIGHT }}>
          <svg
            aria-hidden="true"
            width={8}
            height={STEPS * HEIGHT}
            class="block animate-heat stroke-2 stroke-current"
            stroke-linecap="round"
          >
            <path d={dance} />
          </svg>
        </span>
      )}
      {String(room.hotValue)}
    </span>
  );
}
