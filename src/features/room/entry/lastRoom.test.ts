/*
 * Notes a room, lets time pass or ends its scope, and checks whether enterLastRoom opens the
 * room's page.
 */
import { afterEach, beforeAll, expect, test, vi } from 'vitest';
import { openPages } from '#core/pages';
import { setPageDefinitions } from '#core/pages/navigation';
import { createScope } from '#core/scope';
import { ChannelType } from '#proto/core/enums_pb';
import type { RoomInfo } from '../ground/roomInfo';
import { enterLastRoom, rememberRoom } from './lastRoom';

beforeAll(() => setPageDefinitions(() => ({ look: () => ({ kind: 'page', draw: () => null }) })));
afterEach(() => void vi.useRealTimers());

test.each([
  ['long after a reload', 200, false, false],
  ['after leaving the room', 10, true, false],
  ['a moment after a reload', 10, false, true],
])('%s the way back opens: %i s, left %s → %s', async (_, seconds, isLeft, isOpened) => {
  // Timeouts stay real; only the clock and the intervals that rewrite the note are faked.
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval', 'Date'] });
  const scope = createScope('room');
  rememberRoom({ id: 12n, info: { type: ChannelType.PERSONAL } as RoomInfo, scope });
  if (isLeft) scope.end();
  // Moves the clock without firing the intervals, so the note keeps its old time: after 200 s it
  // is past the 180 s of FRESH_MS, after 10 s it still counts.
  vi.setSystemTime(Date.now() + seconds * 1000);
  enterLastRoom();
  await vi.dynamicImportSettled();
  expect(openPages.peek().map(({ name }) => name)).toEqual(isOpened ? ['channel_live'] : []);
});
