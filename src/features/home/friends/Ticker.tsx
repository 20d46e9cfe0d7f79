/*
 * Rolls through the faces of rooms and people in one small circle, with a badge that counts them:
 * 99 is written out, 100 becomes 99+.
 */
import type { ReadonlySignal } from '@preact/signals';
import { RollingBand } from '#ui/pages/RollingBand';
import { AvatarImage } from '#ui/pictures/AvatarImage';
import { avatarUrl } from '#ui/pictures/addresses';
import { NetworkImageView } from '#ui/pictures/NetworkImageView';
import type { Attention } from './whoIsOn';

interface TickerProps {
  /**
   * The id is read by kind, as a channel's for a room and as a uid otherwise. FriendStrip draws
   * the ticker only when this has entries.
   */
  all: readonly Attention[];
  /** Somebody looks at it. */
  isSeen: ReadonlySignal<boolean>;
}

/** Who is on, one after the other, and how many they are. */
export const Ticker = ({ all, isSeen }: TickerProps) => (
  <span class="relative block">
    <RollingBand items={all} isSeen={isSeen} class="size-12 rounded-full">
      {({ kind, id }) =>
        kind === 'room' ? (
          <NetworkImageView address={avatarUrl('channel', id, '')} class="size-12 rounded-full" />
        ) : (
          <AvatarImage uid={id} size={48} class="block rounded-full" />
        )
      }
    </RollingBand>
    <b class="absolute -inset-e-1.5 -bottom-1 min-w-5 rounded-full bg-night px-1 text-center text-accent text-xs tabular-nums ring-1 ring-white/20">
      {all.length > 99 ? '99+' : all.length}
    </b>
  </span>
);
