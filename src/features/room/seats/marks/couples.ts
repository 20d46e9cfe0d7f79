import { watch } from '#core/scope';
import type { Ground } from '../../ground/ground';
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

/** What shows for a while that two people on seats are a couple: a line between neighbours, a mark on others. */
export function createCouples({ on, scope, seats }: Pick<Ground, 'on' | 'scope' | 'seats'>) {
  const lines = createShows<HeartLine>(scope);
  const marks = createShows<CoupleMark>(scope);

  /** Keeps it as long as it says, if the person has a seat. */
  const showIn =
    <T extends Shown>({ show }: Shows<T>) =>
    (shown: T) => {
      const seconds = Number(shown.showDuration?.seconds ?? 0n);
      if (seconds > 0 && seats.all.peek().some(({ micUid }) => micUid === shown.uid)) show(shown.uid, shown, seconds * 1000);
    };
  const [showLine, showMark] = [showIn(lines), showIn(marks)];

  on('onMicShowHeartbeatLine', showLine);
  on('onMicUserShowCouple', showMark);
  watch(scope, () => {
    if (!seats.isLoaded.value) return;
    for (const { micUid: uid, coupleStyle } of seats.all.peek()) {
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
