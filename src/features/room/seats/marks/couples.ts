import type { ReadonlySignal } from '@preact/signals';
import { type Scope, watch } from '#core/scope';
import type { MicSpace } from '#proto/channel/mic_space_pb';
import type { OnRoomEvent } from '../../roomEvents';
import { createShows, type Shows } from './shows';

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
  const lines = createShows<HeartLine>(scope);
  const marks = createShows<CoupleMark>(scope);

  /** Keeps it as long as it says, if the person has a seat. */
  const showIn =
    <T extends Shown>({ show }: Shows<T>) =>
    (shown: T) => {
      const seconds = Number(shown.showDuration?.seconds ?? 0n);
      if (seconds > 0 && seats.peek().some(({ micUid }) => micUid === shown.uid)) show(shown.uid, shown, seconds * 1000);
    };
  const [showLine, showMark] = [showIn(lines), showIn(marks)];

  on('onMicShowHeartbeatLine', showLine);
  on('onMicUserShowCouple', showMark);
  watch(scope, () => {
    if (!isLoaded.value) return;
    for (const { micUid: uid, coupleStyle } of seats.peek()) {
      const { coupleUid = 0n, heartbeat, cpMark } = coupleStyle ?? {};
      if (coupleUid && heartbeat) showLine({ uid, coupleUid, ...heartbeat });
      if (coupleUid && cpMark) showMark({ uid, coupleUid, ...cpMark });
    }
  });

  return {
    /** The line between this person and their partner, whoever of them it was shown for. */
    lineOf: (uid: bigint) => lines.all.value.get(uid) ?? [...lines.all.value.values()].find(({ coupleUid }) => coupleUid === uid),
    markOf: (uid: bigint) => marks.all.value.get(uid),
  };
}
