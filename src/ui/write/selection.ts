import { signal } from '@preact/signals';

export const MOST_CHOICES = 5;

/** Some of many things, by their ids. One whose id ends with "_unlimited" stands for all, and alone. */
export function createSelection(initial: readonly string[]) {
  const chosen = signal(initial);

  /** Answers false when there is no room for one more. */
  function toggle(id: string): boolean {
    if (!id) return true;
    const now = chosen.peek();
    const isAll = (other: string) => other.endsWith('_unlimited');
    if (now.includes(id)) chosen.value = now.filter((other) => other !== id && (isAll(id) || !isAll(other)));
    else if (isAll(id)) chosen.value = [id];
    else {
      const others = now.filter((other) => !isAll(other));
      if (others.length >= MOST_CHOICES) return false;
      chosen.value = [...others, id];
    }
    return true;
  }

  return { chosen, toggle };
}
