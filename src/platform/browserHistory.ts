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
  go: (distance) => history.go(distance),
  onTravel: (listener) => addEventListener('popstate', listener),
};
