import { DAY_MS } from '#core/clock';

export const WEEK_MS = 7 * DAY_MS;
/** Weeks begin on Mondays, and the epoch on a Thursday. */
const FIRST_MONDAY = 4 * DAY_MS;

/** Which day a moment belongs to, counted since 1970: the same for everybody, wherever they live. */
export const dayOf = (at: number): number => Math.floor(at / DAY_MS);

/** When the week of a moment began. */
export const weekOf = (at: number): number => Math.floor((at - FIRST_MONDAY) / WEEK_MS) * WEEK_MS + FIRST_MONDAY;
