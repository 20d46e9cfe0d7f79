/** The browser's own history of one tab, as far as the app uses it. */
export interface BrowserHistory {
  /** What was kept with the entry that is shown now. */
  readonly state: unknown;
  /** The part of the address that names a page. */
  readonly address: string;
  push(state: unknown, address: string): void;
  replace(state: unknown, address: string): void;
  /** Goes back or forth; `onTravel` tells when it has arrived. */
  go(distance: number): void;
  onTravel(listener: () => void): void;
}

/** As far as the app uses it; not all browsers have it, nor does the compiler know it. */
interface Navigation {
  entries(): readonly { key: string }[];
  currentEntry: { index: number };
  traverseTo(key: string): Record<'committed' | 'finished', Promise<unknown>>;
}

/** Going back within the app takes a few milliseconds. */
const ARRIVED_MS = 500;

/** Without keys, the browser goes on step by step until it tells that it has left the entries of a framed page behind. */
function travelOn(distance: number, mostSteps = 10) {
  history.go(distance);
  if (mostSteps < 2) return;
  const next = setTimeout(() => travelOn(-1, mostSteps - 1), ARRIVED_MS);
  addEventListener('popstate', () => clearTimeout(next), { once: true });
}

/**
 * Links inside framed pages leave entries between the app's own, and `history.go` stops there without a word. By its key
 * an entry is reached whatever lies between.
 */
function travel(distance: number) {
  const { navigation } = globalThis as { navigation?: Navigation };
  if (!navigation) return travelOn(distance);
  const wanted = navigation.entries()[navigation.currentEntry.index + distance];
  if (!wanted) return history.go(distance);
  const { committed, finished } = navigation.traverseTo(wanted.key);
  for (const end of [committed, finished]) end.catch(() => {}); // another step came first
}

const urlOf = (address: string) => (address ? `#/${address}` : location.pathname);

export const browserHistory: BrowserHistory = {
  get state() {
    return history.state;
  },
  get address() {
    return location.hash.replace(/^#\/?/, '');
  },
  push: (state, address) => history.pushState(state, '', urlOf(address)),
  replace: (state, address) => history.replaceState(state, '', urlOf(address)),
  go: travel,
  onTravel: (listener) => addEventListener('popstate', listener),
};

/** One step of the browser's own back button: within a framed page, as long as links have led on there. */
export const stepBack = (): void => history.back();
