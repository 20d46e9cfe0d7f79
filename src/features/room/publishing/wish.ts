let wished = 0n;

/** Lets the person's own room call for company as soon as they are in it. */
export function wishCompany(channelId: bigint): void {
  wished = channelId;
}

/** Whether this room shall do so now; only once. */
export function takeWish(channelId: bigint): boolean {
  if (wished !== channelId) return false;
  wished = 0n;
  return true;
}
