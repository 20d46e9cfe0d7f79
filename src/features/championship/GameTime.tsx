/*
 * Writes the time of a game in the current language and on a 24-hour clock. GameTime adds the day
 * only when it isn't today, while dayTimeText always names the date.
 */
import { isSameDay } from '#core/clock';
import { currentLanguage, lookupMessage } from '#l10n';

/** "Tomorrow", or "5 Jan" */
function dayText(at: Date): string {
  // setDate carries over the end of a month: from 31 January it gives 1 February.
  const tomorrow = new Date();
  tomorrow.setDate(tomorrow.getDate() + 1);
  if (isSameDay(at, tomorrow)) return lookupMessage('championship_games_tomorrow');
  return new Intl.DateTimeFormat(currentLanguage.value, { day: 'numeric', month: 'short' }).format(at);
}

/** "18:00", with the day when it is another one */
export function GameTime({ at }: { at: Date }) {
  // With h23 midnight reads 00:00, never 24:00.
  const time = new Intl.DateTimeFormat(currentLanguage.value, { hour: '2-digit', minute: '2-digit', hourCycle: 'h23' }).format(at);
  return (
    <span class="tabular-nums">
      {!isSameDay(at) && <span class="me-1 text-ink-quiet text-xs">{dayText(at)}</span>}
      {time}
    </span>
  );
}

/** "5 Jan, 18:00" */
export const dayTimeText = (at: Date): string =>
  new Intl.DateTimeFormat(currentLanguage.value, {
    day: 'numeric',
    month: 'short',
    hour: '2-digit',
    minute: '2-digit',
    hourCycle: 'h23',
  }).format(at);
