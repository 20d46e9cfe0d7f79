/*
 * Keeps two maps by person, one of lines and one of marks, whose entries vanish after the duration
 * they came with. Entries arrive in two ways that end in the same show: by room events, and from
 * the couple style found on the seats once the room is loaded. Readers ask through lineOf and
 * markOf, which follow the signals.
 */
import { type ReadonlySignal, signal } from '@preact/signals';
import { type Scope, setScopedTimeout, watch } from '#core/scope';
import type { MicSpace } from '#proto/channel/mic_space_pb';
import type { OnRoomEvent } from '../roomEvents';

interface Shown {
  readonly uid: bigint;
  readonly coupleUid: bigint;
  readonly showDuration?: { readonly seconds: bigint };
}
export interface HeartLine extends Shown {
  readonly leftHeartLineUrl: string;
  readonly rightHeartLineUrl: string;
}
export interface CoupleMark extends Shown {
  readonly cpMarkUrl: string;
}

interface Surroundings {
  on: OnRoomEvent;
  scope: Scope;
  seats: ReadonlySignal<readonly MicSpace[]>;
  isLoaded: ReadonlySignal<boolean>;
}

/** What shows for a while that two people on seats are a couple: a line between neighbours, a mark on others. */
export function createCouples({ on, scope, seats, isLoaded }: Surroundings) {
  const isSeated = (uid: bigint) => seats.peek().some(({ micUid }) => micUid === uid);

  /** Keeps one for each person, as long as it says. */
  function createShows<T extends Shown>() {
    const shows = signal<ReadonlyMap<bigint, T>>(new Map());
    const ends = new Map<bigint, () => void>();
    const put = (uid: bigint, show?: T) => {
      const next = new Map(shows.peek());
      if (show) next.set(uid, show);
      else next.delete(uid);
      // A fresh map, since a signal tells its readers only about another value, not about changes
      // inside it.
      shows.value = next;
    };
    return {
      shows,
      show(show: T) {
        const { uid, showDuration } = show;
        const seconds = Number(showDuration?.seconds ?? 0n);
        // A missing duration counts as 0 seconds and shows nothing, so no entry stays for want of
        // an end.
        if (!isSeated(uid) || seconds <= 0) return;
        // The earlier timer has to go first, or it would take the new entry away: 10 seconds shown
        // again after 8 last until 18, not until 10.
        ends.get(uid)?.();
        put(uid, show);
        ends.set(
          uid,
          setScopedTimeout(scope, () => put(uid), seconds * 1000),
        );
      },
    };
  }
  const lines = createShows<HeartLine>();
  const marks = createShows<CoupleMark>();

  on('onMicShowHeartbeatLine', lines.show);
  on('onMicUserShowCouple', marks.show);
  watch(scope, () => {
    if (!isLoaded.value) return undefined;
    // Peeked, so that later seat changes don't start the shows over; only isLoaded runs this
    // again.
    for (const { micUid: uid, coupleStyle } of seats.peek()) {
      const { coupleUid = 0n, heartbeat, cpMark } = coupleStyle ?? {};
      if (coupleUid && heartbeat) lines.show({ uid, coupleUid, ...heartbeat });
      if (coupleUid && cpMark) marks.show({ uid, coupleUid, ...cpMark });
    }
    return undefined;
  });

  return {
    /** The line between this person and their partner, whoever of them it was shown for. */
    lineOf: (uid: bigint) => lines.shows.value.get(uid) ?? [...lines.shows.value.values()].find(({ coupleUid }) => coupleUid === uid),
    markOf: (uid: bigint) => marks.shows.value.get(uid),
  };
}
