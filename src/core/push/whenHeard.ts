import { logWarn } from '#core/log';
import { isAnswerLost, ServiceError } from '#core/rpc';
import { type Scope, setScopedTimeout } from '#core/scope';
import { isPushConnected } from './pushStream';

const AGAIN_MS = 3000;

/** Brings something up to date. Where no answer comes, again after a while: else what a slow network has lost would stay missing. */
export async function catchUp(refresh: () => unknown, scope: Scope, pause = AGAIN_MS): Promise<void> {
  try {
    await refresh();
  } catch (error) {
    if (scope.ended) return;
    logWarn('push', `something of ${scope.name} may be out of date`, error);
    const isLost = error instanceof ServiceError && isAnswerLost(error);
    if (isLost) setScopedTimeout(scope, () => void catchUp(refresh, scope, pause * 2), pause);
  }
}

/**
 * Runs each time the person's own pushes begin to arrive, for the first time or after a lost connection, and at once when they
 * do already: nobody tells again what was told meanwhile. Gives the same for when a push only says that something is new.
 */
export function whenHeard(refresh: () => unknown, scope: Scope): () => void {
  const run = () => void catchUp(refresh, scope);
  scope.own(isPushConnected.subscribe((isHeard) => void (isHeard && run())));
  return run;
}

/** The same for what has just been asked for, as by a page that opens: runs from the next time on. */
export function whenHeardAgain(refresh: () => unknown, scope: Scope): void {
  let isFirst = true;
  whenHeard(() => isFirst || refresh(), scope);
  isFirst = false;
}
