import { signal } from '@preact/signals';
import { watch } from '#core/scope';
import { leaveInPeaceWhile } from '#ui/overlay/occupied';
import type { Parts } from './room';

/** What can fill the screen of a room for a while, in the order of their turns, and whether it has something to show. */
const kinds = {
  gift: ({ gifts }: Parts) => gifts.effects.large.playing.value.length > 0,
  battle: ({ battle }: Parts) => battle.celebration.value !== undefined,
  box: ({ boxes }: Parts) => boxes.opening.value !== undefined,
  ride: ({ entrances }: Parts) => entrances.current.value !== undefined,
} as const;
type Moment = keyof typeof kinds;
const order = Object.keys(kinds) as Moment[];

/** Lets one thing fill the screen at a time, to its end: the others wait, and so do sheets and dialogs that come by themselves. */
export function createMoments(parts: Parts) {
  const { scope } = parts;
  const current = signal<Moment | undefined>();
  watch(scope, () => {
    const waiting = order.filter((kind) => kinds[kind](parts));
    const now = current.peek();
    if (!now || !waiting.includes(now)) current.value = waiting[0];
  });
  leaveInPeaceWhile(() => current.peek() !== undefined, scope);
  return { current };
}
