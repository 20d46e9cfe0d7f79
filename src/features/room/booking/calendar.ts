import { signal } from '@preact/signals';
import { lookupMessage } from '#l10n';
import { offerToCalendar } from '#platform/calendar';
import { clockTime } from './times';

const LASTS_MS = 15 * 60_000;
const REMINDER_MINUTES = 15;

/** "Play together at 20:00" */
export const roundName = (time: Date): string => lookupMessage('gang_up_booking_calendar_event_title', { time: clockTime(time) });

const kept = signal<ReadonlySet<number>>(new Set());

export const isInCalendar = (time: Date): boolean => kept.value.has(time.getTime());

/** Hands the next round to the phone's calendar, once, with however many it was agreed on. From there a link leads back to the room. */
export function keepInCalendar(time: Date, roomId: bigint): void {
  if (kept.peek().has(time.getTime())) return;
  kept.value = new Set(kept.peek()).add(time.getTime());
  const title = roundName(time);
  const end = new Date(time.getTime() + LASTS_MS);
  const description = `${location.origin}/#/channel_live?channel_id=${roomId}`;
  offerToCalendar({ id: `round-${time.getTime()}`, title, description, start: time, end, reminderMinutes: REMINDER_MINUTES });
}
