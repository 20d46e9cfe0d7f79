/*
 * Gathers numbers about how busy a room keeps the device and writes them to the log, one line per
 * interval. Other code reports through the counting and noting functions, which only change the
 * state of this module. Watching a room clears that state, logs the limits of the device once, and
 * then formats and resets the numbers every ten seconds and when the scope ends. The state exists
 * once, so the numbers belong to one room only while a single scope is watched.
 */
import { deviceMemoryMb } from '#platform/device';
import { logInfo } from './log';
import { deviceTiers, isSlowDevice, performanceLimits, tierFor } from './performance';
import { type Scope, setScopedInterval } from './scope';

const TAG = 'RoomPerf';
const SAMPLE_MS = 10_000;
/**
 * A sample is due every 10 s, so a gap above 15 s means that the timer came more than 5 s late.
 */
const STALL_MS = 15_000;
const SAMPLES_KEPT = 256;
const LINES_KEPT = 300;

const noCounts = {
  giftResult: 0,
  charm: 0,
  box: 0,
  otherGift: 0,
  bannerIn: 0,
  bannerDrop: 0,
  bannerKeepMine: 0,
  flyMerge: 0,
  flyDrop: 0,
  msgTrim: 0,
  luckyNotifyFlush: 0,
  v2Ok: 0,
  v2Fail: 0,
  deadline: 0,
  comboDropQueued: 0,
  comboDropInflight: 0,
  panelSkipCannon: 0,
  panelSkipSending: 0,
};
const queues = { bannerQ: { peak: 0, now: 0 }, flyLowQ: { peak: 0, now: 0 }, flyHighQ: { peak: 0, now: 0 }, msgList: { peak: 0, now: 0 } };
const playing = [0, 0];
let counts = { ...noCounts };
let giftTimes: number[] = [];
let bannerTimes: number[] = [];
let longestBanner = 0;
let sampledAt = 0;

/** Counts one of the things that make a room heavy: gifts, banners, lines. */
export function countLoad(what: keyof typeof noCounts, by = 1): void {
  counts[what] += by;
}

export function noteQueue(queue: keyof typeof queues, length: number): void {
  queues[queue].now = length;
  queues[queue].peak = Math.max(queues[queue].peak, length);
}

/** How many gift animations play in each of the two lanes. */
export function notePlaying(lane: 0 | 1, animations: number): void {
  playing[lane] = animations;
}

function keep(times: number[], ms: number) {
  // Once 256 times are held, further ones are dropped until the next reset, so bannerBuildN stops
  // at 256 as well. Negative times and NaN fail the comparison and are left out.
  if (ms >= 0 && times.length < SAMPLES_KEPT) times.push(ms);
}

export function noteGiftSent(ms: number, result: 'sent' | 'refused' | 'lost'): void {
  keep(giftTimes, ms);
  countLoad(result === 'sent' ? 'v2Ok' : 'v2Fail');
  // A lost answer counts twice, in v2Fail and in deadline; a refused one only in v2Fail.
  if (result === 'lost') countLoad('deadline');
}

/** How long it took to put together what a banner says, and how long that is. */
export function noteBannerBuilt(ms: number, length: number): void {
  keep(bannerTimes, ms);
  longestBanner = Math.max(longestBanner, length);
}

export function percentile(times: readonly number[], percent: number): number {
  const sorted = [...times].sort((one, other) => one - other);
  // Takes the nearest measured value and does not interpolate. An empty list has nothing at the
  // computed index, which gives 0.
  return sorted[Math.round((percent / 100) * (sorted.length - 1))] ?? 0;
}

function reset() {
  counts = { ...noCounts };
  // Queues outlive the interval, so the peak restarts at the present length and not at 0: 200/120
  // is followed by 120/120 if nothing changes.
  for (const queue of Object.values(queues)) queue.peak = queue.now;
  giftTimes = [];
  bannerTimes = [];
  longestBanner = 0;
}

function sample(reason: '10s' | 'leave') {
  const now = Date.now();
  const gap = now - sampledAt;
  sampledAt = now;
  if (gap > STALL_MS) logInfo(TAG, `isolateStall isolateGapMs=${gap}`);
  const count = (...names: (keyof typeof noCounts)[]) => names.map((name) => `${name}=${counts[name]}`).join(' ');
  const queue = (name: keyof typeof queues) => `${name}=${queues[name].peak}/${queues[name].now}`;
  const times = (list: readonly number[]) => `p50=${Math.round(percentile(list, 50))} p95=${Math.round(percentile(list, 95))}`;
  logInfo(
    TAG,
    [
      reason,
      count('giftResult', 'charm', 'box', 'otherGift', 'bannerIn'),
      queue('bannerQ'),
      count('bannerDrop', 'bannerKeepMine'),
      `bannerBuildN=${bannerTimes.length} ${times(bannerTimes)} max=${Math.round(Math.max(0, ...bannerTimes))} htmlMax=${longestBanner}`,
      `isolateGapMs=${gap}`,
      queue('flyLowQ'),
      queue('flyHighQ'),
      count('flyMerge', 'flyDrop'),
      `flyPlaying=${playing[0]! + playing[1]!}`,
      queue('msgList'),
      count('msgTrim', 'luckyNotifyFlush', 'v2Ok', 'v2Fail'),
      `v2Elapsed${times(giftTimes).replace('p50', 'P50')}`,
      count('deadline', 'comboDropQueued', 'comboDropInflight', 'panelSkipCannon', 'panelSkipSending'),
    ].join(' '),
  );
  reset();
}

/** Logs every ten seconds, and when the person leaves, how much the room asked of the device. */
export function watchRoomLoad(roomId: bigint, scope: Scope): void {
  reset();
  // Without this the first gap would be measured from the previous room, or from 0, and could be
  // logged as a stall.
  sampledAt = Date.now();
  const tier = (isSlow: boolean) => tierFor(deviceTiers.peek(), deviceMemoryMb, isSlow)?.tierName;
  const limits = performanceLimits.peek();
  logInfo(
    TAG,
    `session channelId=${roomId} ramMb=${deviceMemoryMb ?? 'unknown'} ramTier=${tier(false)} tier=${tier(isSlowDevice)} mode=${isSlowDevice ? 'low' : 'high'} ` +
      `flyConcurrent=${limits.roomEffectPlayMaxItems} giftQ=${limits.roomGiftQueueCapLow}/${limits.roomGiftQueueCapHigh} ` +
      `bannerCap=${limits.worldFlutterQueueCap} msgCap=${LINES_KEPT} throttleMs=${limits.roomMsgNotifyThrottleMs}`,
  );
  scope.own(() => sample('leave'));
  setScopedInterval(scope, () => sample('10s'), SAMPLE_MS);
}
