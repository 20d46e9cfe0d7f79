import type { ReadonlySignal } from '@preact/signals';

/** Who listens needs time for each thing. */
const PAUSE_MS = 2000;
/** What comes in the meantime is told together, but no more than this: the latest. */
const MOST = 3;

/**
 * Tells in words what comes new into a list, each thing once and in its order. Silent are what was there before, what is put
 * above it, such as older pages, and what has no words. Returns how to stop.
 */
export function tellNews<Item extends { readonly key: string | number }>(
  items: ReadonlySignal<readonly Item[]>,
  wordsOf: (item: Item) => string | undefined,
  tell: (words: readonly string[]) => void,
): () => void {
  let known = new Set<Item['key']>();
  let waiting: string[] = [];
  let pause: ReturnType<typeof setTimeout> | undefined;

  function next() {
    pause = undefined;
    if (!waiting.length) return;
    tell(waiting);
    waiting = [];
    pause = setTimeout(next, PAUSE_MS);
  }

  const stop = items.subscribe((all) => {
    const before = known;
    known = new Set(all.map(({ key }) => key));
    const from = all.findIndex(({ key }) => before.has(key));
    const news = before.size ? all.slice(from + 1).filter(({ key }) => !before.has(key)) : [];
    if (!news.length) return;
    waiting = [...waiting, ...news.flatMap((item) => wordsOf(item) || [])].slice(-MOST);
    if (!pause) next();
  });
  return () => {
    stop();
    clearTimeout(pause);
  };
}
