import { type Signal, signal } from '@preact/signals';

/** Decibels below the loudest sound at which nobody would say that somebody speaks. */
const QUIET = -50;

/** From 0 to 100, as a person would judge it. */
export const loudness = (amplitude: number): number =>
  amplitude > 0 ? Math.max(0, Math.min(100, Math.round(100 * (1 - (20 * Math.log10(amplitude)) / QUIET)))) : 0;

/** Who speaks how loudly. Packets name their speaker with the last 32 bits of the user id. */
export function createLevels() {
  const levels = new Map<number, Signal<number>>();
  const keyOf = (uid: bigint) => Number(BigInt.asUintN(32, uid));

  function of(key: number): Signal<number> {
    const known = levels.get(key) ?? signal(0);
    levels.set(key, known);
    return known;
  }

  return {
    levelOf: (uid: bigint) => of(keyOf(uid)),
    keyOf,
    /** All who aren't named are silent. */
    set(current: ReadonlyMap<number, number>) {
      for (const key of current.keys()) of(key);
      for (const [key, level] of levels) level.value = current.get(key) ?? 0;
    },
  };
}
