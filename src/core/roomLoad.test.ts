/*
 * Checks the load log of a room on a fake clock: numbers go in through the counting functions,
 * time is moved by hand, and the newest log line is compared with the expected text.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { recentLog } from './log';
import { countLoad, noteBannerBuilt, noteGiftSent, noteQueue, percentile, watchRoomLoad } from './roomLoad';
import { createScope } from './scope';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());
const lastLine = () => recentLog().at(-1)?.text;

test('a percentile is a value that was measured', () => {
  // Sorted, the values are 10, 20, 30, 40: 50 percent gives index 1.5, rounded to 2, so 30; 95
  // percent gives 2.85, rounded to 3, so 40.
  expect([50, 95].map((percent) => percentile([40, 10, 30, 20], percent))).toEqual([30, 40]);
  expect(percentile([], 50)).toBe(0);
});

test('what a room asks of the device is told every ten seconds and at the end', () => {
  const scope = createScope('room');
  watchRoomLoad(7n, scope);
  countLoad('bannerDrop', 3);
  noteQueue('msgList', 200);
  noteQueue('msgList', 120);
  noteGiftSent(90, 'lost');
  noteBannerBuilt(2.4, 300);
  vi.advanceTimersByTime(10_000);
  expect(lastLine()).toBe(
    '10s giftResult=0 charm=0 box=0 otherGift=0 bannerIn=0 bannerQ=0/0 bannerDrop=3 bannerKeepMine=0 ' +
      'bannerBuildN=1 p50=2 p95=2 max=2 htmlMax=300 isolateGapMs=10000 flyLowQ=0/0 flyHighQ=0/0 flyMerge=0 flyDrop=0 flyPlaying=0 ' +
      'msgList=200/120 msgTrim=0 luckyNotifyFlush=0 v2Ok=0 v2Fail=1 v2ElapsedP50=90 p95=90 deadline=1 ' +
      'comboDropQueued=0 comboDropInflight=0 panelSkipCannon=0 panelSkipSending=0',
  );
  vi.advanceTimersByTime(3_000);
  scope.end();
  // The peak starts again from the present length, hence 120/120 and no longer 200.
  expect(lastLine()).toMatch(/^leave .* bannerDrop=0 .* isolateGapMs=3000 .* msgList=120\/120 /);
});
