import { signal } from '@preact/signals';

const SECONDS = 60;

/** To whom something was just sent, and for how many seconds the button rests. Outlives every sheet. */
export const secondsLeft = signal<ReadonlyMap<string, number>>(new Map());
let timer: ReturnType<typeof setInterval> | undefined;

export function startCountdown(target: string): void {
  secondsLeft.value = new Map(secondsLeft.peek()).set(target, SECONDS);
  timer ??= setInterval(tick, 1000);
}

function tick() {
  secondsLeft.value = new Map([...secondsLeft.peek()].flatMap(([target, left]) => (left > 1 ? [[target, left - 1]] : [])));
  if (secondsLeft.peek().size) return;
  clearInterval(timer);
  timer = undefined;
}
