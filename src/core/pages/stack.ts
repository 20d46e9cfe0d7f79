import { computed, effect, type ReadonlySignal, signal } from '@preact/signals';
import type { ComponentChild } from 'preact';
import { createScope, type Scope } from '../scope';
import type { ParameterValues, Transition } from './links';

/** What a page, sheet or dialog knows about itself. */
export interface OpenPage<Result = unknown> {
  readonly name: string;
  readonly parameters: ParameterValues;
  /** Ends when the page closes, and with it all that the page owns. */
  readonly scope: Scope;
  /** False while another page, sheet or dialog lies over this one. */
  readonly isOnTop: ReadonlySignal<boolean>;
  /** Closes this page, and what lies over it, and hands the result to its opener. */
  close(result?: Result): void;
  /** For what goes by itself: as soon as nothing lies over it that the person has opened meanwhile. */
  closeWhenOnTop(result?: Result): void;
  /** Asked before the person leaves by "back": for unsaved input, or a decision that has to be made. */
  mayLeave?: () => boolean | Promise<boolean>;
}

/** How an open page is drawn; only the root view looks at this. */
export interface PageLook {
  readonly kind: 'page' | 'sheet' | 'dialog';
  readonly transition?: Transition;
  /** Sheets over it are dark, too. */
  readonly isDark?: boolean;
  readonly draw: (page: OpenPage) => ComponentChild;
}

export interface StackEntry extends OpenPage {
  readonly key: number;
  readonly look: PageLook;
  /** Completes with the result when the page has closed, for whatever reason. */
  readonly closed: Promise<unknown>;
}

const entries = signal<readonly StackEntry[]>([]);
let lastKey = 0;

/**
 * What has just opened takes no taps for half a second (`layers.css`). So nobody can have asked from within it for the
 * same again: that comes from the second half of a double tap.
 */
const DOUBLE_TAP_MS = 700;
let lastOpened: { entry?: StackEntry; at: number } = { at: Number.NEGATIVE_INFINITY };

/** Everything that is open, the oldest first: pages, and the sheets and dialogs over them. */
export const openPages: ReadonlySignal<readonly StackEntry[]> = entries;

/** The page on top, whatever sheet or dialog lies over it. */
export const topPage = computed(() => entries.value.findLast((entry) => entry.look.kind === 'page'));
export const currentPageName = computed(() => topPage.value?.name ?? '');

export const routeStackContains = (name: string): boolean =>
  entries.value.some((entry) => entry.look.kind === 'page' && entry.name === name);

export function createEntry(name: string, parameters: ParameterValues, look: PageLook): StackEntry {
  const scope = createScope(name);
  let result: unknown;
  const entry: StackEntry = {
    key: ++lastKey,
    name,
    parameters,
    look,
    scope,
    closed: new Promise((resolve) => scope.own(() => resolve(result))),
    isOnTop: computed(() => entries.value.at(-1) === entry),
    close(given) {
      const place = entries.peek().indexOf(entry);
      if (place < 1) return; // already closed, or nothing lies beneath it
      result = given;
      setEntries(entries.peek().slice(0, place));
    },
    closeWhenOnTop(given) {
      const closeIfOnTop = () => void (entry.isOnTop.peek() && entry.close(given));
      // Later, as an effect can't end itself while it runs, and something else may open in the same moment.
      scope.own(effect(() => void (entry.isOnTop.value && queueMicrotask(closeIfOnTop))));
    },
  };
  return entry;
}

/** The one place where the stack changes: what is no longer in it ends. */
export function setEntries(next: readonly StackEntry[]): void {
  const gone = entries.peek().filter((entry) => !next.includes(entry));
  entries.value = next;
  for (const entry of gone.reverse()) entry.scope.end();
}

/** Lays a page, sheet or dialog over what is open, or over `kept`. A double tap opens it once; for the second tap it counts as dismissed. */
export function openOnce(entry: StackEntry, kept = entries.peek()): Promise<unknown> {
  const now = performance.now();
  const top = kept.at(-1);
  const isSame = top?.name === entry.name && Object.entries(entry.parameters).every(([key, value]) => top.parameters[key] === value);
  if (isSame && top === lastOpened.entry && now - lastOpened.at < DOUBLE_TAP_MS) return Promise.resolve(undefined);
  lastOpened = { entry, at: now };
  setEntries([...kept, entry]);
  return entry.closed;
}

export const openOverlay = <Result>(name: string, look: PageLook): Promise<Result | undefined> =>
  openOnce(createEntry(name, {}, look)) as Promise<Result | undefined>;

/** Closes the page, sheet or dialog on top and hands the result to its opener. The last page stays. */
export function closeTopPage(result?: unknown): void {
  entries.peek().at(-1)?.close(result);
}

/** Closes pages until the named one is on top; does nothing when it isn't open. */
export function popUntilRoute(name: string): void {
  const place = entries.peek().findLastIndex((entry) => entry.look.kind === 'page' && entry.name === name);
  if (place >= 0) setEntries(entries.peek().slice(0, place + 1));
}
