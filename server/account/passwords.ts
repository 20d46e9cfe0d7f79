/*
 * Keeps passwords as `salt.key` text and compares them with it, running two scrypt derivations at
 * a time while further calls queue.
 */
import { randomBytes, scrypt, timingSafeEqual } from 'node:crypto';
import { Code } from '@connectrpc/connect';
import { refusal } from '#server/base/refusal';

/** Files are read by the same few threads. */
const MOST_AT_ONCE = 2;
let busy = 0;
const waiting: (() => void)[] = [];

async function derive(password: string, salt: Buffer): Promise<Buffer> {
  if (busy >= MOST_AT_ONCE) await new Promise<void>((turn) => waiting.push(turn));
  else busy++;
  try {
    return await new Promise((resolve, reject) => {
      scrypt(password.normalize('NFKC'), salt, 32, (error, key) => (error ? reject(error) : resolve(key)));
    });
  } finally {
    // The place passes straight to whoever waits longest and `busy` stays as it is, so no newcomer
    // can slip in between.
    const next = waiting.shift();
    if (next) next();
    else busy--;
  }
}

/** The password that somebody has chosen, unless anybody could guess it. */
export function soundPassword(password: string): string {
  if (password.length < 6) throw refusal(Code.InvalidArgument, 'INVALID_PASSWORD', 'A password has at least 6 characters');
  return password;
}

export async function hashPassword(password: string): Promise<string> {
  const salt = randomBytes(16);
  return `${salt.toString('base64url')}.${(await derive(password, salt)).toString('base64url')}`;
}

export async function passwordMatches(password: string, stored: string): Promise<boolean> {
  // `timingSafeEqual` throws on different lengths, so the stored key must have the 32 bytes that
  // `derive` yields.
  const [salt = '', key = ''] = stored.split('.');
  return timingSafeEqual(await derive(password, Buffer.from(salt, 'base64url')), Buffer.from(key, 'base64url'));
}
