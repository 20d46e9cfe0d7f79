/*
 * Checks the choice of the next announcement against a fixed time.
 */
import { create } from '@bufbuild/protobuf';
import { expect, test } from 'vitest';
import { OpenScreenAdMetaSchema } from '#proto/app/app_pb';
import { nextAnnouncement } from './announcements';

const NOW = 1_800_000_000_000;
const one = (priority: number, days: number) => create(OpenScreenAdMetaSchema, { priority, endAt: BigInt(NOW / 1000 + days * 86_400) });

// Turn 2 gives 3, since the second ended a day before `NOW`; turn 4 is past the last, so it starts
// again at 1.
test.each([
  [1, 1],
  [2, 3],
  [4, 1],
])('with turn %i the announcement of place %i follows, never one that is over', (turn, expected) => {
  expect(nextAnnouncement([one(1, 2), one(2, -1), one(3, 2)], turn, NOW)?.priority).toBe(expected);
  expect(nextAnnouncement([one(2, -1)], turn, NOW)).toBeUndefined();
});
