import { computed, effect } from '@preact/signals';
import { openPages, topPage } from '#core/pages/stack';
import type { Scope } from '#core/scope';

/**
 * What comes by itself, the most urgent first:
 * - `setback`: something was taken from the person, such as their place in a room. They hear of it before anything else.
 * - `request`: somebody else waits for an answer.
 * - `news` of what the person takes part in
 * - `notice`: what others do, and what stands somewhere else as well. It comes now or not at all.
 * - `celebration`: a new level
 * - `offer`: all that wants something of them
 */
export const kinds = ['setback', 'request', 'news', 'notice', 'celebration', 'offer'] as const;
export type Kind = (typeof kinds)[number];

/** How long a person is left alone after a touch, after a sheet or dialog, and on a page that has just opened. */
const REST_MS = 3000;
const CALM_MS = 2000;
const ARRIVED_MS = 1000;

const isCovered = computed(() => (openPages.value.at(-1)?.look.kind ?? 'page') !== 'page');
let lastUncovered = 0;
let lastTouched = 0;
let lastArrived = 0;
effect(() => {
  if (!isCovered.value) return undefined;
  return () => {
    lastUncovered = Date.now();
  };
});
effect(() => {
  if (topPage.value) lastArrived = Date.now();
});

/** When the last sheet or dialog has closed */
export const uncoveredAt = (): number => lastUncovered;

/** Calls back with each touch, and with the time since the one before. */
export function onTouch(heard: (awayMs: number) => void): void {
  for (const touch of ['pointerdown', 'touchmove', 'wheel', 'keydown']) {
    const note = () => {
      heard(Date.now() - lastTouched);
      lastTouched = Date.now();
    };
    globalThis.addEventListener?.(touch, note, { capture: true, passive: true });
  }
}

const occupations = new Map<() => boolean, readonly Kind[]>();

/** Nothing opens by itself while the person does this, such as a call or a game; or only no offers, where news belong. */
export function leaveInPeaceWhile(
  isBusy: () => boolean,
  scope: Scope,
  from: readonly Kind[] = ['news', 'notice', 'celebration', 'offer'],
): void {
  occupations.set(isBusy, from);
  scope.own(() => void occupations.delete(isBusy));
}

/** Where keys go: a text, or a web page or game with a frame of its own. */
const written = 'textarea, input:not([type=checkbox], [type=radio]), [contenteditable], iframe';
const isWriting = () => globalThis.document?.activeElement?.matches(written) ?? false;

/** Whether the person has their hands free for something of this kind. */
export function isFreeFor(kind: Kind): boolean {
  const now = Date.now();
  const isResting = now > lastTouched + REST_MS;
  if (kind === 'setback') return true;
  if (kind === 'request') return isResting || !isWriting();
  if (isCovered.peek() || isWriting() || [...occupations].some(([isBusy, from]) => from.includes(kind) && isBusy())) return false;
  if (kind === 'news') return true;
  if (kind === 'notice') return now > lastArrived + ARRIVED_MS;
  return isResting && now > lastUncovered + CALM_MS;
}
