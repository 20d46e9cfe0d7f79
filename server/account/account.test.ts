/*
 * Calls the account, security and pay services as a client would, and checks who gets in, with
 * what proof, and when they are refused. Most journeys begin with a code, which is read from the
 * service's log, and turn it into a validated token that signing up or resetting a password then
 * takes. All tests share one running service and its database, so a fresh phone number before each
 * test keeps them apart. Where a test needs a call that only works with a valid session, it uses
 * `cancelAccount`.
 */
import { Code } from '@connectrpc/connect';
import { beforeEach, expect, test } from 'vitest';
import { Auth, KickOutReason } from '#proto/auth/auth_pb';
import { ErrorInfoSchema } from '#proto/core/error_pb';
import { UserInfoSchema } from '#proto/core/user_pb';
import { Pay } from '#proto/pay/pay_pb';
import { Scope, Security } from '#proto/security/security_pb';
import { follows } from '#server/contacts/follows';
import { userInfoOf } from '#server/profile/people';
import { callAs, signedInPerson, useService } from '#server/testing';
import { openSession } from './sessions';

/**
 * Collects what the service logs, verification codes among it: there is no other way here to learn
 * a code.
 */
const log: string[] = [];
const service = await useService({ log: (line) => log.push(line) });
let phone = 628_100_000;
// Raised before each test, as accounts of earlier tests stay in the database. Within a test the
// number stays the same unless the test raises it.
beforeEach(() => {
  phone++;
});

const auth = () => callAs(service, Auth);
const security = () => callAs(service, Security);
/**
 * The default is worked out at each call, so it follows `phone` as it is at that moment.
 */
const receiver = (number = `+${phone}`) => ({ receiver: { case: 'mobile' as const, value: number } });
const bothWays = [Scope.SIGN_IN, Scope.SIGN_UP];
/**
 * Looks only at the newest line, which must end in a colon, a space and six digits. It has to be
 * called after the request and before anything else is logged, or it throws.
 */
const lastCode = () => /: (\d{6})$/.exec(log.at(-1)!)![1]!;

/**
 * Goes the whole way from request to token. The same scopes are given both times, since a code is
 * refused for another purpose.
 */
async function provenPhone(scopes: Scope[], number?: string) {
  await security().requestVerificationCode({ scopes, receiver: receiver(number) });
  return (await security().verifyVerificationCode({ scopes, receiver: receiver(number), code: lastCode() })).token!;
}

/**
 * Signs up whoever holds the current number. A second call in the same test only works if the
 * number has become free, as the check for 0 below demands.
 */
async function signUp(device = 'test') {
  const { rawToken, bindedUid } = await provenPhone(bothWays);
  // 0 says that no account has this number yet.
  expect(bindedUid).toBe(0n);
  return callAs(service, Auth, '', device).signUp({ validatedToken: rawToken, nickname: 'Ana', password: 'secret1', country: 'BR' });
}

/**
 * Signs in with the current number, so a test that raises `phone` afterwards speaks of somebody
 * else.
 */
const byPassword = (password: string, device = 'test') =>
  callAs(service, Auth, '', device).signIn({ credential: { case: 'passwordCredential', value: { identifier: `+${phone}`, password } } });

test('a new person signs up with a code and comes back with the password', async () => {
  const { userInfo } = await signUp();
  expect(userInfo).toMatchObject({ nickname: 'Ana', country: 'BR', phone: `${phone}` });
  expect((await auth().checkPhone({ phone: `+${phone}` })).signedUp).toBe(true);

  const back = await byPassword('secret1');
  expect(back.userInfo?.uid).toBe(userInfo?.uid);
  // A wrong password counts as a wrong argument, not as a missing session.
  await expect(byPassword('secret2')).rejects.toMatchObject({ code: Code.InvalidArgument });
});

test('who signs up is offered their country first, also where the browser names only their language', async () => {
  const countryOf = async (language: string) =>
    (await auth().getSupportCountries({}, { headers: { 'system-language': language } })).ipCountryCode;
  // With a region the region decides, so `tr-DE` gives DE; `tr` alone has to be led from the
  // language to TR.
  expect([await countryOf('tr'), await countryOf('tr-DE')]).toEqual(['TR', 'DE']);
});

test('whoever signs in again is told things in the language of the app that they now hold', async () => {
  const { userInfo } = await signUp();
  const credential = { case: 'passwordCredential' as const, value: { identifier: `+${phone}`, password: 'secret1' } };
  // The language travels in a header of the sign-in itself, and is then read from the stored
  // profile.
  await auth().signIn({ credential }, { headers: { 'accept-language': 'ar' } });
  expect(userInfoOf(service, userInfo!.uid).language).toBe('ar');
});

test('a code works once, for its own purpose, and not for whoever guesses', async () => {
  await security().requestVerificationCode({ scopes: [Scope.SIGN_IN], receiver: receiver() });
  const code = lastCode();
  const verify = (scope: Scope, text: string) => security().verifyVerificationCode({ scopes: [scope], receiver: receiver(), code: text });
  // Refused for its purpose, yet the code isn't used up: the next line still succeeds with it.
  // Only that success makes the third attempt fail.
  await expect(verify(Scope.RESET_PASSWORD, code)).rejects.toThrow();
  await verify(Scope.SIGN_IN, code);
  await expect(verify(Scope.SIGN_IN, code)).rejects.toThrow();

  await security().requestVerificationCode({ scopes: [Scope.SIGN_IN], receiver: receiver() });
  // Five wrong guesses spend the code. The sixth attempt brings the right one and is refused all
  // the same.
  for (let i = 0; i < 5; i++) await expect(verify(Scope.SIGN_IN, '0')).rejects.toThrow();
  const refused = await verify(Scope.SIGN_IN, lastCode()).catch((error) => error);
  expect(refused.findDetails(ErrorInfoSchema)[0].reason).toBe('INVALID_VERIFICATION_CODE');
});

test('the refresh token gives new access until the session ends, and is not stored', async () => {
  const { refreshToken, accessToken } = (await signUp()).oauthInfo!;
  const renew = () => auth().signInWithRefreshToken({ credential: { case: 'refreshToken', value: refreshToken } });
  // Renewing gives back the same refresh token, so a client can go on using the one it has.
  expect((await renew()).oauthInfo?.refreshToken).toBe(refreshToken);
  // Looks through all sessions, also those of other tests, and writes each stored value as the
  // token is written. A match would mean that the token itself lies in the database.
  const kept = service.database.all<{ refresh_hash: Uint8Array }>('SELECT refresh_hash FROM session');
  expect(kept.some(({ refresh_hash }) => Buffer.from(refresh_hash).toString('base64url') === refreshToken)).toBe(false);

  // This time the call succeeds and ends the session: after it neither token opens anything.
  await callAs(service, Auth, accessToken).cancelAccount({});
  await expect(renew()).rejects.toMatchObject({ code: Code.Unauthenticated });
  await expect(callAs(service, Auth, accessToken).cancelAccount({})).rejects.toMatchObject({ code: Code.Unauthenticated });
});

test('signing in on a second device ends the first', async () => {
  const first = (await signUp('first')).oauthInfo!;
  // `told` gathers the third argument of each push, which is the event. The copied service differs
  // only in that function, so the sign-ins still work on the same database.
  const told: unknown[] = [];
  const listening = { ...service, pushToUser: (...push: unknown[]) => void told.push(push[2]) };
  const signIn = (device: string) =>
    callAs(listening, Auth, '', device).signIn({
      credential: { case: 'passwordCredential', value: { identifier: `${phone}`, password: 'secret1' } },
    });
  // The same device again: nobody is told to leave.
  await signIn('first');
  expect(told).toEqual([]);
  await signIn('second');
  expect(told).toEqual([{ event: { case: 'kickOut', value: { reason: KickOutReason.SIGNIN_ELSEWHERE } } }]);
  // Being told isn't all: the first device's access token has stopped working too.
  await expect(callAs(service, Auth, first.accessToken).cancelAccount({})).rejects.toMatchObject({ code: Code.Unauthenticated });
});

test('a banned person is told so, and no longer let in', async () => {
  const { userInfo, oauthInfo } = await signUp();
  // Set directly in the database, with the person still signed in, so that the next line shows the
  // open session losing its access as well.
  service.database.run("UPDATE account SET ban_reason = 'Insults in rooms' WHERE uid = ?", [userInfo?.uid]);
  await expect(callAs(service, Auth, oauthInfo!.accessToken).cancelAccount({})).rejects.toMatchObject({ code: Code.Unauthenticated });
  // The refusal is kept as a value, since three parts of it are checked: the reason in words, the
  // reason as a code, and whom it concerns.
  const refused = await byPassword('secret1').catch((error) => error);
  expect(refused.rawMessage).toBe('Insults in rooms');
  expect(refused.findDetails(ErrorInfoSchema)[0].reason).toBe('BAN_ACCOUNT');
  expect(refused.findDetails(UserInfoSchema)[0].uid).toBe(userInfo?.uid);
});

test('a forged or changed token is nobody', async () => {
  const [header, payload, signature] = (await signUp()).oauthInfo!.accessToken.split('.');
  // Claims another person, and an end that lies far off, so it can't be refused for being out of
  // date.
  const other = Buffer.from(JSON.stringify({ uid: '1', session: '1', scopes: [], exp: 9e12 })).toString('base64url');
  // In turn: another content under the old signature, the right content without a signature, a
  // text without parts, and three parts that mean nothing.
  for (const token of [`${header}.${other}.${signature}`, `${header}.${payload}.`, 'x', 'a.b.c']) {
    await expect(callAs(service, Auth, token).cancelAccount({})).rejects.toMatchObject({ code: Code.Unauthenticated });
  }
});

test('a forgotten password is replaced with a code, and who came in with the old one is out', async () => {
  const { accessToken } = (await signUp()).oauthInfo!;
  // The person is signed in already and proves the number a second time, now for another purpose.
  const { rawToken } = await provenPhone([Scope.RESET_PASSWORD]);
  await security().resetPassword({ validatedToken: rawToken, password: 'another1' });
  await expect(callAs(service, Auth, accessToken).cancelAccount({})).rejects.toMatchObject({ code: Code.Unauthenticated });
  await byPassword('another1');
  // The proof was used up by the first reset, so it can't set yet another password.
  await expect(security().resetPassword({ validatedToken: rawToken, password: 'stolen1' })).rejects.toThrow();
});

test('an outside account is taken only from its provider, and leads back to the same person', async () => {
  // Asks the service's own test provider. The redirect isn't followed, because the token stands in
  // its target address, after the hash.
  const signedInAs = async (name: string) => {
    const redirect = encodeURIComponent(`${service.address}/signed-in.html`);
    const answer = await fetch(`${service.address}/test-account?name=${name}&state=s&redirect_uri=${redirect}`, { redirect: 'manual' });
    return new URLSearchParams(new URL(answer.headers.get('location')!).hash.slice(1)).get('id_token')!;
  };
  const verify = async (idToken: string) =>
    (await auth().verifySocialCredentialAndSignUp({ credential: { case: 'googleSignIn', value: { idToken } } })).token!;
  const idToken = await signedInAs('Budi');
  const { rawToken, bindedUid } = await verify(idToken);
  expect(bindedUid).toBe(0n);
  const { userInfo } = await auth().signUp({ validatedToken: rawToken, nickname: 'Budi' });
  // `budi` finds the account made for `Budi`: capital letters make no difference here.
  expect((await verify(await signedInAs('budi'))).bindedUid).toBe(userInfo?.uid);

  // Leaves out the middle part, to put another content between the genuine header and signature.
  const [kind, , signature] = idToken.split('.');
  const forged = Buffer.from(JSON.stringify({ name: 'Ana', exp: 9e15 })).toString('base64url');
  await expect(verify(`${kind}.${forged}.${signature}`)).rejects.toThrow();
  // The provider sends its answer only to addresses it accepts; for any other it answers 400
  // itself.
  const elsewhere = await fetch(`${service.address}/test-account?name=Budi&state=s&redirect_uri=https://thief.example/`);
  expect(elsewhere.status).toBe(400);
});

test('an invitation makes a new account and opens no old one', async () => {
  const { userInfo: host } = await signUp();
  const check = (codeId: string, invited: string) => security().checkInvitationCode({ codeId, phone: invited });
  // Numbers like this one need an invitation, while the numbers that `phone` gives don't.
  expect(await auth().checkPhone({ phone: '+672112345' })).toMatchObject({ signedUp: false, needInvitedCode: true });
  await expect(check('0', '+672112345')).rejects.toThrow();
  // The invitation code is right this time, but the number has an account already, so no proof is
  // given that could open it.
  await expect(check(host!.username, `+${phone}`)).rejects.toThrow();
  // A code sent to the number proves who holds it, but doesn't replace the invitation: signing up
  // with this proof fails.
  const { rawToken: proof } = await provenPhone(bothWays, '+672112345');
  await expect(auth().signUp({ validatedToken: proof, nickname: 'Ice', password: 'secret1' })).rejects.toThrow();
  const { rawToken } = await check(host!.username, '+672112345');
  // Refused for signing in, yet the same token then signs up: it serves to make an account and
  // nothing else.
  await expect(auth().signIn({ credential: { case: 'validatedToken', value: rawToken } })).rejects.toThrow();
  const { oauthInfo } = await auth().signUp({ validatedToken: rawToken, nickname: 'Ice', password: 'secret1' });
  expect((await callAs(service, Pay, oauthInfo!.accessToken).getCurrency({})).coinFen).toBe(0n); // nobody has shown whose number it is
  expect(await auth().checkPhone({ phone: '+672112345' })).toMatchObject({ signedUp: true, needInvitedCode: false });
});

test('who signs up with somebody’s code follows them, and a wrong code is told before anything is made', async () => {
  const { userInfo: host } = await signUp();
  // The host keeps the old number, and the guest signs up with the next one.
  phone++;
  const { rawToken } = await provenPhone(bothWays);
  const enter = (invCode: string) => auth().signUp({ validatedToken: rawToken, nickname: 'Ben', password: 'secret1', invCode });
  // The failed attempt leaves the proof usable, so the guest can correct the code and go on with
  // the same token.
  await expect(enter('nonsense')).rejects.toThrow('This invitation code is not valid');
  // Spaces around the code, as copying may bring them, are ignored.
  const { userInfo: guest } = await enter(` ${host!.username} `);
  // Only the guest follows; the host doesn't follow back.
  expect([follows(service, guest!.uid, host!.uid), follows(service, host!.uid, guest!.uid)]).toEqual([true, false]);
});

test('a bound number brings coins and a frame, once', async () => {
  const { uid, token } = signedInPerson(service);
  const scopes = [Scope.BIND_MOBILE_PHONE];
  // Binds whatever number is current, then reads how long the frame lasts: the difference in
  // milliseconds, divided by the 86,400,000 of a day.
  const bind = async () => {
    await security().requestVerificationCode({ scopes, receiver: receiver() });
    await callAs(service, Security, token).bindMobilePhone({ scopes, receiver: receiver(), code: lastCode() });
    return service.database.get<{ days: bigint }>('SELECT (ends_at - begins_at) / 86400000 AS days FROM wardrobe WHERE uid = ?', [uid])
      ?.days;
  };
  expect(await bind()).toBe(7n);
  phone++;
  // Another number doesn't prolong the frame: it stays at 7 days and doesn't become 14.
  expect(await bind()).toBe(7n);
});

test('a stranger who tries without end is stopped, and keeps nobody else out', async () => {
  // Makes `mine` a device that this account knows, which matters below when its owner comes from
  // the same address as the stranger.
  await signUp('mine');
  const scopes = [Scope.SIGN_IN];
  const [codes, door] = [security(), auth()];
  // Device and address go with each single call, so one client can play many devices in many
  // places.
  const on = (device: string, address: string) => ({ headers: { 'x-kesa-device-id': device, 'x-vemo-address': address } });
  type Where = ReturnType<typeof on>;
  // Asks for a new code each time, so the limit of five guesses for one code doesn't stop it
  // before the limit tested here. Without a code given, it takes the right one from the log.
  async function byCode(where: Where, code?: string) {
    await codes.requestVerificationCode({ scopes, receiver: receiver() }, where);
    return codes.verifyVerificationCode({ scopes, receiver: receiver(), code: code ?? lastCode() }, where);
  }
  const byPassword = (where: Where, password = 'secret1') =>
    door.signIn({ credential: { case: 'passwordCredential', value: { identifier: `+${phone}`, password } } }, where);

  // Ways in are counted apart: after 20 failures with codes, the first wrong password from the
  // same address is still answered as wrong, not as too many.
  for (const [enter, tries] of [
    [byCode, 20],
    [byPassword, 30],
  ] as const) {
    // Every try comes from another device, so changing devices doesn't help: the address is what
    // they have in common.
    for (let i = 0; i < tries; i++)
      await expect(enter(on(`stranger ${i}`, 'bad'), 'guess')).rejects.toMatchObject({ code: Code.InvalidArgument });
    // Now the code or password is right, but the address has used up its tries and the device is
    // unknown.
    await expect(enter(on('another', 'bad'))).rejects.toMatchObject({ code: Code.ResourceExhausted });
    // A known device gets in even from that address.
    await enter(on('mine', 'bad'));
    // And a new device gets in from elsewhere, so the failures don't lock the account itself.
    await enter(on('new', 'home'));
  }
  const ask = (device: number) => codes.requestVerificationCode({ scopes, receiver: receiver() }, on(`${device}`, 'crowd'));
  // Devices 0 to 99 make 100 requests from one address; the next is refused although its device
  // has asked for nothing yet.
  for (let device = 0; device < 100; device++) await ask(device);
  await expect(ask(100)).rejects.toMatchObject({ code: Code.ResourceExhausted });

  // Two questions go out at once, so 50 rounds make 100 of them before the refusal.
  const check = (address: string) =>
    Promise.all([
      door.checkPhone({ phone: `+${phone}` }, on('stranger', address)),
      door.checkEmail({ email: 'ana@example.com' }, on('stranger', address)),
    ]);
  for (let time = 0; time < 50; time++) await check('list');
  await expect(check('list')).rejects.toMatchObject({ code: Code.ResourceExhausted });
  // The first of the two answers is the one about the phone; from another address it still comes.
  expect((await check('home'))[0].signedUp).toBe(true);
});

test('sign-ins and known devices of one person don’t add up without end', async () => {
  const { uid } = signedInPerson(service);
  // Each sign-in gets a clock that is one millisecond further on than the last would give, so it
  // is clear which are the newest.
  for (let device = 0; device < 30; device++) openSession({ ...service, now: () => Date.now() + device }, uid, `device ${device}`);
  const rows = (table: string) => service.database.all<{ device_id: string }>(`SELECT device_id FROM ${table} WHERE uid = ?`, [uid]);
  // Of 30 devices 20 remain, in both tables, and the newest is among them: the older ones make
  // room.
  for (const kept of [rows('session'), rows('known_device')]) {
    expect(kept).toHaveLength(20);
    expect(kept).toContainEqual({ device_id: 'device 29' });
  }
});

test('one proof of a number can’t be used to keep the service busy with passwords', async () => {
  const { rawToken: validatedToken } = await provenPhone(bothWays);
  const door = auth();
  const tryAgain = () => door.signUp({ validatedToken, nickname: 'Ana', password: 'secret1', invCode: 'nobody' });
  // The invitation code is wrong each time, so the proof isn't used up and could be tried again.
  // After ten tries the eleventh is refused for their number.
  for (let i = 0; i < 10; i++) await expect(tryAgain()).rejects.toMatchObject({ code: Code.InvalidArgument });
  await expect(tryAgain()).rejects.toMatchObject({ code: Code.ResourceExhausted });
});

test('an account that is made anew brings no second welcome', async () => {
  const balance = async (token: string) => (await callAs(service, Pay, token).getCurrency({})).coinFenV2;
  const first = await signUp();
  // The welcome of a first account, against which the second is measured.
  expect(await balance(first.oauthInfo!.accessToken)).toBe(100_000n);
  await callAs(service, Auth, first.oauthInfo!.accessToken).cancelAccount({});
  // Works with the same number, as cancelling has freed it. The account is new, but its balance
  // starts at 0.
  const second = await signUp();
  expect(await balance(second.oauthInfo!.accessToken)).toBe(0n);
});
