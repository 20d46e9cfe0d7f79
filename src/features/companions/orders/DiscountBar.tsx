import { lookupMessage } from '#l10n';
import { Picture } from '#ui/pictures/Picture';
import { useSecondsLeft } from '#ui/secondsLeft';

/** Says how much less something costs, and for how long. */
export function DiscountBar({ percent, until }: { percent: number; until: number }) {
  return (
    <span class="flex min-h-8 items-center gap-1 rounded-card-small bg-danger px-4 py-1 font-semibold text-white text-xs">
      <Picture name="assets/ladder_players/ic_discount.webp" class="size-4 shrink-0" />
      <span class="me-auto">
        <bdi dir="ltr" class="font-bold text-sm">
          {percent}% OFF
        </bdi>{' '}
        {lookupMessage('discount_widget_content_text')}
      </span>
      <TimeLeft until={until} />
    </span>
  );
}

/** "2 Day 1 : 2 : 5" */
export function TimeLeft({ until }: { until: number }) {
  const seconds = useSecondsLeft(until);
  const days = Math.floor(seconds / 86_400);
  const parts = [Math.floor(seconds / 3600) % 24, Math.floor(seconds / 60) % 60, seconds % 60];
  return (
    <span role="timer" class="inline-flex shrink-0 items-center gap-1 font-semibold text-xs">
      {days > 0 && `${days} ${lookupMessage('discount_widget_content_time_text')}`}
      <span dir="ltr" class="inline-flex items-center gap-0.5">
        {parts.map((part, index) => (
          <span key={index} class="inline-flex items-center gap-0.5">
            {index > 0 && ':'}
            <span class="grid size-5 place-items-center rounded-sm bg-white text-danger tabular-nums">{part}</span>
          </span>
        ))}
      </span>
    </span>
  );
}
