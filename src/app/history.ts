import { buildAddress, parseAddress } from '#core/pages/links';
import { goBack, openRequest } from '#core/pages/navigation';
import { openPages, routeStackContains, type StackEntry } from '#core/pages/stack';
import { waitingAddresses } from '#core/pages/waiting';
import { type Scope, watch } from '#core/scope';
import type { BrowserHistory } from '#platform/browserHistory';
import { tabTexts } from '#platform/localTexts';

/** What the browser keeps with each of its entries. */
interface Kept {
  readonly position: number;
  /** The pages that were open, for a reload. Those that can't stand in an address are left out. */
  readonly addresses: readonly string[];
  /** The page of this entry, for the way forth. */
  readonly address?: string;
}

const start = ['main', 'login'];
const isKept = (state: unknown): state is Kept => Array.isArray((state as Kept | null)?.addresses);
const addressOf = ({ look, name, parameters }: StackEntry) => (look.kind === 'page' ? buildAddress(name, parameters) : undefined);

/** The addresses of the pages that this tab showed before a reload, or the one that it was opened with. */
export function addressesAtStart({ state, address }: BrowserHistory): readonly string[] {
  const isStart = (each: string) => start.includes(parseAddress(each).name);
  if (isKept(state)) return state.addresses.filter((each) => !isStart(each));
  // An address of home itself may name one of its tabs.
  return address && (address.startsWith('main?') || !isStart(address)) ? [address] : [];
}

const openAddress = (address: string): Promise<unknown> => openRequest({ ...parseAddress(address), options: { transition: 'none' } });

/** What the person came for before they were in. Many leave for the message with their code, and the app may start anew. */
const WAITING = 'addresses_to_open';

/** Opens what the address asks for once its way back is there: home, or the welcome page for a step of signing in. */
export function openWhenReady(addresses: readonly string[], scope: Scope): void {
  const waiting = new Set<string>([...JSON.parse(tabTexts.get(WAITING) ?? '[]'), ...addresses]);
  watch(scope, () => {
    const isHome = routeStackContains('main');
    if (!isHome && !routeStackContains('login')) return;
    const ready = [...waiting].filter((address) => address.startsWith('login/') !== isHome);
    // Who is in needs no step of signing in any more, nor when they sign out later.
    for (const address of waiting) if (isHome || ready.includes(address)) waiting.delete(address);
    waitingAddresses.value = [...waiting];
    if (waiting.size) tabTexts.set(WAITING, JSON.stringify([...waiting]));
    else tabTexts.remove(WAITING);
    queueMicrotask(() => ready.forEach((address) => void openAddress(address)));
  });
}

/**
 * Keeps one entry of the browser's history for every open page, sheet and dialog, so that its back button and the
 * phone's back gesture close the top one. The stack leads; the history follows it.
 */
export function connectHistory(browser: BrowserHistory, scope: Scope): void {
  /** The open page of each of the browser's entries, up to the one that it shows. */
  let held: (StackEntry | undefined)[] = Array.from({ length: (isKept(browser.state) ? browser.state.position : 0) + 1 });
  let travelling = false;

  function travel(distance: number) {
    travelling = true;
    browser.go(distance);
  }

  function follow() {
    const open = openPages.peek();
    if (travelling || !open.length) return;
    const changed = open.findIndex((entry, position) => entry !== held[position]);
    const kept = changed < 0 ? open.length : changed;
    const surplus = held.length - kept;
    const missing = open.slice(kept);
    // One surplus entry can take the first missing page; the browser has to go back behind the others.
    const back = missing.length ? surplus - 1 : surplus;
    if (back > 0) {
      held = held.slice(0, -back);
      travel(-back);
      return;
    }
    for (const entry of missing) {
      const position = open.indexOf(entry);
      const pages = open.slice(0, position + 1);
      const addresses = pages.map(addressOf).filter((address) => address !== undefined);
      const state: Kept = { position, addresses, address: addressOf(entry) };
      const shown = pages.findLast((page) => page.look.kind === 'page');
      const address = shown && !start.includes(shown.name) ? (addressOf(shown) ?? '') : '';
      browser[position < held.length ? 'replace' : 'push'](state, address);
      held[position] = entry;
    }
  }

  async function onTravel() {
    if (travelling) {
      travelling = false;
      follow();
      return;
    }
    const { state } = browser;
    // An entry that keeps nothing was made by an address that the person typed.
    const [position, address] = isKept(state) ? [state.position, state.address] : [held.length, browser.address];
    const before = held.length - 1;
    held = Array.from({ length: position + 1 }, (_, each) => held[each]);
    // The page opens a little later, and the history follows it then.
    if (position > before && address && (routeStackContains('main') || address.startsWith('login/'))) void openAddress(address);
    else {
      // Who follows an invitation while they sign up gets there afterwards.
      if (position > before && address) openWhenReady([address], scope);
      const isHomeTyped = !isKept(state) && !address && routeStackContains('main');
      if (position < before || isHomeTyped) await goBack(isHomeTyped ? 0 : position);
      follow();
    }
  }

  watch(scope, () => {
    void openPages.value;
    queueMicrotask(follow);
  });
  browser.onTravel(() => void onTravel());
}
