import { randomInt } from 'node:crypto';
import { readFileSync } from 'node:fs';
import { expect, type Page, test } from '@playwright/test';
import { WebSocket } from 'ws';
import { unaryCall } from '#core/rpc';
import { setServer } from '#core/rpc/endpoints';
import { Auth } from '#proto/auth/auth_pb';
import { Gender } from '#proto/core/enums_pb';
import { Scope, Security } from '#proto/security/security_pb';

/** A number that nobody else uses: "+6281…". */
export const newPhone = (): string => `+6281${randomInt(1e8, 1e9)}`;

/** The code that the service last "sent" to a phone number or mailbox. */
export async function codeSentTo(receiver: string): Promise<string> {
  const name = receiver.includes('@') ? receiver : receiver.replace(/\D/g, '');
  const sent = () => readFileSync('test-results/service.log', 'utf8').matchAll(/Code for \w+ (\S+): (\d+)/g);
  const find = () => [...sent()].findLast(([, to]) => to === name)?.[2] ?? '';
  await expect.poll(find, { intervals: [5, 10, 20, 50] }).not.toBe('');
  return find();
}

/**
 * Makes a new person and opens the app on this page with them signed in:
 * `const ana = await signUp(page, { name: 'Ana' });`
 */
export async function signUp(page: Page, { name = 'Ana', gender = Gender.FEMALE, country = 'ID', password = 'secret1', open = '/' } = {}) {
  const address = test.info().project.use.baseURL!;
  Object.assign(globalThis, { WebSocket });
  setServer(address);
  const phone = newPhone();
  const scopes = [Scope.SIGN_IN, Scope.SIGN_UP];
  const receiver = { receiver: { case: 'mobile', value: phone } } as const;
  await unaryCall(Security.method.requestVerificationCode, { scopes, receiver });
  const proof = await unaryCall(Security.method.verifyVerificationCode, { scopes, receiver, code: await codeSentTo(phone) });
  const validatedToken = proof.token?.rawToken;
  const { userInfo, oauthInfo } = await unaryCall(Auth.method.signUp, { validatedToken, nickname: name, gender, country, password });
  const { uid } = userInfo!;

  // Any small file will do: what the browser keeps belongs to the address.
  await page.goto(`${address}/manifest.webmanifest`);
  const kept = {
    'login_database_tag/login_database_key': JSON.stringify({ pbUserInfo: `{"uid":"${uid}"}`, isNew: false, logined: true }),
    'user_info/refresh_token': oauthInfo!.refreshToken,
  };
  await page.evaluate((texts) => {
    for (const [key, text] of Object.entries(texts)) localStorage.setItem(key, JSON.stringify(text));
  }, kept);
  await page.goto(open);
  return { uid, name, phone, password };
}
