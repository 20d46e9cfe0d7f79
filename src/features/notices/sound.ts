import { setScopedTimeout } from '#core/scope';
import { appScope } from '#core/session';
import { currentCall } from '#features/calls/currentCall';
import { currentRoomId } from '#features/room';
import { type Melody, playOnce } from '#platform/ringTone';
import { canVibrate, vibrate } from '#platform/vibrate';
import { wantsWay } from './wanted';

/** Two drops of water */
const melody: Melody = [
  [1175, 0, 0.25],
  [1568, 0.09, 0.5],
];
const LENGTH_MS = 1000;
/** A burst of news is one ring. */
const QUIET_MS = 10_000;
const SHAKE_MS = 500;

let quietUntil = 0;

/** Lets the phone sound and shake for news, as far as the person wants it; once for all that comes together. */
export function soundNews(): void {
  if (Date.now() < quietUntil) return;
  quietUntil = Date.now() + LENGTH_MS + QUIET_MS;
  const isListening = currentRoomId.peek() !== 0n || currentCall.peek() !== undefined; // to people, who go first
  const stop = wantsWay('sound') && !isListening ? playOnce(melody) : () => {};
  if (wantsWay('vibration') && canVibrate()) vibrate(SHAKE_MS);
  setScopedTimeout(appScope, stop, LENGTH_MS);
}
