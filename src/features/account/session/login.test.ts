/*
 * Tests the life of a sign-in against a test service: renewal, a change of person during it,
 * refusal and sign-out. Each test starts with a fresh person signed in by refresh token, since
 * several tests end signed out. Some spoil the access token or put an interceptor in front of the
 * calls to force the case they need.
 */
import { beforeAll, beforeEach, expect, test } from 'vitest';
import { database, insertRow, openUserDatabase } from '#core/database/database';
import { openPages } from '#core/pages';
import { setPageDefinitions } from '#core/pages/navigation';
import { ServiceError, StatusCode, unaryCall } from '#core/rpc';
import { interceptors } from '#core/rpc/interceptors';
import { accessToken, currentUserId, startSession } from '#core/session';
import { setLanguage } from '#l10n';
import { Auth } from '#proto/auth/auth_pb';
import { Profile } from '#proto/profile/profile_pb';
import { openSession } from '#server/account/sessions';
import { signedInPerson } from '#server/testing';
import { connectToService } from '#testing';
import { keepLogin, logout, refreshLogin, signedInUser } from './login';
import { readLoginRecord } from './loginRecord';
import { readRefreshToken, writeRefreshToken } from './refreshToken';

const service = await connectToService();
beforeAll(async () => {
  await setLanguage('en');
  setPageDefinitions(() => ({ look: () => ({ kind: 'page', draw: () => null }) }));
});

beforeEach(async () => {
  const { uid } = signedInPerson(service);
  const credential = { case: 'refreshToken', value: openSession(service, uid, '').refreshToken } as const;
  keepLogin(await unaryCall(Auth.method.signInWithRefreshToken, { credential }), false);
});

const askMyself = () => unaryCall(Profile.method.getProfile, { user: { case: 'uid', value: currentUserId.value } });

test('an access token that the service no longer takes is renewed', async () => {
  accessToken.value = 'too old';
  // Code 16 means unauthenticated. The refusal empties the access token and starts refreshLogin,
  // so this call still fails while the next one waits for the new token.
  await expect(askMyself()).rejects.toMatchObject({ code: 16, muted: true });
  expect((await askMyself()).userInfo?.uid).toBe(signedInUser.value?.uid);
});

test('who signs in while the sign-in of somebody else is still being renewed gets a token of their own', async () => {
  const other = signedInPerson(service).uid;
  let answered = () => {};
  const isBack = new Promise<void>((resolve) => {
    answered = resolve;
  });
  // The service answers the renewal, but its answer is held back until answered() is called, by
  // which time somebody else has signed in.
  interceptors.unshift(async (_call, next) => {
    const answer = await next();
    await isBack;
    return answer;
  });
  // refreshLogin runs without a pause as far as its request, so the interceptor can go right after
  // and holds up this renewal only.
  const renewal = refreshLogin();
  interceptors.shift();
  // In another tab: this one only hears of it.
  writeRefreshToken(openSession(service, other, '').refreshToken);
  // No access token is given, so askMyself depends on the renewal already running. Its late answer
  // is dropped because the stored refresh token has changed, and the loop then asks again with the
  // new one.
  startSession(other);
  answered();
  expect((await askMyself()).userInfo?.uid).toBe(other);
  await renewal;
});

test('whoever was signed out by the service is told so', async () => {
  // Without a session the refresh token is refused too, so the renewal ends in logout instead of
  // another attempt.
  service.database.run('DELETE FROM session WHERE uid = ?', [currentUserId.value]);
  await expect(askMyself()).rejects.toMatchObject({ code: 16 });
  await expect
    .poll(() => openPages.value.at(-1))
    .toMatchObject({
      name: 'login',
      parameters: { expiredReason: 'Your sign-in has expired, please sign in again' },
    });
  expect(currentUserId.value).toBe(0n);
});

test('who is let in no more, as where they are now, reads why', async () => {
  interceptors.unshift(async (call, next) => {
    // Only the renewal is refused this way; other calls go through to the service.
    if (call.path.endsWith('/SignInWithRefreshToken'))
      throw new ServiceError(StatusCode.permissionDenied, 'Service is not available in your area');
    return next();
  });
  accessToken.value = 'too old';
  await expect(askMyself()).rejects.toMatchObject({ code: 16 });
  // refusalText recognises the service's message and puts the app's own text in its place, so this
  // depends on the language set to English above.
  const expiredReason = "This service isn't available in your area.";
  await expect.poll(() => openPages.value.at(-1)).toMatchObject({ name: 'login', parameters: { expiredReason } });
  interceptors.shift();
});

test('a sign-out leaves nothing that could lead back into the account, and nothing to read', async () => {
  const uid = currentUserId.value;
  const sessions = () => service.database.all('SELECT device_id FROM session WHERE uid = ?', [uid]).length;
  const before = sessions();
  await openUserDatabase(uid);
  // A stored contact gives the sign-out something to erase.
  await database.transaction([insertRow('my_contacts', { uid: 5n, nickname: 'Mia', age: 20 })]);
  await logout();
  // Just the session of this sign-in ends; others of the same person stay.
  expect(sessions()).toBe(before - 1);
  // The first check shows that the database is closed after the sign-out. Opening it again for the
  // same person then shows that the row is really gone, not merely out of reach.
  await expect(database.all('SELECT * FROM my_contacts')).rejects.toThrow('signed out');
  await openUserDatabase(uid);
  expect(await database.all('SELECT * FROM my_contacts')).toEqual([]);
  expect([currentUserId.value, accessToken.value, readRefreshToken()]).toEqual([0n, '', '']);
  // The record drops the user but keeps logined, so it still tells that somebody was signed in
  // here before.
  expect(readLoginRecord()).toEqual({ user: undefined, isNew: false, logined: true });
});
