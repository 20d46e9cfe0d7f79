import type { ReadonlySignal } from '@preact/signals';
import { type Scope, watch } from '#core/scope';

/** Adds up for how long the own voice was heard. Each reading starts from zero. */
export function measureSpokenTime(level: ReadonlySignal<number>, scope: Scope): () => number {
  let spoken = 0;
  let since: number | undefined;
  const settle = (speaks: boolean) => {
    const now = Date.now();
    if (since !== undefined) spoken += now - since;
    since = speaks ? now : undefined;
  };
  watch(scope, () => {
    const speaks = level.value >= 1;
    if (speaks !== (since !== undefined)) settle(speaks);
  });
  return () => {
    settle(since !== undefined);
    const taken = spoken;
    spoken = 0;
    return taken;
  };
}
