import { randomBytes, randomInt } from 'node:crypto';
import { Code } from '@connectrpc/connect';
import type { Scope, VerificationCodeReceiver } from '#proto/security/security_pb';
import { refusal } from '#server/refusal';
import { tokenHash } from '#server/seal';
import type { Service } from '#server/service';

const CODE_MINUTES = 10;
const TOKEN_MINUTES = 60;
const WRONG_TRIES = 5;

export const phoneKey = (phone: string): string => phone.replace(/\D/g, '');
export const emailKey = (email: string): string => email.trim().toLowerCase();

/** One text for a phone number or mailbox: "phone 62812…", "email a@b.c". */
export function receiverKey(receiver: VerificationCodeReceiver | undefined): string {
  const { case: kind, value = '' } = receiver?.receiver ?? {};
  if (kind === 'mobile' && phoneKey(value).length >= 5) return `phone ${phoneKey(value)}`;
  if (kind === 'email' && /^[^\s@]+@[^\s@]+$/.test(emailKey(value))) return `email ${emailKey(value)}`;
  throw refusal(Code.InvalidArgument, 'INVALID_RECEIVER', 'Please check the number or address');
}

/** There is no text message service on one machine: the code is printed in the log. */
export function sendCode(service: Service, receiver: string, scopes: readonly Scope[]): void {
  const code = receiver.startsWith('phone') ? `${randomInt(1e5, 1e6)}` : `${randomInt(1e3, 1e4)}`;
  // A new code forgives one wrong try only, or whoever asks for many codes could guess without end.
  service.database.run(
    `INSERT INTO verification_code (receiver, scopes, code_hash, expires_at) VALUES (?1, ?2, ?3, ?4)
     ON CONFLICT DO UPDATE SET scopes = ?2, code_hash = ?3, expires_at = ?4, wrong_tries = max(0, wrong_tries - 1)`,
    [receiver, JSON.stringify(scopes), tokenHash(code), service.now() + CODE_MINUTES * 60_000],
  );
  service.log(`Code for ${receiver}: ${code}`);
}

/** Checks a code and gives the token that proves it, for the purposes that the code was sent for. */
export function exchangeCode(service: Service, receiver: string, scopes: readonly Scope[], code: string): string {
  const { database, now } = service;
  const sent = database.get<{ scopes: string; code_hash: Uint8Array }>(
    'SELECT scopes, code_hash FROM verification_code WHERE receiver = ? AND expires_at > ? AND wrong_tries < ?',
    [receiver, now(), WRONG_TRIES],
  );
  const purposes = scopes.filter((scope) => (JSON.parse(sent?.scopes ?? '[]') as Scope[]).includes(scope));
  if (!sent || !purposes.length || Buffer.compare(sent.code_hash, tokenHash(code)) !== 0) {
    database.run('UPDATE verification_code SET wrong_tries = wrong_tries + 1 WHERE receiver = ?', [receiver]);
    throw refusal(Code.InvalidArgument, 'INVALID_VERIFICATION_CODE', 'This code is wrong or too old');
  }
  database.run('DELETE FROM verification_code WHERE receiver = ?', [receiver]);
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
