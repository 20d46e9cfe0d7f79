const HOUR_MS = 3_600_000;

/** How long something given may be kept, in a word: "3D", "5H". */
export function rewardValidityText(duration: bigint): string {
  const hours = Math.trunc(Number(duration) / HOUR_MS);
  return hours < 24 ? `${hours}H` : `${Math.trunc(hours / 24)}D`;
}
