import { lookupMessage } from '#l10n';

const DAYS = 7;

/** How long ago somebody was here; after a week that is nobody's business. */
export function lastHereText(seconds: number): string {
  const minutes = Math.max(Math.floor(seconds / 60), 1);
  if (minutes < 60) return lookupMessage('user_last_online_time_mins', { min: minutes });
  const hours = Math.floor(minutes / 60);
  if (hours < 24) return lookupMessage('user_last_online_time_hours', { hour: hours });
  const days = Math.floor(hours / 24);
  return days < DAYS ? lookupMessage('user_last_online_time_day', { day: days }) : lookupMessage('user_offline');
}
