import { computed, effect } from '@preact/signals';
import { openPages, topPage } from '#core/pages/stack';
import type { Scope } from '#core/scope';
import { currentUserId } from '#core/session';
import { areOffersOff, type HowOften, isDue, noteShown } from '#core/store/howOften';
import { type OfferName, placeOf } from './offerOrder';

/**
 * What comes by itself: an `offer` waits until the person rests; `news` of what they take part in, until they have their
 * hands free; for a `request` somebody else waits, so it comes at the next pause in their writing.
 */
export type Kind = 'offer' | 'news' | 'request';

interface Turn extends Partial<HowOften> {
  kind?: Kind;
  /** Its place among the offers that wait */
  as?: OfferName;
  /** Looks, when the turn has come, whether it is still welcome. */
  when?: () => boolean;
}

/** How long a person is left alone after a touch, after a sheet or dialog, and after whatever came by itself. */
const REST_MS = 3000;
const CALM_MS = 2000;
const FIRST_PAUSE_MS = 30_000;
const LONGEST_PAUSE_MS = 480_000;
const LOOK_AGAIN_MS = 500;
/** Whoever was offered so much on one visit is left alone until the next, which begins when they have been away for a while. */
const MOST_A_VISIT = 5;
const AWAY_MS = 1_800_000;
/** Who was shown nothing in the end was asked nothing for so long; a hint beside a button stays longer. */
const HINT_MS = 3000;

const isCovered = computed(() => (openPages.value.at(-1)?.look.kind ?? 'page') !== 'page');
let lastCovered = 0;
let lastOffered = 0;
/** Doubles with each offer, so that an evening with many reasons for one stays quiet. */
let pause = FIRST_PAUSE_MS;
let offeredOnVisit = 0;
let lastTouched = 0;
effect(() => {
  if (!isCovered.value) return undefined;
  return () => {
    lastCovered = Date.now();
  };
});
for (const touch of ['pointerdown', 'touchmove', 'wheel', 'keydown']) {
  const note = () => {
    if (Date.now() > lastTouched + AWAY_MS) [pause, offeredOnVisit] = [FIRST_PAUSE_MS, 0];
    lastTouched = Date.now();
  };
  globalThis.addEventListener?.(touch, note, { capture: true, passive: true });
}

const occupations = new Map<() => boolean, readonly Kind[]>();

/** Nothing opens by itself while the person does this, such as a call or a game; or only no offers, where news belong. */
export function leaveInPeaceWhile(isBusy: () => boolean, scope: Scope, from: readonly Kind[] = ['offer', 'news']): void {
  occupations.set(isBusy, from);
  scope.own(() => void occupations.delete(isBusy));
}

/** Where keys go: a text, or a web page or game with a frame of its own. */
const written = 'textarea, input:not([type=checkbox], [type=radio]), [contenteditable], iframe';
const isWriting = () => globalThis.document?.activeElement?.matches(written) ?? false;

function mayCome(kind: Kind): boolean {
  const now = Date.now();
  const isResting = now > lastTouched + REST_MS;
  if (kind === 'request') return isResting || !isWriting();
  if (isCovered.peek() || isWriting() || [...occupations].some(([isBusy, from]) => from.includes(kind) && isBusy())) return false;
  return kind === 'news' || (isResting && now > lastCovered + CALM_MS && now > lastOffered + pause);
}

interface Waiting {
  show: () => unknown;
  turn: Turn;
  person: bigint;
  settle: (shown: Promise<void>) => void;
}
const waiting: Record<Kind, Waiting[]> = { offer: [], news: [], request: [] };
let showing: Waiting | undefined;

async function showOne(one: Waiting): Promise<void> {
  const { show, turn, person } = one;
  const { kind = 'offer', when, key, ...often } = turn;
  if (person !== currentUserId.peek()) return; // it was meant for who has signed out
  const rule = key && { key, ...often };
  if ((when && !when()) || (rule && !isDue(rule)) || (kind === 'offer' && offeredOnVisit >= MOST_A_VISIT)) return;
  if (rule) noteShown(rule);
  showing = one;
  const before = lastCovered;
  const began = Date.now();
  try {
    await show();
  } finally {
    const wasOpen = lastCovered !== before;
    const wasHint = kind === 'offer' && !wasOpen && Date.now() > began + HINT_MS;
    if (kind !== 'request' && wasOpen) lastOffered = lastCovered;
    else if (wasHint) lastOffered = Date.now();
    if (kind === 'offer' && (wasOpen || wasHint)) {
      pause = Math.min(pause * 2, LONGEST_PAUSE_MS);
      offeredOnVisit++;
    }
  }
}

/** Who has followed an offer to another page may hear of other things there: they may stay for long. */
const leaving = (page: typeof topPage.value, shown: Promise<unknown>) =>
  new Promise<void>((resolve) => {
    const stop = topPage.subscribe((top) => {
      if (top === page) return;
      lastOffered = Date.now();
      resolve();
    });
    void shown.then(stop);
  });

/** Takes those of one kind, one after the other, until none is left. */
async function showAll(kind: Kind): Promise<void> {
  const all = waiting[kind];
  while (all.length) {
    while (showing || !mayCome(kind)) await new Promise((resolve) => setTimeout(resolve, LOOK_AGAIN_MS));
    const next = all[0]!;
    const page = topPage.peek();
    const shown = showOne(next);
    next.settle(shown);
    const over = shown.catch(() => {});
    await Promise.race([over, leaving(page, over)]);
    all.splice(all.indexOf(next), 1);
    if (showing === next) showing = undefined;
  }
}

/**
 * Shows what nobody asked for: one after the other, never over something that the person is doing, and only as often as
 * is said.
 *
 *     void showInTurn(() => showGreeting(people), { key: 'greeting_shown', nights: 1, when: isHome });
 */
export function showInTurn(show: () => unknown, turn: Turn = {}): Promise<void> {
  const { kind = 'offer' } = turn;
  if (kind === 'offer' && areOffersOff()) return Promise.resolve();
  return new Promise((settle) => {
    const all = waiting[kind];
    const isFirst = !all.length;
    all.push({ show, turn, person: currentUserId.peek(), settle });
    all.sort((one, other) => placeOf(one.turn.as) - placeOf(other.turn.as));
    if (isFirst) queueMicrotask(() => void showAll(kind));
  });
}
