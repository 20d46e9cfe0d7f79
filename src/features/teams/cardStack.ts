import { batch, computed, type ReadonlySignal, signal } from '@preact/signals';

const BUTTON_MS = 350;
const RELEASE_MS = 200;
/** A card that is let go nearer to its place than this part of its width comes back. */
const LEAST_THROW = 0.1;

interface CardStack {
  /** Told when a card begins to fly, also the last one */
  onThrow: (toTheRight: boolean) => void;
  /** Told when it is gone */
  onGone: () => void;
}

/** How the top card of a pile moves: it follows the finger, comes back, or is thrown to a side. */
export function createCardStack({ onThrow, onGone }: CardStack) {
  const offset = signal({ x: 0, y: 0 });
  /** How long the movement takes that runs now; 0 while nothing runs. */
  const duration = signal(0);
  const size = { width: 1, height: 1 };
  const progress = computed(() => Math.min(1, Math.abs(offset.value.x) / size.width));

  function run(to: { x: number; y: number }, ms: number, end: () => void = () => {}) {
    batch(() => {
      duration.value = ms;
      offset.value = to;
    });
    setTimeout(() => {
      batch(() => {
        end();
        duration.value = 0;
        offset.value = { x: 0, y: 0 };
      });
    }, ms);
  }

  function drag(x: number, y: number) {
    if (!duration.peek()) offset.value = { x, y };
  }

  function fly({ x, y }: { x: number; y: number }, ms: number) {
    const { width, height } = size;
    const target =
      Math.abs(x) > Math.abs(y)
        ? { x: width * Math.sign(x), y: (width * y) / Math.abs(x) }
        : { x: (height * x) / Math.abs(y), y: height * Math.sign(y) };
    onThrow(target.x > 0);
    run(target, ms, onGone);
  }

  function release() {
    const { x, y } = offset.peek();
    if (duration.peek() || !(x || y)) return; // a tap moves nothing, and the next card doesn't wait for it
    if (Math.abs(x) < size.width * LEAST_THROW) run({ x: 0, y: 0 }, RELEASE_MS);
    else fly({ x, y }, RELEASE_MS);
  }

  function throwTop(toTheRight: boolean) {
    if (!duration.peek()) fly({ x: toTheRight ? 1 : -1, y: 0 }, BUTTON_MS);
  }

  return { offset: offset as ReadonlySignal<{ x: number; y: number }>, duration, progress, size, drag, release, throwTop };
}
