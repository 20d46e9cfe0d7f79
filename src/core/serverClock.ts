let offset = 0;

/** The server's time in milliseconds since the epoch, also on a device whose clock is wrong. */
export const correctedNow = (): number => Date.now() + offset;

/** What this device's clock shows at a moment of the server's time. */
export const onThisClock = (serverTime: number): number => serverTime - offset;

/**
 * Learns the difference from a response that arrived now and was asked for at `askedAt`. Its date has whole seconds
 * only, so a clock that is right within a second is left alone.
 */
export function setServerTime(date: string | null, askedAt: number, now = Date.now()): void {
  const difference = Date.parse(date ?? '') + 500 - (askedAt + now) / 2;
  if (!Number.isNaN(difference)) offset = Math.abs(difference) > 1000 ? Math.round(difference) : 0;
}
