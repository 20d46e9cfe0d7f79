import type { ReadonlySignal } from '@preact/signals';
import { type Scope, setScopedTimeout, watch } from '#core/scope';
import { keepScreenOn } from '#platform/wakeLock';
import type { MicSpace } from '#proto/channel/mic_space_pb';

const HOUR_MS = 3_600_000;

/** The screen stays on while the room is followed: for an hour after the last change of its seats. */
export function keepAwake(seats: ReadonlySignal<readonly MicSpace[]>, scope: Scope): void {
  let release: (() => void) | undefined;
  let cancel = () => {};
  const letGo = () => {
    release?.();
    release = undefined;
  };
  watch(scope, () => {
    if (!seats.value.length) return undefined;
    release ??= keepScreenOn();
    cancel();
    cancel = setScopedTimeout(scope, letGo, HOUR_MS);
    return undefined;
  });
  scope.own(letGo);
}
