import type { IncomingMessage } from 'node:http';
import type { Seal } from '#server/base/seal';

/**
 * The service's only cookie. Browsers ask for pictures and files without saying who wants them. The app's own connection leaves a mark with them, so
 * that people aren't kept waiting by a stranger who shares their address. All it opens is pictures of their private groups.
 */
const NAME = 'turn';
const DAYS = 30;

const sealed = (uid: string) => `turn ${uid}`;

export const markFor = (seal: Seal, uid: bigint): string =>
  `Set-Cookie: ${NAME}=${uid}.${seal.sign(sealed(`${uid}`))}; Path=/; Max-Age=${DAYS * 86_400}; HttpOnly; SameSite=Strict`;

/** Whose mark a request carries. */
export function markedBy(seal: Seal, { headers }: IncomingMessage): bigint | undefined {
  const [, uid = '', signature = ''] = new RegExp(`(?:^|; )${NAME}=(\\d{1,19})\\.([\\w-]+)`).exec(headers.cookie ?? '') ?? [];
  return uid && seal.holds(sealed(uid), signature) ? BigInt(uid) : undefined;
}
