import { batch, computed, signal } from '@preact/signals';
import { defineEvent } from './events';
import { createScope, type Scope } from './scope';

/** Lives as long as the app. */
export const appScope = createScope('app');

/** The signed-in user; 0n when nobody is signed in. */
export const currentUserId = signal(0n);

/** Goes with every call; empty until the server has given one. Never stored. */
export const accessToken = signal('');

/** Somebody is signed in, but the server has not renewed the access token yet. */
export const isRestoringSession = computed(() => currentUserId.value !== 0n && accessToken.value === '');

/** The server refused the access token. Whoever keeps the refresh token answers with a new one. */
export const sessionRefused = defineEvent('UnauthorizedEvent');

/** Somebody signs out. While the service still knows them, it can be told; hand over what has to be waited for. */
export const signingOut = defineEvent<(work: Promise<unknown>) => void>('LogoutEvent');

let session: Scope | undefined;

/** Ends when the user signs out. */
export function sessionScope(): Scope {
  if (!session) throw new Error('nobody is signed in');
  return session;
}

export function startSession(uid: bigint, token = ''): void {
  if (currentUserId.value !== uid) {
    endSession();
    session = appScope.child(`session ${uid}`);
  }
  batch(() => {
    accessToken.value = token;
    currentUserId.value = uid;
  });
}

export function endSession(): void {
  session?.end();
  session = undefined;
  batch(() => {
    accessToken.value = '';
    currentUserId.value = 0n;
  });
}
