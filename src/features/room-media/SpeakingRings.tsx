/*
 * Turns a sound level into rings: while it is 1 or more, spans are put straight into the DOM, grow
 * and fade there, and remove themselves. Preact renders only the empty place that holds them.
 */
import { type ReadonlySignal, useComputed, useSignalEffect } from '@preact/signals';
import { useRef } from 'preact/hooks';
import { wantsStillness } from '#ui/motion';

const RING_MS = 3_000;
const NEXT_RING_MS = 1_000;
const WIDEST = 1.5;

interface SpeakingRingsProps {
  level: ReadonlySignal<number>;
  /** They shine, for who has earned it. */
  isBright?: boolean;
  class?: string;
}

/** Rings that spread from behind an avatar while its person speaks. They take the text's colour and the place's size. */
export function SpeakingRings({ level, isBright = false, class: look = '' }: SpeakingRingsProps) {
  const place = useRef<HTMLSpanElement>(null);
  const lastAt = useRef(0);
  // The effect depends on this yes or no, so a level that moves from 3 to 5 doesn't restart the
  // timer.
  const speaks = useComputed(() => level.value >= 1);

  useSignalEffect(() => {
    if (!speaks.value) return;
    function spread() {
      // The timer ticks each 100 ms and may come a little early: at 995 ms a strict limit would
      // put the ring off to about 1100. `lastAt` outlives the effect, so short pauses in speech
      // don't bring extra rings.
      if (performance.now() - lastAt.current < NEXT_RING_MS - 50) return;
      lastAt.current = performance.now();
      const ring = document.createElement('span');
      ring.className = `absolute inset-0 rounded-full bg-current ${isBright ? 'border-2 border-gift shadow-[0_0_12px_var(--color-gift)]' : ''}`;
      place.current?.append(ring);
      // For who wants stillness the ring keeps one size and only fades.
      const scale = wantsStillness() ? [1.1, 1.1] : [1, WIDEST];
      const animation = ring.animate({ scale, opacity: [0.8, 0] }, { duration: RING_MS, easing: 'ease-out' });
      animation.onfinish = () => ring.remove();
    }
    spread();
    const timer = setInterval(spread, 100);
    return () => clearInterval(timer);
  });

  return <span ref={place} data-speaking={speaks} aria-hidden="true" class={`pointer-events-none absolute inset-0 ${look}`} />;
}
