import { isRestoringSession } from '#core/session';
import { isOnline } from '#platform/connection/network';

/** How long a call may take, in milliseconds. Without a network and before the sign-in is renewed it waits for both. */
export function defaultTimeout(): number | undefined {
  if (isOnline.peek()) return 15_000;
  return isRestoringSession.peek() ? undefined : 7_000;
}
