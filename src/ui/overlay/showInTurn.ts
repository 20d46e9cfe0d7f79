import { topPage } from '#core/pages/stack';
import { currentUserId } from '#core/session';
import { areOffersOff, type HowOften, isDue, noteShown } from '#core/store/howOften';
import { isFreeFor, type Kind, kinds } from './occupied';
import { type OfferName, placeOf } from './offerOrder';
import { hadEnough, isInPace, noteComing, noteGone } from './pace';

export interface Turn extends Partial<HowOften> {
  /** What it is; an `offer`, unless told otherwise. */
  kind?: Kind | undefined;
  /** Its place among the offers that wait */
  as?: OfferName;
  /** Looks, when the turn has come, whether it is still welcome. */
  when?: (() => boolean) | undefined;
  /** What hasn't come within so many ms has lost its reason. */
  patience?: number | undefined;
}

const LOOK_AGAIN_MS = 500;
/** A notice that comes later would tell of what is over. */
const NOTICE_MS = 10_000;

interface Waiting {
  show: () => unknown;
  turn: Turn;
  kind: Kind;
  person: bigint;
  latest: number;
  settle: (shown?: Promise<void>) => void;
}
let waiting: readonly Waiting[] = [];
let showing: { kind: Kind; over: Promise<void> } | undefined;
let isLooking = false;

const isMoreUrgent = (kind: Kind) => !showing || kinds.indexOf(kind) < kinds.indexOf(showing.kind);

/** Whether something of this kind could come at once. */
export const mayComeNow = (kind: Kind): boolean => isMoreUrgent(kind) && isFreeFor(kind) && isInPace(kind);

async function showOne({ show, turn, kind, person }: Waiting): Promise<void> {
  const { when, key, ...often } = turn;
  if (person !== currentUserId.peek()) return; // it was meant for who has signed out
  const rule = key && { key, ...often };
  if ((when && !when()) || (rule && !isDue(rule)) || hadEnough(kind)) return;
  if (rule) noteShown(rule);
  const noteEnd = noteComing(kind);
  try {
    await show();
  } finally {
    noteEnd();
  }
}

/** Who has followed an offer to another page may hear of other things there: they may stay for long. */
const leaving = (page: typeof topPage.value, shown: Promise<unknown>) =>
  new Promise<void>((resolve) => {
    const stop = topPage.subscribe((top) => {
      if (top === page) return;
      noteGone();
      resolve();
    });
    void shown.then(stop);
  });

function dropLate(): void {
  const late = waiting.filter(({ latest }) => Date.now() > latest);
  if (!late.length) return;
  waiting = waiting.filter((one) => !late.includes(one));
  for (const one of late) one.settle();
}

/** Takes what waits, one after the other, until nothing is left. */
async function showAll(): Promise<void> {
  for (dropLate(); waiting.length; dropLate()) {
    const next = waiting.find(({ kind }) => mayComeNow(kind));
    if (!next) {
      const later = new Promise<void>((resolve) => setTimeout(resolve, LOOK_AGAIN_MS));
      await (showing ? Promise.race([later, showing.over]) : later);
      continue;
    }
    waiting = waiting.filter((one) => one !== next);
    const page = topPage.peek();
    const shown = showOne(next);
    next.settle(shown);
    const ended = shown.catch(() => {});
    const over = Promise.race([ended, leaving(page, ended)]).then(() => {
      if (showing?.over === over) showing = undefined;
    });
    showing = { kind: next.kind, over };
  }
  isLooking = false;
}

const placeIn = ({ kind, turn }: Waiting) => kinds.indexOf(kind) * 100 + placeOf(turn.as);

/**
 * The one gate for what nobody asked for: it comes one after the other, never over something that the person is doing, and
 * only as often as is said. What it is decides whether it comes now, later or never.
 *
 *     void showInTurn(() => showGreeting(people), { key: 'greeting_shown', nights: 1, when: isHome });
 */
export function showInTurn(show: () => unknown, turn: Turn = {}): Promise<void> {
  const { kind = 'offer', patience = kind === 'notice' ? NOTICE_MS : Number.POSITIVE_INFINITY } = turn;
  if (kind === 'offer' && areOffersOff()) return Promise.resolve();
  return new Promise((settle) => {
    const one: Waiting = { show, turn, kind, person: currentUserId.peek(), latest: Date.now() + patience, settle };
    waiting = [...waiting, one].sort((first, second) => placeIn(first) - placeIn(second));
    if (!isLooking) queueMicrotask(() => void showAll());
    isLooking = true;
  });
}
