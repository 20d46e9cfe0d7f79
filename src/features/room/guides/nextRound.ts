/*
 * Measures how long the app was in the background and, after a plausible round, queues the booking
 * sheet with the time of departure. `began` carries that time from one run of the watch to the
 * next.
 */
import { DAY_MS } from '#core/clock';
import { watch } from '#core/scope';
import { type HowOften, isDue } from '#core/store/howOften';
import { isForeground } from '#platform/foreground';
import { showInTurn } from '#ui/overlay';
import type { Room } from '../room';

const ROUND_MS = 10 * 60_000;
const STALE_MS = DAY_MS;
const onceADay: HowOften = { key: 'gang_up_booking_last_offered', nights: 1 };

/** An owner who comes back from a game that they played with others is asked whether to play again tomorrow. */
export function offerNextRound(room: Room): void {
  const { info, roles, scope, seats } = room;
  const isTogether = () =>
    info.has('outsideGame') &&
    roles.isOwner.peek() &&
    seats.mine.peek() !== undefined &&
    seats.all.peek().filter(({ micUid }) => micUid > 0n).length > 1;
  let began: Date | undefined;
  watch(scope, () => {
    if (!isForeground.value) {
      // Company is judged at departure, so leaving alone starts no round even if others sit down
      // meanwhile.
      began = isTogether() ? new Date() : undefined;
      return;
    }
    const last = began;
    // Cleared so that one departure serves one return.
    began = undefined;
    const away = Date.now() - (last?.getTime() ?? 0);
    // Exactly 10 minutes away (600,000 ms) counts, 9 don't, and a full day is already too long.
    // The check of `last` also covers the first run, where `away` would be reckoned from 1970.
    if (!last || away < ROUND_MS || away >= STALE_MS || !isDue(onceADay)) return;
    const show = async () => (await import('../booking/BookingSheet')).openBookingSheet(room, last);
    void showInTurn(show, { ...onceADay, as: 'nextRound', when: () => !scope.ended && isTogether() });
  });
}
