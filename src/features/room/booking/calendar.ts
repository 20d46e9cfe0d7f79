import { lookupMessage } from '#l10n';
import { offerToCalendar } from '#platform/calendar';
import { clockTime } from './times';

const LASTS_MS = 15 * 60_000;
const REMINDER_MINUTES = 15;

/** "Play together at 20:00" */
export const roundName = (time: Date): string => lookupMessage('gang_up_booking_calendar_event_title', { time: clockTime(time) });

/** Hands the next round to the phone's calendar. Agreeing on the same time with somebody else makes no second entry of it. */
export function keepInCalendar(time: Date): void {
  const title = roundName(time);
  const end = new Date(time.getTime() + LASTS_MS);
  offerToCalendar({ id: `round-${time.getTime()}`, title, description: title, start: time, end, reminderMinutes: REMINDER_MINUTES });
}
