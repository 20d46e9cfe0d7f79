import { nightsBetween } from '#core/clock';
import { correctedNow } from '#core/serverClock';
import { lookupMessage } from '#l10n';

/** On which day somebody was last active in a group: "Today", "3 days ago"; nothing for who never was. */
export function activityText(time: number, now = correctedNow()): string {
  if (!time) return '';
  const days = nightsBetween(time, now);
  if (days <= 0) return lookupMessage('time_today');
  if (days === 1) return lookupMessage('time_yesterday');
  if (days <= 30) return lookupMessage('time_n_days_age', { n: days });
  if (days <= 60) return lookupMessage('time_1_month_age');
  if (days <= 90) return lookupMessage('time_n_month_age', { n: 2 });
  return lookupMessage('time_more_then_n_month_age', { n: 3 });
}
