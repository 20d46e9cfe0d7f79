import { randomBytes, randomInt } from 'node:crypto';
import { Code } from '@connectrpc/connect';
import type { Scope, VerificationCodeReceiver } from '#proto/security/security_pb';
import { refusal } from '#server/base/refusal';
import { tokenHash } from '#server/base/seal';
import type { Service } from '#server/base/service';

const CODE_MINUTES = 10;
const TOKEN_MINUTES = 60;
const WRONG_TRIES = 5;
const LONGEST_ADDRESS = 254;
/** How often one proof of a number can be tried: each new password costs the service some time. */
export const MOST_USES = 10;

export const phoneKey = (phone: string): string => phone.replace(/\D/g, '');
export const emailKey = (email: string): string => email.trim().toLowerCase();

/** One text for a phone number or mailbox: "phone 62812…", "email a@b.c". */
export function receiverKey(receiver: Pick<VerificationCodeReceiver, 'receiver'> | undefined): string {
  const { case: kind, value = '' } = receiver?.receiver ?? {};
  if (value.length > LONGEST_ADDRESS) throw refusal(Code.InvalidArgument, 'INVALID_RECEIVER', 'Please check the number or address');
  if (kind === 'mobile' && phoneKey(value).length >= 5) return `phone ${phoneKey(value)}`;
  if (kind === 'email' && /^[^\s@]+@[^\s@]+$/.test(emailKey(value))) return `email ${emailKey(value)}`;
  throw refusal(Code.InvalidArgument, 'INVALID_RECEIVER', 'Please check the number or address');
}

/** There is no text message service on one machine: the code is printed in the log. It is good for the device that asked. */
export function sendCode({ database, now, log }: Service, receiver: string, device: string, scopes: readonly Scope[]): void {
  const code = `${randomInt(1e5, 1e6)}`;
  database.run('DELETE FROM device_code WHERE expires_at < ?', [now()]);
  database.run('INSERT OR REPLACE INTO device_code (receiver, device_id, scopes, code_hash, expires_at) VALUES (?, ?, ?, ?, ?)', [
    receiver,
    device,
    JSON.stringify(scopes),
    tokenHash(code),
    now() + CODE_MINUTES * 60_000,
  ]);
  log(`Code for ${receiver}: ${code}`);
}

/** Checks a code and gives the token that proves it, for the purposes that the code was sent for. */
export function exchangeCode(service: Service, receiver: string, device: string, scopes: readonly Scope[], code: string): string {
  const { database, now } = service;
  const sent = database.get<{ scopes: string; code_hash: Uint8Array }>(
    'SELECT scopes, code_hash FROM device_code WHERE receiver = ? AND device_id = ? AND expires_at > ? AND wrong_tries < ?',
    [receiver, device, now(), WRONG_TRIES],
  );
  const purposes = scopes.filter((scope) => (JSON.parse(sent?.scopes ?? '[]') as Scope[]).includes(scope));
  if (!sent || !purposes.length || Buffer.compare(sent.code_hash, tokenHash(code)) !== 0) {
    database.run('UPDATE device_code SET wrong_tries = wrong_tries + 1 WHERE receiver = ? AND device_id = ?', [receiver, device]);
    throw refusal(Code.InvalidArgument, 'INVALID_VERIFICATION_CODE', 'This code is wrong or too old');
  }
  database.run('DELETE FROM device_code WHERE receiver = ? AND device_id = ?', [receiver, device]);
  return issueValidatedToken(service, receiver, purposes);
}

/** `about` may tell the app, behind the secret part, whom the token is about. */
export function issueValidatedToken({ database, now }: Service, receiver: string, scopes: readonly Scope[], about = ''): string {
  const token = randomBytes(32).toString('base64url') + about;
  database.run('DELETE FROM validated_token WHERE expires_at < ?', [now()]);
  database.run('INSERT INTO validated_token VALUES (?, ?, ?, ?)', [
    tokenHash(token),
    receiver,
    JSON.stringify(scopes),
    now() + TOKEN_MINUTES * 60_000,
  ]);
  return token;
}

/** The receiver whose code was answered with this token, for one purpose. */
export function validatedReceiver({ database, now }: Service, token: string, scope: Scope): string {
  const found = database.get<{ receiver: string; scopes: string }>(
    'SELECT receiver, scopes FROM validated_token WHERE token_hash = ? AND expires_at > ?',
    [tokenHash(token), now()],
  );
  if (!found || !(JSON.parse(found.scopes) as Scope[]).includes(scope)) {
    throw refusal(Code.InvalidArgument, 'INVALID_VALIDATED_TOKEN', 'This took too long, please ask for a new code');
  }
  return found.receiver;
}

export function forgetValidatedToken({ database }: Service, token: string): void {
  database.run('DELETE FROM validated_token WHERE token_hash = ?', [tokenHash(token)]);
}
