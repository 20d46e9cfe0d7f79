import { useSignal } from '@preact/signals';
import type { ComponentChildren } from 'preact';
import { useLayoutEffect, useRef } from 'preact/hooks';
import { PageDots } from './PageDots';

const PER_PAGE = 8;

interface GridPagesProps<Item> {
  items: readonly Item[];
  /** Draws one, with its key. */
  draw: (item: Item) => ComponentChildren;
  /** The place of the item whose page is shown first */
  start?: number;
  /** The rows and gaps of each page */
  rows: string;
}

/** Two rows of four to a page; pages are swiped. */
export function GridPages<Item>({ items, draw, start = 0, rows }: GridPagesProps<Item>) {
  const strip = useRef<HTMLDivElement>(null);
  const page = useSignal(0);
  const pages = Array.from({ length: Math.ceil(items.length / PER_PAGE) }, (_, index) =>
    items.slice(index * PER_PAGE, (index + 1) * PER_PAGE),
  );
  useLayoutEffect(() => {
    strip.current?.children[Math.floor(Math.max(start, 0) / PER_PAGE)]?.scrollIntoView({ behavior: 'instant', block: 'nearest' });
  }, []);
  return (
    <>
      <div
        ref={strip}
        class="scrollbar-none flex min-h-0 w-full snap-x snap-mandatory overflow-auto"
        onScroll={({ currentTarget: { scrollLeft, clientWidth } }) => {
          page.value = Math.round(Math.abs(scrollLeft) / clientWidth);
        }}
      >
        {pages.map((shown, index) => (
          <div key={index} class={`grid w-full shrink-0 snap-start grid-cols-4 content-start ${rows}`}>
            {shown.map(draw)}
          </div>
        ))}
      </div>
      {pages.length > 1 && <PageDots count={pages.length} current={page.value} class="mt-auto pb-1" />}
    </>
  );
}
