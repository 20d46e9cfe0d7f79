import { useSignal } from '@preact/signals';
import type { ComponentChildren } from 'preact';
import { useEffect, useLayoutEffect, useRef } from 'preact/hooks';
import { wantsStillness } from './motion';
import { PageDots } from './PageDots';
import { VisibilityWatch } from './VisibilityWatch';

const SETTLED_AFTER_MS = 120;

interface LoopingCarouselProps<T> {
  items: readonly T[];
  /** Draws one item, which gets the whole width. */
  children: (item: T, index: number) => ComponentChildren;
  /** What is shown here, for screen readers */
  label: string;
  /** Turns to the next item by itself after so many milliseconds; 0 never. */
  interval?: number;
  /** Marks the place with dots on the pictures. */
  dots?: boolean;
  onIndexChange?: (index: number) => void;
  class?: string;
}

/**
 * Banners that can be swiped on and on: after the last comes the first. They turn by themselves while nobody
 * touches, points at or has moved the focus into them.
 */
export function LoopingCarousel<T>(props: LoopingCarouselProps<T>) {
  const { items, children, label, interval = 3000, dots, onIndexChange, class: className = '' } = props;
  const strip = useRef<HTMLDivElement>(null);
  const index = useSignal(0);
  const held = useSignal(false);
  const isPressed = useRef(false);
  const visible = useSignal(false);
  const count = items.length;
  const loops = count > 1;

  // The last item also stands before the first, and the first after the last.
  const pages = loops ? [count - 1, ...items.keys(), 0] : [...items.keys()];

  const shownPage = () => Math.round(Math.abs(strip.current!.scrollLeft) / Math.max(strip.current!.clientWidth, 1));
  function showPage(page: number, behavior: ScrollBehavior) {
    const element = strip.current!;
    const towardsEnd = getComputedStyle(element).direction === 'rtl' ? -1 : 1;
    element.scrollTo({ left: page * element.clientWidth * towardsEnd, behavior });
  }

  useLayoutEffect(() => {
    if (loops) showPage(1, 'instant');
  }, [count]);

  const settling = useRef<ReturnType<typeof setTimeout>>(undefined);
  useEffect(() => () => clearTimeout(settling.current), []);
  function follow() {
    if (!strip.current) return; // what has just gone loses the focus last
    const next = pages[shownPage()] ?? 0;
    if (next !== index.value) {
      index.value = next;
      onIndexChange?.(next);
    }
    clearTimeout(settling.current);
    settling.current = setTimeout(() => !isPressed.current && goRound(), SETTLED_AFTER_MS);
  }
  /** From the copy of an item, beyond which nothing lies, to the item itself. */
  function goRound() {
    const page = shownPage();
    if (loops && (page === 0 || page === count + 1)) showPage(page ? 1 : count, 'instant');
  }

  const turns = loops && interval > 0 && visible.value && !held.value;
  useEffect(() => {
    if (!turns || wantsStillness()) return;
    const timer = setInterval(() => {
      if (!document.hidden) showPage(shownPage() + 1, 'smooth');
    }, interval);
    return () => clearInterval(timer);
  }, [turns, interval]);

  const hold = () => {
    held.value = true;
  };
  const release = () => {
    held.value = false;
  };
  const press = () => {
    goRound(); // whoever swipes quickly doesn't wait until it has settled
    isPressed.current = true;
    hold();
  };
  const letGo = () => {
    isPressed.current = false;
    follow();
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
        onTouchStart={press}
        onTouchEnd={() => [letGo(), release()]}
        onTouchCancel={() => [letGo(), release()]}
        onPointerDown={(event) => event.pointerType === 'mouse' && press()}
        onPointerUp={(event) => event.pointerType === 'mouse' && letGo()}
        onPointerEnter={(event) => event.pointerType === 'mouse' && hold()}
        onPointerLeave={(event) => event.pointerType === 'mouse' && release()}
        onFocusIn={hold}
        onFocusOut={release}
      >
        <div ref={strip} class="scrollbar-none flex snap-x snap-mandatory overflow-x-auto overscroll-x-contain" onScroll={follow}>
          {pages.map((item, page) => (
            <div key={page} class="w-full shrink-0 snap-start snap-always" inert={loops && (page === 0 || page === count + 1)}>
              {children(items[item]!, item)}
            </div>
          ))}
        </div>
      </section>
      {dots && loops && <PageDots count={count} current={index.value} class="absolute inset-x-0 bottom-2" />}
    </VisibilityWatch>
  );
}
