import { nightsBetween, twoDigits } from '#core/clock';
import { correctedNow } from '#core/serverClock';
import { currentLanguage, lookupMessage } from '#l10n';
import { isForeground } from '#platform/foreground';

function pieces(time: number, now: number) {
  void isForeground.value; // who comes back to the open app after midnight reads "Yesterday"
  const date = new Date(time);
  const today = new Date(now);
  const clock = `${twoDigits(date.getHours())}:${twoDigits(date.getMinutes())}`;
  const days = nightsBetween(time, now);
  if (days === 0) return { clock };
  if (days === 1) return { day: lookupMessage('time_yesterday'), clock, isNear: true };
  if (days >= 2 && days <= 6) return { day: date.toLocaleDateString(currentLanguage.value, { weekday: 'short' }), clock };
  const inYear = `${twoDigits(date.getMonth() + 1)}-${twoDigits(date.getDate())}`;
  return { day: date.getFullYear() === today.getFullYear() ? inYear : `${date.getFullYear()}-${inYear}`, clock };
}

/** Over messages: "14:05", "Yesterday 14:05", "Mon 14:05", "03-21 14:05", "2024-12-30 14:05". Milliseconds; 0 gives nothing. */
export function messageTimeText(time: number, now = correctedNow()): string {
  if (!time) return '';
  const { day, clock } = pieces(time, now);
  return day ? `${day} ${clock}` : clock;
}

/** In the list of chats, where only what is near needs its hour: "14:05", "Yesterday 14:05", "Mon", "03-21". */
export function chatTimeText(time: number, now = correctedNow()): string {
  if (!time) return '';
  const { day, clock, isNear } = pieces(time, now);
  return isNear ? `${day} ${clock}` : (day ?? clock);
}
