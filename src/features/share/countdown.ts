import { signal } from '@preact/signals';
import { secondsUntil } from '#core/countdown';
import { appScope, sessionScope } from '#core/session';
import type { ShareContent } from './content';

const REST_MS = 60_000;

/** To whom the person has sent what kind of thing, and until when no other such goes there. Outlives every sheet. */
const rests = signal<ReadonlyMap<string, number>>(new Map());
const untilLast = secondsUntil(() => Math.max(0, ...rests.value.values()), appScope);

export function startRest(kind: ShareContent['kind'], target: string): void {
  if (!rests.peek().size)
    sessionScope().own(() => {
      rests.value = new Map();
    });
  rests.value = new Map(rests.peek()).set(`${kind} ${target}`, Date.now() + REST_MS);
}

/** For how many more seconds nothing of a kind goes to somebody, for a view that counts them down; 0 when it can be sent. */
export function restOf(kind: ShareContent['kind'], target: string): number {
  const left = (rests.value.get(`${kind} ${target}`) ?? 0) - Date.now();
  return untilLast.value && left > 0 ? Math.max(1, Math.round(left / 1000)) : 0;
}
