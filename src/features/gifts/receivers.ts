import { computed, type ReadonlySignal, signal } from '@preact/signals';

export interface Receiver {
  uid: bigint;
  name: string;
  /** Their place among the seats, from 0. */
  position?: number;
}

/** Whom somebody chose last instead of everybody. It outlives the panel. */
export interface ChosenBefore {
  uids: readonly bigint[];
}

/** Who gets the next gift: one, several or all of those who can. */
export function createReceivers(first: readonly Receiver[], beforeChange: () => void, before: ChosenBefore = { uids: [] }) {
  const people = signal(first);
  const uidsOf = (some: readonly Receiver[]) => some.map(({ uid }) => uid);
  const chosen = signal<readonly bigint[]>(uidsOf(first));
  const isSingle = signal(false);
  /** Between two singers the seat is empty for a moment. */
  let hadPeople = first.length > 0;
  /** Such a gift is paid before they answer: of several, the person says who is meant. */
  const onlyOneOf = (uids: readonly bigint[]) => (uids.length === 1 ? uids : []);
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
      if (isSingle.peek()) chosen.value = [uid];
      else chosen.value = now.includes(uid) ? now.filter((one) => one !== uid) : [...now, uid];
      if (!areAllChosen.peek()) before.uids = chosen.peek();
    },
    /** Back from everybody leads to those who were chosen before, or else to the first one. */
    setAll(wanted: boolean): void {
      if (isSingle.peek() || wanted === areAllChosen.peek()) return;
      const all = uidsOf(people.peek());
      // Who has got up meanwhile can't get anything here.
      const earlier = before.uids.filter((uid) => all.includes(uid));
      beforeChange();
      if (wanted) chosen.value = all;
      else if (all.length < 2) chosen.value = [];
      else chosen.value = earlier.length && earlier.length < all.length ? earlier : all.slice(0, 1);
    },
    setSingle(single: boolean): void {
      if (single === isSingle.peek()) return;
      const all = uidsOf(people.peek());
      isSingle.value = single;
      chosen.value = single ? onlyOneOf(chosen.peek()) : all;
    },
    /**
     * Somebody has sat down or got up. Whoever gives to everybody goes on doing so; what was meant for one goes to nobody else,
     * as when the next one sings.
     */
    update(now: readonly Receiver[]): void {
      const isFirst = !hadPeople;
      hadPeople ||= now.length > 0;
      const wasToAll = isFirst || (people.peek().length > 1 && areAllChosen.peek() && !isSingle.peek());
      people.value = now;
      const all = uidsOf(now);
      const left = chosen.peek().filter((uid) => all.includes(uid));
      if (left.length < chosen.peek().length) beforeChange();
      if (isFirst && isSingle.peek()) chosen.value = onlyOneOf(all);
      else chosen.value = wasToAll ? all : left;
    },
  };
}

export type Receivers = ReturnType<typeof createReceivers>;
