import { currentLanguage } from '#l10n';

const isSameDay = (a: Date, b: Date) => a.toDateString() === b.toDateString();

/** "14:05" today, "Mon 14:05" within a week, else with the date. */
export function messageTimeText(time: number, now = Date.now()): string {
  const date = new Date(time);
  const clock = { hour: '2-digit', minute: '2-digit' } as const;
  const isRecent = now - time < 6 * 24 * 3600_000;
  const day = isRecent ? ({ weekday: 'short' } as const) : ({ year: 'numeric', month: 'short', day: 'numeric' } as const);
  return date.toLocaleString(currentLanguage.value, isSameDay(date, new Date(now)) ? clock : { ...day, ...clock });
}
