import { isSameDay } from '#core/clock';
import { currentLanguage, lookupMessage } from '#l10n';

/** "18:00", with the day when it is another one */
export function GameTime({ at }: { at: Date }) {
  const time = new Intl.DateTimeFormat(currentLanguage.value, { hour: '2-digit', minute: '2-digit', hourCycle: 'h23' }).format(at);
  return (
    <span class="tabular-nums">
      {!isSameDay(at) && <span class="me-1 text-ink-quiet text-xs">{lookupMessage('championship_games_tomorrow')}</span>}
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
