export const WEEK_MS = 7 * 86_400_000;
/** Weeks begin on Mondays, and the epoch on a Thursday. */
const FIRST_MONDAY = 4 * 86_400_000;

/** When the week of a moment began. */
export const weekOf = (at: number): number => Math.floor((at - FIRST_MONDAY) / WEEK_MS) * WEEK_MS + FIRST_MONDAY;
