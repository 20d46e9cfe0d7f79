import { saveFile } from './saveFile';

export interface CalendarEvent {
  /** The same event again takes the place of the first one. */
  id: string;
  title: string;
  description: string;
  start: Date;
  end: Date;
  /** How long before the start the calendar reminds. */
  reminderMinutes: number;
}

/** "20261231T200000Z" */
const momentText = (date: Date) => date.toISOString().replace(/[-:]|\.\d+/g, '');
const escaped = (text: string) => text.replace(/[\\;,]/g, '\\$&').replace(/\r?\n/g, '\\n');

/** No line may be longer than 75 bytes; what goes on begins with a blank. */
function folded(line: string): string {
  const bytes = (text: string) => new TextEncoder().encode(text).length;
  const lines = [''];
  for (const letter of line) {
    if (bytes(lines.at(-1)! + letter) > 75) lines.push(' ');
    lines[lines.length - 1] += letter;
  }
  return lines.join('\r\n');
}

/** An event as every calendar reads it. */
export function calendarText({ id, title, description, start, end, reminderMinutes }: CalendarEvent, now = new Date()): string {
  const lines = [
    'BEGIN:VCALENDAR',
    'VERSION:2.0',
    'PRODID:-//Vemo//Vemo//EN',
    'BEGIN:VEVENT',
    `UID:${escaped(id)}`,
    `DTSTAMP:${momentText(now)}`,
    `DTSTART:${momentText(start)}`,
    `DTEND:${momentText(end)}`,
    `SUMMARY:${escaped(title)}`,
    `DESCRIPTION:${escaped(description)}`,
    'BEGIN:VALARM',
    'ACTION:DISPLAY',
    `DESCRIPTION:${escaped(title)}`,
    `TRIGGER:-PT${reminderMinutes}M`,
    'END:VALARM',
    'END:VEVENT',
    'END:VCALENDAR',
    '',
  ];
  return lines.map(folded).join('\r\n');
}

/** Hands the event to the phone, whose calendar offers to keep it. A page can't write into a calendar by itself. */
export function offerToCalendar(event: CalendarEvent): void {
  saveFile(new Blob([calendarText(event)], { type: 'text/calendar' }), 'vemo.ics');
}
