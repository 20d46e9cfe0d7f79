import { batch, type ReadonlySignal, signal } from '@preact/signals';
import { logWarn } from '#core/log';

export interface Page<T, Cursor> {
  items: readonly T[];
  /** Where the next page starts; absent on the last page. */
  next?: Cursor | undefined;
}

interface PagedListOptions<T, Cursor> {
  load: (cursor: Cursor | undefined) => Promise<Page<T, Cursor>>;
  /** What tells one item from another. */
  keyOf: (item: T) => string | number | bigint;
}

/** A list that comes page by page from somewhere and can be asked for afresh. `PullRefreshList` shows it. */
export function createPagedList<T, Cursor = number>({ load, keyOf }: PagedListOptions<T, Cursor>) {
  /** The owner may change it, after a deletion for instance. */
  const items = signal<readonly T[]>([]);
  /** How it stands with the list as a whole; with items there, a failed refresh leaves them. Why it failed is in `error`. */
  const state = signal<'new' | 'loading' | 'ready' | 'failed'>('new');
  const error = signal<unknown>(undefined);
  /** How it stands with the pages after those that are there. */
  const more = signal<'ready' | 'loading' | 'failed' | 'end'>('end');
  let next: Cursor | undefined;
  let round = 0;

  let latest = Promise.resolve(false);

  /** Whether the list is fresh now. One that a newer one has overtaken goes as that one does. */
  function refresh(): Promise<boolean> {
    latest = loadAfresh();
    return latest;
  }
  async function loadAfresh(): Promise<boolean> {
    const mine = ++round;
    state.value = 'loading';
    try {
      const page = await load(undefined);
      if (mine !== round) return latest;
      next = page.next;
      batch(() => {
        items.value = page.items;
        state.value = 'ready';
        more.value = next === undefined ? 'end' : 'ready';
      });
      return true;
    } catch (reason) {
      if (mine !== round) return latest;
      logWarn('list', 'a refresh failed', reason);
      batch(() => {
        error.value = reason;
        state.value = 'failed';
        // The refresh may have overtaken a page that was on its way.
        if (more.value === 'loading') more.value = 'ready';
      });
      return false;
    }
  }

  /** Loads the answer to another question: what is there was none to that. */
  function restart(): Promise<boolean> {
    items.value = [];
    more.value = 'end';
    return refresh();
  }

  async function loadMore(): Promise<void> {
    if (more.value === 'loading' || more.value === 'end' || state.value === 'loading') return;
    const mine = round;
    more.value = 'loading';
    try {
      const page = await load(next);
      if (mine !== round) return;
      next = page.next;
      batch(() => {
        // What moved down on the server meanwhile comes a second time.
        const known = new Set(items.value.map(keyOf));
        items.value = [...items.value, ...page.items.filter((item) => !known.has(keyOf(item)))];
        more.value = next === undefined ? 'end' : 'ready';
      });
    } catch (reason) {
      if (mine !== round) return;
      logWarn('list', 'the next page failed', reason);
      more.value = 'failed';
    }
  }

  return { items, state, error, more, keyOf, refresh, restart, loadMore };
}

type PagedList<T> = ReturnType<typeof createPagedList<T>>;

/** What `PullRefreshList` needs of a list. Its items may be worked out from another list's: two rooms to a line, for instance. */
export type ShownList<T> = Omit<PagedList<T>, 'items' | 'keyOf' | 'restart'> & {
  items: ReadonlySignal<readonly T[]>;
  keyOf: (item: T) => string | number | bigint;
};
