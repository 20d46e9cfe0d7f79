import { signal } from '@preact/signals';
import { type Scope, setScopedTimeout } from '#core/scope';

/** What shows for a while with people on their seats: one thing for each person, the newest. */
export function createShows<T>(scope: Scope) {
  const all = signal<ReadonlyMap<bigint, T>>(new Map());
  const ends = new Map<bigint, () => void>();

  function hide(uid: bigint) {
    ends.get(uid)?.();
    ends.delete(uid);
    if (all.peek().has(uid)) all.value = new Map([...all.peek()].filter(([other]) => other !== uid));
  }
  function show(uid: bigint, what: T, ms: number) {
    ends.get(uid)?.();
    all.value = new Map(all.peek()).set(uid, what);
    ends.set(
      uid,
      setScopedTimeout(scope, () => hide(uid), ms),
    );
  }
  return { all, show, hide };
}

export type Shows<T> = ReturnType<typeof createShows<T>>;
