/*
 * Shows one item at a time and, while it is seen and stillness isn't wanted, lets the next roll in
 * as the last rolls out. A timer counts the turn upwards, and its remainder by the number of items
 * picks what is drawn.
 */
import { type ReadonlySignal, useSignal, useSignalEffect } from '@preact/signals';
import type { ComponentChildren } from 'preact';
import { useRef } from 'preact/hooks';
import { wantsStillness } from '#ui/motion';

interface RollingBandProps<T> {
  items: readonly T[];
  children: (item: T) => ComponentChildren;
  /** Somebody looks at it. */
  isSeen: ReadonlySignal<boolean>;
  eachMs?: number;
  /** Sets its size. */
  class: string;
}

/** A small window in which one thing after the other rolls upwards. */
export function RollingBand<T>({ items, children, isSeen, eachMs = 3000, class: className }: RollingBandProps<T>) {
  const turn = useSignal(0);
  // The timer outlives redraws, so it reads the newest length from here; one item alone never
  // rolls.
  const count = useRef(0);
  count.current = items.length;
  useSignalEffect(() => {
    if (!isSeen.value || wantsStillness()) return undefined;
    const timer = setInterval(() => count.current > 1 && turn.value++, eachMs);
    return () => clearInterval(timer);
  });
  // The place is the key, so an item that comes round again still gets a new element and its
  // animation starts afresh.
  const at = (place: number, motion: string) => (
    <span key={place} class={`absolute inset-0 ${motion}`}>
      {children(items[place % items.length]!)}
    </span>
  );
  return (
    <span class={`relative block overflow-hidden ${className}`}>
      {turn.value > 0 && at(turn.value - 1, 'animate-roll-out')}
      {at(turn.value, turn.value ? 'animate-roll-in' : '')}
    </span>
  );
}
