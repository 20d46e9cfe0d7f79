import type { ComponentChildren } from 'preact';
import { useLayoutEffect, useRef } from 'preact/hooks';
import { panelId, type TabController, tabId } from './tabs';

interface BadgeTabPageViewProps {
  controller: TabController;
  /** One function for each tab. A page is built when it first comes into view, and stays as it is after that. */
  pages: readonly (() => ComponentChildren)[];
  class?: string;
}

/** The pages of a tab bar, side by side: a swipe moves to the next. Each scrolls on its own. */
export function BadgeTabPageView({ controller, pages, class: className = '' }: BadgeTabPageViewProps) {
  const { index, drag } = controller;
  const strip = useRef<HTMLDivElement>(null);
  /** The page that a tap has sent the strip to; what it passes on its way is not the person's choice. */
  const target = useRef<number | undefined>(undefined);
  /** The person moves the strip. Browsers do too, when they bring something into view, which is nobody's choice. */
  const isMoved = useRef(false);
  const isHeld = useRef(false);
  const built = useRef(new Set<number>());
  const chosen = index.value;

  const shown = () => Math.abs(strip.current!.scrollLeft) / Math.max(strip.current!.clientWidth, 1);

  function goTo(page: number, behavior: ScrollBehavior) {
    const element = strip.current!;
    target.current = page;
    const towardsEnd = getComputedStyle(element).direction === 'rtl' ? -1 : 1;
    element.scrollTo({ left: page * element.clientWidth * towardsEnd, behavior });
  }

  const first = useRef(true);
  useLayoutEffect(() => {
    if (Math.round(shown()) !== chosen) goTo(chosen, first.current ? 'instant' : 'auto');
  }, [chosen]);
  useLayoutEffect(() => {
    first.current = false;
  }, []);

  function follow(event: Event) {
    if (event.target !== strip.current) return;
    const position = shown();
    if (target.current !== undefined) {
      if (Math.abs(position - target.current) < 0.01) target.current = undefined;
      return;
    }
    if (!isMoved.current) return goTo(chosen, 'instant');
    index.value = Math.min(Math.max(Math.round(position), 0), pages.length - 1);
    drag.value = position - index.value;
  }

  const takeOver = () => {
    target.current = undefined;
    isMoved.current = true;
  };
  const hold = ({ touches }: TouchEvent) => {
    isHeld.current = touches.length > 0;
    if (isHeld.current) takeOver();
  };
  /** A finger that stops the strip on its way ends one movement and begins the next. */
  const rest = () => {
    isMoved.current = isHeld.current;
  };

  built.current.add(chosen);
  if (drag.value) built.current.add(chosen + Math.sign(drag.value));

  return (
    <div
      ref={strip}
      class={`scrollbar-none scroll-smooth flex min-h-0 flex-1 snap-x snap-mandatory overflow-x-auto overflow-y-hidden overscroll-x-contain ${className}`}
      onScroll={follow}
      onScrollEnd={rest}
      onTouchStart={hold}
      onTouchEnd={hold}
      onTouchCancel={hold}
      onWheel={takeOver}
    >
      {pages.map((page, i) => (
        <div
          key={i}
          role="tabpanel"
          id={panelId(controller, i)}
          aria-labelledby={tabId(controller, i)}
          inert={i !== chosen}
          class="h-full w-full shrink-0 snap-start snap-always overflow-y-auto"
        >
          {built.current.has(i) && page()}
        </div>
      ))}
    </div>
  );
}
