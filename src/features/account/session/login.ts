import { batch, computed, signal } from '@preact/signals';
import { postEvent, subscribeEvent } from '#core/events';
import { logError, logInfo } from '#core/log';
import { openPage } from '#core/pages';
import { selectHomeTab } from '#core/pages/home';
import { errorCodeText, ServiceError, StatusCode, unaryCall } from '#core/rpc';
import { setScopedTimeout } from '#core/scope';
import {
  accessToken,
  appScope,
  currentUserId,
  endSession,
  isRestoringSession,
  sessionRefused,
  sessionScope,
  signingOut,
  startSession,
} from '#core/session';
import { forgetPerson } from '#core/store/forgetPerson';
import { lookupMessage, requestErrorText } from '#l10n';
import { reconnectBackoff } from '#platform/connection/network';
import { isForeground } from '#platform/foreground';
import { Auth, type OAuthInfo, type SignInResponse } from '#proto/auth/auth_pb';
import { RunMode } from '#proto/core/enums_pb';
import { runWithLoading } from '#ui/overlay/loading';
import { listenToLogin, readLoginRecord, writeLoginRecord } from './loginRecord';
import { readRefreshToken, writeRefreshToken } from './refreshToken';
import { setUserRegion } from './region';

const record = signal(readLoginRecord());

/** The signed-in user as the last sign-in told. */
export const signedInUser = computed(() => record.value.user);
export const isNewUser = computed(() => record.value.isNew);

/** Other tabs of the app sign in and out with this one. */
listenToLogin(() => {
  const before = currentUserId.peek();
  record.value = readLoginRecord();
  restoreLogin();
  if (!currentUserId.peek() || currentUserId.peek() === before) return;
  // What is open here is the welcome page, or belongs to who was here before.
  selectHomeTab('');
  void openPage('main', {}, { clearStack: true });
});

/** Whoever was signed in still is. Calls wait until the server has given a new access token. */
export function restoreLogin(): void {
  const uid = readRefreshToken() ? (record.value.user?.uid ?? 0n) : 0n;
  if (uid === currentUserId.value) return;
  if (!uid) {
    endSession();
    return;
  }
  startSession(uid);
  void refreshLogin();
}

/** The service's answer to signing in or up */
type Accepted = Pick<SignInResponse, 'userInfo' | 'oauthInfo' | 'geo'>;

/** Keeps the sign-in that the server has just accepted. */
export function keepLogin({ userInfo: user, oauthInfo: tokens, geo }: Accepted, isNew: boolean): void {
  if (!user || !tokens) throw new ServiceError(StatusCode.dataLoss, 'nobody was signed in');
  if (geo) setUserRegion(geo);
  writeRefreshToken(tokens.refreshToken);
  batch(() => {
    record.value = { user, isNew, logined: true };
    startSession(user.uid, tokens.accessToken);
  });
  writeLoginRecord(record.value);
  renewInTime(tokens);
}

let stopRenewal = () => {};

/** The access token is renewed before it gets too old, so that no call meets an old one. */
function renewInTime({ accessTokenExpiresIn }: OAuthInfo) {
  const seconds = Math.max(accessTokenExpiresIn * 0.8, 30);
  stopRenewal();
  stopRenewal = setScopedTimeout(sessionScope(), () => void refreshLogin(), seconds * 1000);
}

let refreshing = false;

/** Trades the refresh token for a new access token, as often as it takes. All calls wait for it. */
export async function refreshLogin(): Promise<void> {
  if (refreshing) return;
  refreshing = true;
  try {
    let wait: number | undefined;
    while (currentUserId.value && !(await tryRefresh())) {
      wait = reconnectBackoff(wait);
      await new Promise((resolve) => setTimeout(resolve, wait));
    }
  } finally {
    refreshing = false;
  }
}

/** Why the service lets somebody in no more */
export const refusalText = (error: ServiceError): string =>
  /Service is not available in your area|您所在的地區無法提供服務/.test(error.message)
    ? lookupMessage('am_fix_translation_170')
    : requestErrorText(error);

/** Every sign-in tells whether somebody looks at the app. */
export const runMode = (): RunMode => (isForeground.peek() ? RunMode.RUN_FOREGROUND : RunMode.RUN_BACKGROUND);

/** True when it is settled: there is a new token, or the person has to sign in again. */
async function tryRefresh(): Promise<boolean> {
  const uid = currentUserId.value;
  const refreshToken = readRefreshToken();
  /** Meanwhile somebody has signed out or in, perhaps in another tab: the answer is not for them. */
  const isOutdated = () => readRefreshToken() !== refreshToken;
  try {
    const credential = { case: 'refreshToken', value: refreshToken } as const;
    const accepted = await unaryCall(Auth.method.signInWithRefreshToken, { credential, runMode: runMode() }, { silent: true });
    if (isOutdated()) return false;
    keepLogin(accepted, record.value.isNew && accepted.isNew);
    return true;
  } catch (error) {
    logError('loginByRefresh', 'refresh login:exception', error);
    if (isOutdated() || !(error instanceof ServiceError)) return false;
    const isBanned = errorCodeText(error) === 'BAN_ACCOUNT';
    const isRefused = error.code === StatusCode.permissionDenied;
    if (error.code !== StatusCode.unauthenticated && !isBanned && !isRefused) return false;
    // A ban is told in a dialog of its own.
    const reason = isRefused ? refusalText(error) : lookupMessage('login_expired_alert_title');
    await logout({ expired: true, expiredReason: isBanned ? undefined : reason });
    if (isBanned) void import('../signIn/accountBanned').then(({ showAccountBannedDialog }) => showAccountBannedDialog(error.message, uid));
    return true;
  }
}

subscribeEvent(
  sessionRefused,
  () => {
    if (!currentUserId.value || isRestoringSession.value) return;
    accessToken.value = '';
    void refreshLogin();
  },
  appScope,
);

const longestGoodbye = 3000;

/** Ends the sign-in at the service, after all that needs it, such as leaving the person's room. */
async function sayGoodbye() {
  const work: Promise<unknown>[] = [];
  postEvent(signingOut, (promise) => work.push(promise));
  const pause = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));
  await Promise.race([Promise.allSettled(work), pause(longestGoodbye)]);
  // It takes the access token along. Without a network it waits, as long as the app is open.
  const ended = unaryCall(Auth.method.signOut, {}, { silent: true, timeoutMs: 3_600_000 });
  await Promise.race([ended, pause(1000)]).catch(() => {});
}

interface LogoutOptions {
  /** The service has ended the sign-in already. */
  expired?: boolean;
  /** What the welcome page tells somebody who did not ask to leave */
  expiredReason?: string;
  /** The account was deleted. */
  cancellation?: boolean;
}

/** Ends the sign-in and all that lives in it, and leads to the welcome page. */
export async function logout({ expired, expiredReason, cancellation }: LogoutOptions = {}): Promise<void> {
  const uid = currentUserId.peek();
  logInfo('login', 'logout');
  if (!expired && !cancellation) await runWithLoading(sayGoodbye);
  writeRefreshToken('');
  record.value = { isNew: record.value.isNew, logined: true };
  writeLoginRecord(record.value);
  const reason = { ...(expiredReason && { expiredReason }), ...(cancellation && { cancellation: 'true' }) };
  void openPage('login', reason, { clearStack: true });
  endSession();
  selectHomeTab(''); // who comes next begins at the beginning
  if (uid && !expired) await forgetPerson(uid);
}
