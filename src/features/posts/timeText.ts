/*
 * Words the age of a post, trying the finest form first and returning at the first that fits.
 * Times are in milliseconds; `now` comes from the corrected clock, while days begin at midnight in
 * the device's time zone.
 */
import { correctedNow } from '#core/serverClock';
import { currentLanguage, lookupMessage } from '#l10n';

const MINUTE = 60_000;
const HOUR = 60 * MINUTE;
const DAY = 24 * HOUR;

/** How long ago something was written: "Just now", "5mins ago", "3hours ago", "Yesterday 18:03", a date. */
export function writtenText(at: number, now = correctedNow()): string {
  const age = now - at;
  // A time slightly ahead of `now` gives a negative age and also lands here.
  if (age < MINUTE) return lookupMessage('ugc_post_create_time_just_now');
  if (age < HOUR) return lookupMessage('user_last_online_time_mins', { min: Math.floor(age / MINUTE) });
  const date = new Date(at);
  const format = (options: Intl.DateTimeFormatOptions) => new Intl.DateTimeFormat(currentLanguage.value, options).format(date);
  const midnight = new Date(now).setHours(0, 0, 0, 0);
  // Hours count only within today: at 01:00, a post from 22:30 reads as yesterday 22:30, not as 2
  // hours. One from 00:10 that is 50 minutes old has already returned above.
  if (at >= midnight) return lookupMessage('user_last_online_time_hours', { hour: Math.floor(age / HOUR) });
  if (at >= midnight - DAY)
    return lookupMessage('ugc_post_create_time_yesterday', { time: format({ hour: '2-digit', minute: '2-digit', hourCycle: 'h23' }) });
  const sameYear = date.getFullYear() === new Date(now).getFullYear();
  return format(sameYear ? { month: 'short', day: 'numeric' } : { year: 'numeric', month: 'short', day: 'numeric' });
}
