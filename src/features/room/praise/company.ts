import { setScopedInterval, watch } from '#core/scope';
import { currentUserId } from '#core/session';
import type { Ground } from '../ground/ground';

const TICK_MS = 10_000;
const LONG_MS = 900_000;

export interface Seatmate {
  readonly uid: bigint;
  readonly nickname: string;
}

/** With whom the person sits in a team room, and for how long. Another kind of room begins anew. */
export function createCompany({ info, scope, seats }: Pick<Ground, 'info' | 'scope' | 'seats'>) {
  const times = new Map<bigint, Seatmate & { ms: number }>();
  let counted = 0;

  function count() {
    // A hidden page is woken less often.
    const passed = Date.now() - counted;
    counted += passed;
    if (!seats.mine.peek()) return;
    for (const { micUid: uid, userInfo } of seats.all.peek()) {
      const known = times.get(uid);
      const nickname = userInfo?.nickname || known?.nickname || '';
      if (uid && uid !== currentUserId.peek()) times.set(uid, { uid, nickname, ms: (known?.ms ?? 0) + passed });
    }
  }
  watch(scope, () => {
    const isTeamRoom = info.has('outsideGame');
    times.clear();
    counted = Date.now();
    return isTeamRoom ? setScopedInterval(scope, count, TICK_MS) : undefined;
  });

  return {
    /** Those with whom they have sat for a quarter of an hour. */
    longTogether: (): Seatmate[] => [...times.values()].filter(({ ms }) => ms >= LONG_MS),
    nameOf: (uid: bigint): string | undefined => times.get(uid)?.nickname,
  };
}
