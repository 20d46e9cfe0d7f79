import { type ReadonlySignal, signal } from '@preact/signals';
import { type Scope, setScopedTimeout, watch } from './scope';

const TYPING_MS = 200;

/** What is found for the text of a search field, once the person pauses; nothing while the field is empty. */
export function followKeyword<T>(
  keyword: ReadonlySignal<string>,
  search: (keyword: string) => Promise<T | undefined>,
  scope: Scope,
): ReadonlySignal<T | undefined> {
  const found = signal<T | undefined>(undefined);
  watch(scope, () => {
    const text = keyword.value.trim();
    if (!text) {
      found.value = undefined;
      return;
    }
    return setScopedTimeout(
      scope,
      async () => {
        const answer = await search(text);
        if (text === keyword.peek().trim()) found.value = answer; // one that failed leaves nothing of the last
      },
      TYPING_MS,
    );
  });
  return found;
}
