import { DAY_MS, nightsBetween } from '#core/clock';
import { preferenceStore, type Settings } from './settings';
import { ownSettings } from './userSettings';

/** How often something comes by itself. What isn't said doesn't limit it. */
export interface HowOften {
  /** Where the device keeps when it last came. */
  key: string;
  /** More than so many ms lie between two. */
  every?: number;
  /** So many nights lie between two: 1 for once a day. */
  nights?: number;
  /** So many within 24 hours, counted from the first of them if `dayKey` keeps when it came, else from the last. */
  perDay?: number;
  dayKey?: string;
  /** So many, ever. */
  inAll?: number;
  /** Where it is counted. */
  countKey?: string;
  /** Whoever is signed in; else each person has turns of their own. */
  ofDevice?: boolean;
}

/** Journeys and pictures of pages keep shut whatever would open by itself. */
export const areOffersOff = (): boolean => preferenceStore.get('offers_are_off', false);

/** In ms. Some moments were once kept in seconds, others in microseconds. */
function momentIn(store: Settings, key: string): number {
  const kept = store.get(key, 0);
  if (kept < 1e11) return kept * 1000;
  return kept < 1e14 ? kept : kept / 1000;
}

function look(rule: HowOften, now: number) {
  const { key, countKey = `${key}_count`, dayKey, perDay } = rule;
  const store = rule.ofDevice ? preferenceStore : ownSettings();
  const last = momentIn(store, key);
  const since = (dayKey && momentIn(store, dayKey)) || last;
  const count = perDay !== undefined && now - since >= DAY_MS ? 0 : store.get(countKey, 0);
  return { store, last, count, countKey };
}

/** Whether it may come again. */
export function isDue(rule: HowOften, now = Date.now()): boolean {
  const { every, nights, perDay, inAll } = rule;
  const { last, count } = look(rule, now);
  if (areOffersOff() || count >= (perDay ?? inAll ?? Number.POSITIVE_INFINITY)) return false;
  return !last || ((!every || now - last > every) && (!nights || nightsBetween(last, now) >= nights));
}

/** Remembers that it has come. */
export function noteShown(rule: HowOften, now = Date.now()): void {
  const { store, count, countKey } = look(rule, now);
  if (rule.perDay ?? rule.inAll) store.set(countKey, count + 1);
  if (rule.dayKey && !count) store.set(rule.dayKey, now);
  store.set(rule.key, now);
}

/** Whether it may come now, which then counts. */
export function takeTurn(rule: HowOften, now = Date.now()): boolean {
  const mayCome = isDue(rule, now);
  if (mayCome) noteShown(rule, now);
  return mayCome;
}
