import { computed, effect } from '@preact/signals';
import { openPages } from '#core/pages/stack';

/** How long a person is left alone after the last sheet or dialog. */
const CALM_MS = 5000;

const isCovered = computed(() => (openPages.value.at(-1)?.look.kind ?? 'page') !== 'page');
let lastCovered = 0;
effect(() => {
  if (!isCovered.value) return undefined;
  return () => {
    lastCovered = Date.now();
  };
});

async function untilCalm(): Promise<void> {
  for (;;) {
    const rest = isCovered.peek() ? CALM_MS : lastCovered + CALM_MS - Date.now();
    if (rest <= 0) return;
    await new Promise((resolve) => setTimeout(resolve, rest));
  }
}

let last: Promise<unknown> = Promise.resolve();

/**
 * Shows what nobody asked for, one after the other: never over something that is open, nor right after it. When its
 * turn comes, `show` looks whether it is still welcome.
 */
export function showInTurn(show: () => Promise<unknown>): Promise<unknown> {
  const shown = last.then(untilCalm).then(show);
  last = shown.catch(() => {});
  return shown;
}
