import { useSignal } from '@preact/signals';
import type { ComponentChildren, RefObject } from 'preact';
import { useEffect, useRef } from 'preact/hooks';
import { Virtualizer } from 'virtua';
import { lookupMessage } from '#l10n';
import { jumpTo } from '#ui/motion';
import { ListBody } from './ListBody';
import { LoadingMark } from './LoadingMark';
import { PullRefresh } from './PullRefresh';
import type { ShownList } from './pagedList';
import { SafePart } from './SafePart';
import { EmptyStateView, LoadingView, NetworkErrorView } from './StatePlaceholder';
import { useComeback } from './useComeback';
import { useLowerEdge } from './useLowerEdge';

interface PullRefreshListProps<T> {
  list: ShownList<T>;
  /** Draws one item. */
  children: (item: T, index: number) => ComponentChildren;
  /** Stands above the items and scrolls with them. */
  header?: ComponentChildren;
  /** A row of 40 pixels under the header that stays in sight, `--pinned-at` below the upper edge. It needs a ground of its own. */
  pinned?: ComponentChildren;
  /** Stands in place of the items, for a tab of the pinned row that is no list. */
  instead?: ComponentChildren;
  /** What to show when nothing is there; an `EmptyStateView` with a text of your own as a rule. */
  empty?: ComponentChildren;
  /** About how high an item is: tells how many are drawn before the first one is measured. */
  itemSize?: number;
  /** Each new number brings the list back to its top. */
  toTop?: number;
  /** Begins at its first item, whatever stands above. */
  atItems?: boolean;
  class?: string;
}

const PINNED_HEIGHT = 40;
/** Where the size is known, these are drawn before anything is measured. */
const FIRST_ITEMS = 3;
/** For a bar that lies over the list. */
const ROOM_ABOVE = 120;
/** From further away, the way back would only be a blur. */
const LONGEST_SCROLL = 7500;

/**
 * A long list that loads by itself, refreshes when it is pulled, brings the next page before the end is in sight,
 * and says so when it is empty or could not be loaded. Only what is in view is in the document.
 */
export function PullRefreshList<T>(props: PullRefreshListProps<T>) {
  const { list, children, header, pinned, instead, empty, itemSize, toTop = 0, atItems = false, class: className } = props;
  const scroller = useRef<HTMLDivElement>(null);
  useEffect(() => {
    const element = scroller.current;
    if (!toTop || !element) return;
    if (element.scrollTop > LONGEST_SCROLL) jumpTo(element, 0);
    else element.scrollTo({ top: 0, behavior: 'smooth' });
  }, [toTop]);
  const items = list.items.value;
  const state = list.state.value;

  useEffect(() => {
    if (list.state.value === 'new') void list.refresh();
  }, [list]);

  useComeback(() => {
    if (!list.items.peek().length) return; // then the view in their place goes on
    if (list.state.peek() === 'failed') void list.refresh();
    else if (list.more.peek() === 'failed') void list.loadMore();
  });

  let stand: ComponentChildren = instead || null;
  if (!stand && !items.length) {
    if (state === 'failed') stand = <NetworkErrorView error={list.error.value} onRetry={list.refresh} />;
    else if (state === 'ready') stand = empty ?? <EmptyStateView />;
    else stand = <LoadingView />;
  }

  const top = useRef<HTMLDivElement>(null);
  const topEnd = useLowerEdge(top);
  if (stand && !instead) {
    // A little above the middle of the free space
    stand = (
      <div
        class="flex flex-col justify-center pb-[8cqh]"
        style={{ minHeight: `calc(100% - ${topEnd.value + (pinned ? PINNED_HEIGHT : 0)}px)` }}
      >
        {stand}
      </div>
    );
  }
  useStartAt(scroller, atItems && items.length > 0 ? topEnd.value : 0);

  return (
    <PullRefresh onRefresh={list.refresh} scroller={scroller} class={className}>
      <div ref={top}>{header}</div>
      {pinned && (
        <div class="sticky top-(--pinned-at,0px) z-10" style={{ height: PINNED_HEIGHT }}>
          {pinned}
        </div>
      )}
      {stand ?? (
        <>
          <Virtualizer
            data={items}
            scrollRef={scroller}
            startMargin={topEnd.value + (pinned ? PINNED_HEIGHT : 0)}
            itemSize={itemSize}
            ssrCount={itemSize && FIRST_ITEMS}
            as={ListBody}
            item="li"
          >
            {(item, index) => (
              <SafePart key={String(list.keyOf(item))} name="item of a list">
                {children(item, index)}
              </SafePart>
            )}
          </Virtualizer>
          <NextPage list={list} />
        </>
      )}
    </PullRefresh>
  );
}

/** Keeps a place in sight while what stands above it still grows, until the person moves the list. */
function useStartAt(scroller: RefObject<HTMLElement | null>, place: number) {
  const isMoved = useRef(false);
  useEffect(() => {
    const move = () => {
      isMoved.current = true;
    };
    for (const hand of ['touchstart', 'wheel', 'keydown']) scroller.current?.addEventListener(hand, move, { passive: true, once: true });
  }, []);
  useEffect(() => {
    if (place && !isMoved.current) scroller.current?.scrollTo({ top: place - ROOM_ABOVE });
  }, [place]);
}

/** The end of what is loaded: asks for the next page when it comes near the view. */
function NextPage<T>({ list }: { list: ShownList<T> }) {
  const line = useRef<HTMLDivElement>(null);
  const near = useSignal(false);
  const more = list.more.value;

  useEffect(() => {
    const observer = new IntersectionObserver(
      (entries) => {
        near.value = entries.at(-1)!.isIntersecting;
      },
      { root: line.current!.parentElement, rootMargin: '600px 0px' },
    );
    observer.observe(line.current!);
    return () => observer.disconnect();
  }, []);

  useEffect(() => {
    if (near.value && more === 'ready') void list.loadMore();
  }, [near.value, more, list.items.value]);

  return (
    <div ref={line} role="status" class="flex min-h-14 items-center justify-center gap-2 p-4 text-ink-quiet text-xs">
      {more === 'loading' && (
        <>
          <LoadingMark size={20} class="text-accent" />
          {lookupMessage('load_ing')}
        </>
      )}
      {more === 'failed' && (
        <button type="button" class="pressable touch-target" onClick={list.loadMore}>
          {lookupMessage('control_load_failed')} ·{' '}
          <span class="font-semibold text-ink">{lookupMessage('state_error_btn_refresh_text')}</span>
        </button>
      )}
      {more === 'end' && lookupMessage('order_list_bottom_no_more')}
    </div>
  );
}
