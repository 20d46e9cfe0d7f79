import { computed, type ReadonlySignal, signal } from '@preact/signals';
import { configurationOf } from '#core/appConfiguration';
import { sessionIdOf } from '#features/chat';
import { ConfigType } from '#proto/app/configuration_pb';
import type { Target } from './targets';

/** Whom something is for. Whoever stands in several lists is one, and ticked in all of them. */
export function createChoice(limit: ReadonlySignal<number> = mostAtOnce()) {
  const chosen = signal<ReadonlyMap<string, Target>>(new Map());

  /** As many as there is room for. False when that weren't all. */
  function add(targets: readonly Target[]): boolean {
    const next = new Map(chosen.peek());
    for (const target of targets) if (next.size < limit.peek()) next.set(sessionIdOf(target.peer), target);
    chosen.value = next;
    return targets.every(({ peer }) => next.has(sessionIdOf(peer)));
  }

  function remove(targets: readonly Target[]): void {
    const next = new Map(chosen.peek());
    for (const { peer } of targets) next.delete(sessionIdOf(peer));
    chosen.value = next;
  }

  return {
    limit,
    targets: computed((): readonly Target[] => [...chosen.value.values()]),
    has: ({ peer }: Target) => chosen.value.has(sessionIdOf(peer)),
    add,
    remove,
  };
}

export type Choice = ReturnType<typeof createChoice>;

const most = signal(99);
let isAsked = false;

/** To how many something can go at once, as the service tells it. */
function mostAtOnce(): ReadonlySignal<number> {
  if (!isAsked) {
    isAsked = true;
    void configurationOf(ConfigType.SHARE).then((answer) => {
      isAsked = answer !== undefined;
      most.value = answer?.shareConfig?.shareAmountLimit || most.peek();
    });
  }
  return most;
}
