import { longClockText } from '#core/clock';
import { useSecondsLeft } from '#ui/tell/secondsLeft';

/** "(00:14:59)", beside "Accept" */
export const TimeToAccept = ({ until }: { until: number }) => (
  <span aria-hidden="true" class="font-medium text-xs tabular-nums opacity-70">
    ({longClockText(useSecondsLeft(until))})
  </span>
);
