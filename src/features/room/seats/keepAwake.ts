import { setScopedTimeout, watch } from '#core/scope';
import { keepScreenOn } from '#platform/wakeLock';
import type { Ground } from '../ground/ground';

const WITH_SEATS_MS = 3_600_000;
const WITHOUT_SEATS_MS = 600_000;

/** The screen stays on while the room is followed: for an hour after the last change of its seats. */
export function keepAwake({ seats, scope }: Pick<Ground, 'seats' | 'scope'>): void {
  let release: (() => void) | undefined;
  let cancel = () => {};
  const letGo = () => {
    release?.();
    release = undefined;
  };
  watch(scope, () => {
    const ms = seats.all.value.length ? WITH_SEATS_MS : WITHOUT_SEATS_MS;
    release ??= keepScreenOn();
    cancel();
    cancel = setScopedTimeout(scope, letGo, ms);
  });
  scope.own(letGo);
}
