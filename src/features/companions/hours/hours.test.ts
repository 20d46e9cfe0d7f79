/*
 * Checks that hours survive the way into UTC and back, with offsets that move the first day
 * backwards, keep it, or move it forwards.
 */
import { create } from '@bufbuild/protobuf';
import { expect, test } from 'vitest';
import { TimeTagSchema } from '#proto/game_accompany/skills_pb';
import { hoursIn, timeTagFor } from './hours';

test.each([
  ['Jakarta', -420, { days: [1], since: 60, until: 540 }, 'sunday', 18],
  ['Delhi', -330, { days: [1, 6], since: 540, until: 60 }, 'monday', 3],
  ['New York', 300, { days: [6], since: 1200, until: 1200 }, 'sunday', 1],
])('working hours in %s stay what they are, kept in UTC', (_place, toUtc, hours, firstDay, hour) => {
  const kept = create(TimeTagSchema, timeTagFor(hours, toUtc));
  // For Jakarta, 60 - 420 = -360 falls on the day before at minute 1080: Monday 01:00 becomes
  // Sunday 18:00.
  expect([kept.week.find(({ selected }) => selected)?.localizedWeekKey, kept.since?.hours]).toEqual([firstDay, hour]);
  expect(hoursIn(kept, toUtc)).toEqual(hours);
});
