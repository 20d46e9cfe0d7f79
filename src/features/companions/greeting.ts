/*
 * Asks the service for a companion's automatic reply after five seconds in the scope, unless the
 * companion is the user or the rule for this companion isn't due.
 */
import { logWarn } from '#core/log';
import { unaryCall } from '#core/rpc';
import { type Scope, setScopedTimeout } from '#core/scope';
import { currentUserId } from '#core/session';
import { isDue, noteShown } from '#core/store/howOften';
import { GameAccompany } from '#proto/game_accompany/game_accompany_pb';

const LOOKS_MS = 5000;

/** A companion greets who stays with them for a moment, once a day. */
export function awaitGreeting(companionId: bigint, scope: Scope): void {
  const rule = { key: `companion_greeting_${companionId}`, nights: 1 };
  if (!companionId || companionId === currentUserId.peek() || !isDue(rule)) return;
  setScopedTimeout(
    scope,
    () => {
      // Noted before the request and not after its answer, so a failed call counts as shown too.
      noteShown(rule);
      unaryCall(GameAccompany.method.accompanyAutoReply, { companionId }, { silent: true }).catch((error) =>
        logWarn('companions', 'no greeting', error),
      );
    },
    LOOKS_MS,
  );
}
