import type { ReadonlySignal } from '@preact/signals';
import { useEffect, useRef } from 'preact/hooks';
import { tellNews } from './tellNews';

interface SpokenNewsProps<Item> {
  /** Always the same signal, oldest first */
  items: ReadonlySignal<readonly Item[]>;
  wordsOf: (item: Item) => string | undefined;
}

/**
 * Reads out what comes new into a list, to who doesn't see it. The list itself is no live region, for it also changes when
 * one scrolls. The words lie in a closed root: whoever looks for a text in the document finds it once.
 */
export function SpokenNews<Item extends { readonly key: string | number }>({ items, wordsOf }: SpokenNewsProps<Item>) {
  const place = useRef<HTMLDivElement>(null);
  const region = useRef<HTMLElement>(undefined);
  useEffect(() => {
    if (!region.current) {
      region.current = document.createElement('div');
      region.current.ariaLive = 'polite';
      place.current!.attachShadow({ mode: 'closed' }).append(region.current);
    }
    const { current: live } = region;
    const line = (words: string) => Object.assign(document.createElement('p'), { textContent: words });
    return tellNews(items, wordsOf, (words) => live.replaceChildren(...words.map(line)));
  }, [items]);
  return <div ref={place} class="sr-only" />;
}
