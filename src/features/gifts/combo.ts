import { computed, signal, untracked } from '@preact/signals';
import { logInfo } from '#core/log';
import { type Scope, setScopedTimeout, watch } from '#core/scope';
import { isForeground } from '#platform/foreground';
import type { Gift } from '#proto/gift/gift_pb';

const WINDOW_MS = 5000;

export interface ComboStart {
  gift: Gift;
  receiver: bigint;
  isOwned: boolean;
  /** Gifts for each press. */
  perPress: number;
  /** Presses that the person can afford. */
  mostPresses: number;
  onPress: () => void;
  /** Sends all of them together. */
  send: (total: number) => void;
}
interface Combo extends ComboStart {
  presses: number;
}

/**
 * Gifts to one person are counted while the presses follow each other, and go out together five seconds after the last
 * one, or before the person changes what they give to whom, or goes.
 */
export function createCombo(scope: Scope) {
  const running = signal<Combo | undefined>(undefined);
  const total = computed(() => (running.value ? running.value.presses * running.value.perPress : 0));
  let stopWaiting = () => {};

  function flush(): void {
    stopWaiting();
    const combo = running.peek();
    if (!combo) return;
    const sum = total.peek();
    running.value = undefined;
    logInfo('gifts', `combo of gift ${combo.gift.giftId} ends: ${combo.presses} × ${combo.perPress}`);
    combo.send(sum);
  }
  // Who looks elsewhere may not come back, and has seen the gift go out already.
  watch(scope, () => {
    if (!isForeground.value) untracked(flush);
  });
  function waitForNext() {
    stopWaiting();
    stopWaiting = setScopedTimeout(scope, flush, WINDOW_MS);
  }

  return {
    running,
    total,
    flush,
    start(first: ComboStart): void {
      flush();
      running.value = { ...first, presses: 1 };
      first.onPress();
      waitForNext();
    },
    /** Counts one more press; false when the person can't afford it. */
    press(): boolean {
      const combo = running.peek();
      if (!combo || combo.presses >= combo.mostPresses) return false;
      running.value = { ...combo, presses: combo.presses + 1 };
      combo.onPress();
      waitForNext();
      return true;
    },
    continues: (giftId: bigint, perPress: number, receivers: readonly bigint[], isOwned: boolean): boolean => {
      const combo = running.peek();
      return (
        combo !== undefined &&
        combo.gift.giftId === giftId &&
        combo.perPress === perPress &&
        combo.isOwned === isOwned &&
        receivers.length === 1 &&
        combo.receiver === receivers[0]
      );
    },
  };
}

export type ComboModel = ReturnType<typeof createCombo>;
