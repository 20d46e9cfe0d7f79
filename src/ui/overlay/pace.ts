import { type Kind, onTouch, uncoveredAt } from './occupied';

/** How long a person is left alone after whatever came by itself; doubles with each offer, so that an evening with many reasons for one stays quiet. */
const FIRST_PAUSE_MS = 30_000;
const LONGEST_PAUSE_MS = 480_000;
/** Whoever was offered so much on one visit is left alone until the next, which begins when they have been away for a while. */
const MOST_A_VISIT = 5;
const AWAY_MS = 1_800_000;
/** Who was shown nothing in the end was asked nothing for so long; a hint beside a button stays longer. */
const HINT_MS = 3000;

/** On somebody's first evening, so much may come within ten minutes; and one thing that has to be closed. */
const FIRST_EVENING = { withinMs: 600_000, most: 3 };

let pause = FIRST_PAUSE_MS;
let offeredOnVisit = 0;
let lastCame = 0;
/** When anything at all that nobody had asked for was last seen, such as a friend's invitation */
let lastSeen = 0;
let gentleUntil = 0;
/** What has come on the first evening */
let came: readonly { at: number; kind: Kind }[] = [];

onTouch((awayMs) => {
  if (awayMs > AWAY_MS) [pause, offeredOnVisit] = [FIRST_PAUSE_MS, 0];
});

/** Until then somebody gets to know the app, and little may come by itself. */
export function beGentleUntil(moment: number): void {
  gentleUntil = moment;
}

export const isFirstEvening = (): boolean => Date.now() < gentleUntil;

const isInvitation = (kind: Kind) => kind === 'celebration' || kind === 'offer';

function isGentle(kind: Kind): boolean {
  const recent = came.filter(({ at }) => at > Date.now() - FIRST_EVENING.withinMs);
  return recent.length < FIRST_EVENING.most && !(isInvitation(kind) && recent.some((one) => isInvitation(one.kind)));
}

/** Whether something of this kind may come already, after all that has come before. */
export function isInPace(kind: Kind): boolean {
  if (kind === 'setback' || kind === 'request' || kind === 'news') return true;
  if (isFirstEvening() && !isGentle(kind)) return false;
  return kind !== 'offer' || Date.now() > Math.max(lastCame + pause, lastSeen + FIRST_PAUSE_MS);
}

export const hadEnough = (kind: Kind): boolean => kind === 'offer' && offeredOnVisit >= MOST_A_VISIT;

/** To be called as something comes; what it returns, when it has gone. */
export function noteComing(kind: Kind): () => void {
  const uncoveredBefore = uncoveredAt();
  const began = Date.now();
  return () => {
    const wasOpen = uncoveredAt() !== uncoveredBefore;
    const wasSeen = wasOpen || Date.now() > began + HINT_MS;
    if (!wasSeen) return;
    lastSeen = Date.now();
    came = [...came, { at: began, kind }].slice(-FIRST_EVENING.most);
    if (kind === 'offer') {
      pause = Math.min(pause * 2, LONGEST_PAUSE_MS);
      offeredOnVisit++;
    }
    if (kind !== 'request' && (wasOpen || kind === 'offer')) noteGone();
  };
}

/** The person has closed what came, or followed it to another page. */
export function noteGone(): void {
  lastCame = Date.now();
}
