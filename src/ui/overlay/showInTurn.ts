import { computed, effect } from '@preact/signals';
import { openPages } from '#core/pages/stack';

/** How long a person is left alone after a sheet or dialog of their own, and after one that came by itself. */
const CALM_MS = 2000;
const PAUSE_MS = 30_000;

const isCovered = computed(() => (openPages.value.at(-1)?.look.kind ?? 'page') !== 'page');
let lastCovered = 0;
let lastShown = 0;
effect(() => {
  if (!isCovered.value) return undefined;
  return () => {
    lastCovered = Date.now();
  };
});

async function untilCalm(): Promise<void> {
  for (;;) {
    const rest = isCovered.peek() ? CALM_MS : Math.max(lastCovered + CALM_MS, lastShown + PAUSE_MS) - Date.now();
    if (rest <= 0) return;
    await new Promise((resolve) => setTimeout(resolve, rest));
  }
}

let lastInTurn: Promise<unknown> = Promise.resolve();
let lastOffer: Promise<unknown> = Promise.resolve();

function showNext(show: () => Promise<unknown>): Promise<unknown> {
  const shown = lastInTurn.then(async () => {
    const before = lastCovered;
    await show();
    if (lastCovered !== before) lastShown = lastCovered;
  });
  lastInTurn = shown.catch(() => {});
  return shown;
}

/**
 * Shows what nobody asked for, one after the other: never over something that is open, nor right after it. When its
 * turn comes, `show` looks whether it is still welcome. What can't wait comes as soon as the one before has closed.
 */
export function showInTurn(show: () => Promise<unknown>, { canWait = true } = {}): Promise<unknown> {
  if (!canWait) return showNext(show);
  const shown = lastOffer.then(untilCalm).then(() => showNext(show));
  lastOffer = shown.catch(() => {});
  return shown;
}
