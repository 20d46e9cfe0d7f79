import type { TopicChannelItem } from '#proto/topic_channel/room_pb';
import { hasHeat } from './roomFacts';

/** Ten times a second all bars of a list move together; the screen rests in between. */
const beats = { animationTimingFunction: 'steps(5)' };
const delays = [0, -540, -270];

/** How much goes on in a room. */
export function HeatMark({ room, class: className = '' }: { room: TopicChannelItem; class?: string }) {
  return (
    <span class={`flex items-center gap-0.75 font-semibold text-2xs ${className}`}>
      {hasHeat(room) && (
        <span aria-hidden="true" class="flex h-2.5 items-center gap-px">
          {delays.map((delay) => (
            <i key={delay} class="h-full w-0.5 animate-voice rounded-full bg-current" style={{ ...beats, animationDelay: `${delay}ms` }} />
          ))}
        </span>
      )}
      {String(room.hotValue)}
    </span>
  );
}
