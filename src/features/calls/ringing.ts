import { logInfo } from '#core/log';
import { type Scope, setScopedInterval } from '#core/scope';
import { type Melody, playMelody } from '#platform/ringTone';
import { canVibrate, vibrate } from '#platform/vibrate';

const RING_S = 3;
const VIBRATE_MS = 500;
const PAUSE_MS = 1000;

// Two calls of a friendly bird, a fourth apart.
const ring: Melody = [659, 880, 1175, 880, 659, 880, 1175].map((pitch, index) => [pitch, index * 0.18, 0.7] as const);
const tips: Melody = [
  [880, 0, 0.4],
  [1319, 0.14, 0.8],
];

/** Rings and shakes the phone until the scope ends. */
export function ringUntil(scope: Scope): void {
  scope.own(playMelody(ring, RING_S));
  if (!canVibrate()) {
    logInfo('call', '设备不支持振动');
    return;
  }
  vibrate(VIBRATE_MS);
  setScopedInterval(scope, () => vibrate(VIBRATE_MS), VIBRATE_MS + PAUSE_MS);
}

/** Says quietly that there is somebody to call. */
export function chime(scope: Scope): void {
  scope.own(playMelody(tips, 60));
  if (canVibrate()) vibrate([VIBRATE_MS, PAUSE_MS, VIBRATE_MS, PAUSE_MS, VIBRATE_MS]);
}
