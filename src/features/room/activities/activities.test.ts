/*
 * Checks the address that a link opens with, when the small page is seen, and how long the tip
 * stays. The first two are tables run through functions that only compute from real protobuf
 * messages; the last builds the activities on a test ground and moves fake time.
 */
import { create } from '@bufbuild/protobuf';
import { signal } from '@preact/signals';
import { expect, test, vi } from 'vitest';
import { ChannelActivitySchema, ControlH5Attribute } from '#proto/channel/activities_pb';
import { MicMode } from '#proto/core/enums_pb';
import { createKind } from '../ground/kinds';
import type { RoomInfo } from '../ground/roomInfo';
import { createTestGround } from '../testing';
import { addressOf, createActivities, smallPageOf } from './activities';

const { REFRESH, POP_UP, APPEAR, DISAPPEAR } = ControlH5Attribute;

// APPEAR adds nothing to a link, while the other flags add their parameters in the order given.
// The mini game mode adds the tab as well, and the music room keeps its address even with both
// reasons to change it.
test.each([
  ['/page/', [APPEAR], MicMode.ENTERTAINMENT_MODE, '/page/'],
  ['/page/', [REFRESH, POP_UP], MicMode.ENTERTAINMENT_MODE, '/page/?refreshWebPage=1&leavedialog=1'],
  ['/page/?a=1', [REFRESH], MicMode.MINI_GAME_MODE, '/page/?a=1&refreshWebPage=1&tabId=301'],
  ['/music-room/', [REFRESH], MicMode.MINI_GAME_MODE, '/music-room/'],
])('%s with %j opens as it should', (url, controlH5Attribute, micMode, expected) => {
  const activity = create(ChannelActivitySchema, { content: { case: 'h5', value: { url, controlH5Attribute } } });
  // Only kind and tabId are read by addressOf, so this incomplete object is enough, and the cast
  // says so to the compiler.
  const info = { ...createKind(signal(micMode)), tabId: signal(301) } as unknown as RoomInfo;
  expect(addressOf(activity, { info })).toBe(expected);
});

// The last of APPEAR and DISAPPEAR decides, so the same two flags in the other order give the
// opposite result. With neither of them the page stays hidden.
test.each([
  ['/page/', [APPEAR, REFRESH], '/page/?refreshWebPage=1&channelid=7'],
  ['/page/?a=1', [DISAPPEAR, APPEAR], '/page/?a=1&channelid=7'],
  ['/page/', [APPEAR, DISAPPEAR], undefined],
  ['/page/', [REFRESH, POP_UP], undefined],
  ['', [APPEAR], undefined],
])('the small page %s with %j is seen or not', (url, controlH5Attribute, expected) => {
  const activity = create(ChannelActivitySchema, { content: { case: 'activity', value: { url, controlH5Attribute } } });
  expect(smallPageOf(activity, 7n)).toBe(expected);
});

test('what rewards teams get is told for ten seconds, whatever the person does meanwhile', () => {
  // Must come before showTip(), or its timeout would run on the real clock.
  vi.useFakeTimers();
  const { ground, scope } = createTestGround();
  const { isTipShown, showTip } = createActivities(ground);
  showTip();
  // 9,000 ms is still short of the ten seconds; the next 1,000 ms reach them exactly, and the
  // timeout hides the tip.
  vi.advanceTimersByTime(9_000);
  expect(isTipShown.value).toBe(true);
  vi.advanceTimersByTime(1_000);
  expect(isTipShown.value).toBe(false);
  scope.end();
  vi.useRealTimers();
});
