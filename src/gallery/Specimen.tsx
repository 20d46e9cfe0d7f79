import type { Signal } from '@preact/signals';
import type { ComponentChildren } from 'preact';

/** One control, or one state of it, with its name. */
export function Specimen({
  name,
  class: className = 'flex flex-wrap items-center gap-3',
  children,
}: {
  name: string;
  class?: string;
  children: ComponentChildren;
}) {
  return (
    <section class="flex flex-col gap-2 px-4 py-3">
      <h2 class="text-ink-quiet text-xs">{name}</h2>
      <div class={className}>{children}</div>
    </section>
  );
}

/** A handler that sets a signal. */
export const set =
  <T,>(target: Signal<T>, value: T) =>
  () => {
    target.value = value;
  };

export const wait = (ms: number) => new Promise<void>((resolve) => setTimeout(resolve, ms));
export async function fail() {
  await wait(800);
  throw new Error('A failure to look at');
}
