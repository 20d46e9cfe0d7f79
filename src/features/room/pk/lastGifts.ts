import type { ReadonlySignal } from '@preact/signals';
import { untracked } from '@preact/signals';
import { type Scope, watch } from '#core/scope';
import type { ComboModel } from '#features/gifts/combo';

interface Needed {
  pk: { secondsLeft: ReadonlySignal<number> };
  battle: { secondsLeft: ReadonlySignal<number> };
  gifts: { combo: Pick<ComboModel, 'running' | 'flush'> };
  scope: Scope;
}

/** Enough for a slow network */
const LAST_S = 3;
const isEnding = (seconds: number) => seconds > 0 && seconds <= LAST_S;

/** Gifts wait for the next press. In the last seconds of a PK they don't: they would come too late for their team. */
export function hurryLastGifts({ pk, battle, gifts, scope }: Needed): void {
  watch(scope, () => {
    const isLast = isEnding(pk.secondsLeft.value) || isEnding(battle.secondsLeft.value);
    if (isLast && gifts.combo.running.value) untracked(gifts.combo.flush);
  });
}
