/*
 * Draws the shared check-in standing as a button, with a countdown while the next reward is still
 * to come and a call to take it once no seconds are left. In that second state it also loads the
 * standing, and the signal filled by the load renders the box again. A tap brings in the dialog's
 * code when it is needed.
 */
import { useEffect } from 'preact/hooks';
import { lookupMessage } from '#l10n';
import { Picture } from '#ui/pictures/Picture';
import { useSecondsLeft } from '#ui/tell/secondsLeft';
import { TimeLeft } from '#ui/tell/TimeLeft';
import { checkIn, loadCheckIn } from './checkIn';

/** Today's reward on one's own page: to be taken, or the time until the next. */
export function CheckInBox() {
  const standing = checkIn.value;
  // 0 means a waiting reward, but also that nothing is loaded yet; the check for rewards below
  // hides the box in the second case.
  const opensAt = standing?.opensAt ?? 0;
  const seconds = useSecondsLeft(opensAt);
  // Also when the next day begins while one looks
  useEffect(() => void (!seconds && loadCheckIn().catch(() => {})), [!seconds]);
  if (!standing?.rewards.length) return null;
  return (
    <button
      type="button"
      class="pressable flex min-h-14 shrink-0 items-center gap-3 rounded-card-small bg-surface px-4 text-start font-semibold text-sm"
      onClick={async () => (await import('./openCheckIn')).openCheckIn()}
    >
      <Picture name="assets/home/home_task_center_ic.png" class="size-9 shrink-0" />
      <span class="min-w-0 flex-1">{lookupMessage('check_in_record_page_title')}</span>
      {seconds > 0 ? (
        <TimeLeft seconds={seconds} boxClass="bg-fill" />
      ) : (
        <span class="rounded-full bg-accent px-4 py-2 text-on-accent text-xs">{lookupMessage('check_in_record_page_action')}</span>
      )}
    </button>
  );
}
