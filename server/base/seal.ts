import { createHash, createHmac, timingSafeEqual } from 'node:crypto';

/** Signs texts that this service hands out and wants to believe when they come back. */
export interface Seal {
  sign(text: string): string;
  holds(text: string, signature: string): boolean;
}

export function createSeal(key: Uint8Array): Seal {
  const sign = (text: string) => createHmac('sha256', key).update(text).digest('base64url');
  return {
    sign,
    holds(text, signature) {
      const expected = Buffer.from(sign(text));
      const given = Buffer.from(signature);
      return given.length === expected.length && timingSafeEqual(given, expected);
    },
  };
}

/** What is stored in place of a random token: a stolen file lets nobody in. */
export const tokenHash = (token: string): Uint8Array => createHash('sha256').update(token).digest();
