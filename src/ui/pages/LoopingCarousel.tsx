import { useSignal } from '@preact/signals';
import type { ComponentChildren } from 'preact';
import { useEffect, useLayoutEffect, useRef } from 'preact/hooks';
import { wantsStillness } from '#ui/motion';
import { VisibilityWatch } from '#ui/tell/VisibilityWatch';
import { PageDots } from './PageDots';

/** So many rounds lie before the first item; after the last one the strip grows. */
const ROUNDS_BACK = 100;

interface LoopingCarouselProps<T> {
  items: readonly T[];
  /** Draws one item, which gets the whole width. */
  children: (item: T, index: number) => ComponentChildren;
  /** What is shown here, for screen readers */
  label: string;
  /** Turns to the next item by itself after so many milliseconds; 0 never. */
  interval?: number;
  /** Marks the place with dots on the pictures; where they stand, if not at the bottom. */
  dots?: boolean | string;
  class?: string;
}

/**
 * Banners that can be swiped on and on: after the last comes the first. They turn by themselves while nobody
 * touches, points at or has moved the focus into them.
 */
export function LoopingCarousel<T>(props: LoopingCarouselProps<T>) {
  const { items, children, label, interval = 3000, dots, class: className = '' } = props;
  const strip = useRef<HTMLDivElement>(null);
  const held = useSignal(false);
  const visible = useSignal(false);
  const count = items.length;
  const loops = count > 1;
  const first = loops ? ROUNDS_BACK * count : 0;
  const shown = useSignal(first);

  // Each item stands in the place nearest to what is shown, so there is a next one on both sides. Two need copies for that.
  const drawn = count === 2 ? 4 : count;
  const placeOf = (tile: number) => (loops ? tile + Math.round((shown.value - tile) / drawn) * drawn : tile);

  const shownPlace = () => Math.round(Math.abs(strip.current!.scrollLeft) / Math.max(strip.current!.clientWidth, 1));
  function show(place: number, behavior: ScrollBehavior) {
    const element = strip.current!;
    const towardsEnd = getComputedStyle(element).direction === 'rtl' ? -1 : 1;
    element.scrollTo({ left: place * element.clientWidth * towardsEnd, behavior });
  }

  useLayoutEffect(() => {
    shown.value = first;
    show(first, 'instant');
  }, [count]);

  function follow() {
    if (strip.current) shown.value = shownPlace(); // a scroll may end after the page has closed
  }

  const turns = loops && interval > 0 && visible.value && !held.value;
  useEffect(() => {
    if (!turns || wantsStillness()) return;
    const timer = setInterval(() => {
      if (!document.hidden) show(shownPlace() + 1, 'smooth');
    }, interval);
    return () => clearInterval(timer);
  }, [turns, interval]);

  const hold = () => {
    held.value = true;
  };
  const release = () => {
    held.value = false;
  };

  return (
    <VisibilityWatch
      class={`relative min-w-0 ${className}`}
      onChange={(next) => {
        visible.value = next;
      }}
    >
      <section
        aria-roledescription="carousel"
        aria-label={label}
        onTouchStart={hold}
        onTouchEnd={release}
        onTouchCancel={release}
        onPointerEnter={(event) => event.pointerType === 'mouse' && hold()}
        onPointerLeave={(event) => event.pointerType === 'mouse' && release()}
        onFocusIn={hold}
        onFocusOut={release}
      >
        <div ref={strip} class="scrollbar-none grid snap-x snap-mandatory overflow-x-auto overscroll-x-contain" onScroll={follow}>
          {Array.from({ length: drawn }, (_, tile) => (
            <div
              key={tile}
              class="relative col-start-1 row-start-1 min-w-0 snap-start snap-always"
              style={{ insetInlineStart: `${placeOf(tile) * 100}%` }}
              inert={tile >= count && placeOf(tile) !== shown.value}
            >
              {children(items[tile % count]!, tile % count)}
            </div>
          ))}
        </div>
      </section>
      {dots && loops && (
        <PageDots count={count} current={shown.value % count} class={`absolute inset-x-0 ${dots === true ? 'bottom-2' : dots}`} />
      )}
    </VisibilityWatch>
  );
}
