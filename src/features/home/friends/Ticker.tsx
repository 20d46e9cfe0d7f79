import { type ReadonlySignal, useSignal, useSignalEffect } from '@preact/signals';
import { wantsStillness } from '#ui/motion';
import { AvatarImage } from '#ui/pictures/AvatarImage';
import { avatarUrl } from '#ui/pictures/addresses';
import { NetworkImageView } from '#ui/pictures/NetworkImageView';
import type { Attention } from './whoIsOn';

const EACH_MS = 3000;

interface TickerProps {
  all: readonly Attention[];
  /** Somebody looks at it. */
  isSeen: ReadonlySignal<boolean>;
}

/** Who is on, one after the other, and how many they are. */
export function Ticker({ all, isSeen }: TickerProps) {
  const turn = useSignal(0);
  useSignalEffect(() => {
    if (!isSeen.value || wantsStillness()) return undefined;
    const timer = setInterval(() => turn.value++, EACH_MS);
    return () => clearInterval(timer);
  });
  const one = all[turn.value % all.length]!;
  return (
    <span class="relative block size-12">
      {one.kind === 'room' ? (
        <NetworkImageView address={avatarUrl('channel', one.id, '')} class="size-12 rounded-full" />
      ) : (
        <AvatarImage uid={one.id} size={48} class="block rounded-full" />
      )}
      <b class="absolute -inset-e-1.5 -bottom-1 min-w-5 rounded-full bg-night px-1 text-center text-accent text-xs tabular-nums ring-1 ring-white/20">
        {all.length > 99 ? '99+' : all.length}
      </b>
    </span>
  );
}
