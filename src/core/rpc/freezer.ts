import { logInfo } from '#core/log';
import { accessToken, currentUserId, isRestoringSession } from '#core/session';
import { forgetCounts, isBurst } from './burst';
import { ServiceError, StatusCode } from './serviceError';

export interface HeldCall {
  path: string;
  release(): void;
  refuse(error: ServiceError): void;
}

const awaitingToken = new Set<HeldCall>();
const bursting = new Set<HeldCall>();
const neededForSignIn = /^\/Orvath\.api\.(auth\.Auth|network\.Network)\//;
let releaseTimer: ReturnType<typeof setInterval> | undefined;

/**
 * Holds a call that would come too early, and says until when: a known user's access token may never come, but those of a
 * burst all have their turn. Gives nothing when the call can go at once.
 */
export function holdCall(call: HeldCall): 'token' | 'turn' | undefined {
  if (isRestoringSession.peek() && !neededForSignIn.test(call.path)) {
    logInfo('login_freezer', `will freeze ${call.path}`);
    awaitingToken.add(call);
    return 'token';
  }
  if (!isBurst(call.path, Date.now())) return undefined;
  logInfo('threshold_freezer', `will freeze ${call.path}`);
  bursting.add(call);
  releaseTimer ??= setInterval(releaseNext, 1500);
  return 'turn';
}

/** For a call that ended while it was held. */
export function dropHeldCall(call: HeldCall): void {
  awaitingToken.delete(call);
  bursting.delete(call);
}

/** What people do goes before what only asks, most of which the app asks by itself. */
const isQuestion = ({ path }: HeldCall) => /\/(BatchGet|Check|Get|Is|List|Pull|QuickCheck|Sync)\w*$/.test(path);

function releaseNext() {
  const next = [...bursting].find((call) => !isQuestion(call)) ?? [...bursting][0];
  if (next) {
    bursting.delete(next);
    next.release();
  }
  if (bursting.size) return;
  clearInterval(releaseTimer);
  releaseTimer = undefined;
}

accessToken.subscribe((token) => {
  if (!token) return;
  const released = [...awaitingToken];
  awaitingToken.clear();
  for (const call of released) call.release();
});

currentUserId.subscribe((uid) => {
  if (uid) return;
  const left = [...awaitingToken, ...bursting];
  awaitingToken.clear();
  bursting.clear();
  forgetCounts();
  for (const call of left) call.refuse(new ServiceError(StatusCode.cancelled, 'signed out'));
});
