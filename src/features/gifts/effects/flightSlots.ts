import type { Scope } from '#core/scope';

/** So many gifts are in the air at a time, in the whole app. */
const MOST = 10;
let flying = 0;
const waiting: (() => void)[] = [];

/** Waits for a free place in the air, in the order of asking. The place is free again with the returned call, or when the scope ends. */
export async function takeOff(scope: Scope): Promise<() => void> {
  if (flying < MOST) flying++;
  else await new Promise<void>((resolve) => waiting.push(resolve));
  return scope.own(() => {
    const next = waiting.shift();
    if (next) next();
    else flying--;
  });
}
