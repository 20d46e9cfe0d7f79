import { computed, type ReadonlySignal, signal } from '@preact/signals';

export interface Receiver {
  uid: bigint;
  name: string;
  /** Their place among the seats, from 0. */
  position?: number;
}

/** Who gets the next gift: one, several or all of those who can. */
export function createReceivers(first: readonly Receiver[], beforeChange: () => void) {
  const people = signal(first);
  const uidsOf = (some: readonly Receiver[]) => some.map(({ uid }) => uid);
  const chosen = signal<readonly bigint[]>(uidsOf(first));
  /** What was chosen before everybody was. */
  let earlier: readonly bigint[] = [];
  const isSingle = signal(false);
  const areAllChosen = computed(() => chosen.value.length === people.value.length);

  return {
    people: people as ReadonlySignal<readonly Receiver[]>,
    chosen,
    /** The chosen gift can go to one person alone. */
    isSingle,
    areAllChosen,
    /** As the service understands it: everybody of several. */
    isToAll: () => areAllChosen.peek() && people.peek().length > 1,

    toggle(uid: bigint): void {
      beforeChange();
      const now = chosen.peek();
      if (!areAllChosen.peek()) earlier = now;
      if (isSingle.peek()) chosen.value = [uid];
      else chosen.value = now.includes(uid) ? now.filter((one) => one !== uid) : [...now, uid];
    },
    /** Back from everybody leads to those who were chosen before, or else to the first one. */
    setAll(wanted: boolean): void {
      if (isSingle.peek() || wanted === areAllChosen.peek()) return;
      const all = uidsOf(people.peek());
      beforeChange();
      if (wanted) {
        earlier = chosen.peek();
        chosen.value = all;
      } else if (all.length < 2) {
        chosen.value = [];
      } else {
        chosen.value = earlier.length && earlier.length < all.length ? earlier : all.slice(0, 1);
      }
    },
    setSingle(single: boolean): void {
      if (single === isSingle.peek()) return;
      const all = uidsOf(people.peek());
      isSingle.value = single;
      chosen.value = single ? all.slice(0, 1) : all;
    },
    /** Somebody has sat down or got up. Whoever gives to everybody goes on doing so. */
    update(now: readonly Receiver[]): void {
      const wasToAll = areAllChosen.peek() && !isSingle.peek();
      people.value = now;
      const all = uidsOf(now);
      const left = chosen.peek().filter((uid) => all.includes(uid));
      if (left.length < chosen.peek().length) beforeChange();
      chosen.value = wasToAll ? all : isSingle.peek() && !left.length ? all.slice(0, 1) : left;
    },
  };
}

export type Receivers = ReturnType<typeof createReceivers>;
