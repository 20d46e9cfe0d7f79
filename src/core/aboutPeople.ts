import { type ReadonlySignal, type Signal, signal } from '@preact/signals';
import { isForeground } from '#platform/foreground';
import { logWarn } from './log';
import { whenHeard } from './push';
import { type Scope, setScopedInterval } from './scope';
import { currentUserId } from './session';

const AT_ONCE = 100;

interface Source<T> {
  /** Asks the service. There is nothing to tell about people who are missing in the answer. */
  load(uids: readonly bigint[]): Promise<ReadonlyMap<bigint, T>>;
  /** An answer holds so long for people who appear again. */
  freshMs: number;
  /** People who stay on the screen are asked about so often. */
  everyMs?: number;
  /** Whether an answer shows nothing new */
  isSame?(before: T, next: T): boolean;
}

interface Entry<T> {
  fact: Signal<T | undefined>;
  askedAt: number;
  /** When the service has told it by itself: an answer to an earlier question is older. */
  toldAt: number;
}

/**
 * What the service knows about people, a signal for each: a batching loader with a cache. It is asked for when something shows
 * it, together with that of all others who appear in the same moment.
 */
export function aboutPeople<T>(name: string, { load, freshMs, everyMs, isSame }: Source<T>) {
  const known = new Map<bigint, Entry<T>>();
  const shown = new Set<bigint>();
  let asked: Set<bigint> | undefined;

  /** Counts questions and what is told. */
  let moment = 0;

  function take({ fact }: Entry<T>, next: T | undefined): void {
    const before = fact.peek();
    if (!before || !next || !isSame?.(before, next)) fact.value = next;
  }

  async function ask(uids: readonly bigint[]) {
    const entries = uids.map((uid) => [uid, entryOf(uid)] as const);
    const question = ++moment;
    for (const [, entry] of entries) entry.askedAt = Date.now();
    const reader = currentUserId.peek();
    try {
      const answer = await load(uids);
      if (currentUserId.peek() !== reader) return;
      for (const [uid, entry] of entries) if (entry.toldAt < question) take(entry, answer.get(uid));
    } catch (error) {
      for (const [, entry] of entries) entry.askedAt = 0;
      logWarn(name, 'the service did not tell', error);
    }
  }

  async function askAll(uids: readonly bigint[]): Promise<void> {
    const parts = Array.from({ length: Math.ceil(uids.length / AT_ONCE) }, (_, part) => uids.slice(part * AT_ONCE, (part + 1) * AT_ONCE));
    await Promise.all(parts.map(ask));
  }

  function askSoon(uid: bigint) {
    if (!uid || !currentUserId.peek()) return;
    if (!asked) {
      asked = new Set();
      setTimeout(() => {
        const uids = [...asked!];
        asked = undefined;
        void askAll(uids);
      });
    }
    asked.add(uid);
  }

  function entryOf(uid: bigint): Entry<T> {
    const before = known.get(uid);
    if (before) return before;
    const fact = signal<T | undefined>(undefined, {
      watched() {
        shown.add(uid);
        if (Date.now() - entry.askedAt > freshMs) askSoon(uid);
      },
      unwatched: () => void shown.delete(uid),
    });
    const entry = { fact, askedAt: 0, toldAt: 0 };
    known.set(uid, entry);
    return entry;
  }

  return {
    of: (uid: bigint): ReadonlySignal<T | undefined> => entryOf(uid).fact,
    /** Asks about many at once, for who has to know before they are shown. */
    ask: askAll,
    /** The service has told it by itself. */
    hear(uid: bigint, next: T) {
      const entry = known.get(uid);
      if (!entry) return;
      entry.toldAt = ++moment;
      take(entry, next);
    },
    /** Something has changed: asks again, if anybody has ever looked. */
    refresh: (uid: bigint) => void (known.has(uid) && askSoon(uid)),
    /** The same for everybody whom something shows now. */
    refreshShown: () => shown.forEach(askSoon),
    /** Forgets everything with the session. */
    keep(session: Scope) {
      // While nothing was heard, nobody told what changed.
      whenHeard(() => {
        for (const entry of known.values()) entry.askedAt = 0;
        shown.forEach(askSoon);
      }, session);
      if (everyMs) setScopedInterval(session, () => isForeground.peek() && shown.forEach(askSoon), everyMs);
      session.own(() => {
        for (const entry of known.values()) {
          entry.fact.value = undefined;
          entry.askedAt = 0;
        }
      });
    },
  };
}
