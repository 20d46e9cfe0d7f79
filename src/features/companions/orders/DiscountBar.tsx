/*
 * Draws a discount label with a countdown, which is a component of its own so that coupons can
 * show it too; both are given the moment of the end, not a duration.
 */
import { lookupMessage } from '#l10n';
import { Picture } from '#ui/pictures/Picture';
import { useSecondsLeft } from '#ui/tell/secondsLeft';
import { TimeLeft } from '#ui/tell/TimeLeft';

const DAY = 86_400;

/** Says how much less something costs, and for how long. */
export function DiscountBar({ percent, until }: { percent: number; until: number }) {
  return (
    <span class="flex min-h-8 flex-wrap items-center gap-1 rounded-card-small bg-danger px-4 py-1 font-semibold text-white text-xs">
      <Picture name="assets/ladder_players/ic_discount.webp" class="size-4 shrink-0" />
      <b class="me-auto text-sm">{lookupMessage('play_mate_discounted_price', { n: percent })}</b>
      <DaysLeft until={until} />
    </span>
  );
}

/** "2 d 01:02:05" */
export function DaysLeft({ until }: { until: number }) {
  const seconds = useSecondsLeft(until);
  // With 176525 seconds left this gives 2 days, and the rest, 176525 % 86400 = 3725, is shown as
  // 01:02:05. Below one day the day part is left out.
  const days = Math.floor(seconds / DAY);
  return (
    <span role="timer" class="inline-flex shrink-0 items-center gap-1 font-semibold text-xs">
      {days > 0 && `${days} ${lookupMessage('discount_widget_content_time_text')}`}
      <TimeLeft seconds={seconds % DAY} boxClass="bg-white text-danger" />
    </span>
  );
}
