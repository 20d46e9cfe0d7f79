const SILENCE_MS = 10_000;

/** Tells of an error where it happened; of each place once in a while, or one caller could fill the disk with lines. */
export type TellFailure = (place: string, error: unknown) => void;

export function createFailureLog(log: (line: string) => void): TellFailure {
  const silentUntil = new Map<string, number>();
  return (place, error) => {
    if ((silentUntil.get(place) ?? 0) > Date.now()) return;
    silentUntil.set(place, Date.now() + SILENCE_MS);
    log(`${place} failed: ${error instanceof Error ? error.stack : error}`);
  };
}
