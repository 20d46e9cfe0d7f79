/*
 * Checks UTC times, escaped characters and the folding of long lines in the calendar text.
 */
import { expect, test } from 'vitest';
import { calendarText } from './calendar';

test('an event for a calendar', () => {
  const start = new Date('2026-12-31T20:00:00Z');
  const event = { id: '1-5', title: 'Vemo; 5V5, Classic', start, end: new Date('2026-12-31T20:40:00Z'), reminderMinutes: 10 };
  // Each é takes two bytes, so sixty make 120 and the description must fold.
  const lines = calendarText({ ...event, description: `${'é'.repeat(60)}\nbe there` }).split('\r\n');
  expect(lines).toEqual(expect.arrayContaining(['DTSTART:20261231T200000Z', 'SUMMARY:Vemo\\; 5V5\\, Classic', 'TRIGGER:-PT10M']));
  expect(Math.max(...lines.map((line) => new TextEncoder().encode(line).length))).toBeLessThanOrEqual(75);
  expect(lines.join('').replace(/ (?=é)/g, '')).toContain(`${'é'.repeat(60)}\\nbe there`);
});
