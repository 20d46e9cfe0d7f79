/** A name that nothing else has. Browsers make UUIDs only on addresses with encryption, and another device at home comes without. */
export const randomId = (): string =>
  Array.from(crypto.getRandomValues(new Uint8Array(16)), (byte) => byte.toString(16).padStart(2, '0')).join('');
