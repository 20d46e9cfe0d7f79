import { useSignalEffect } from '@preact/signals';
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
  const { index, drag, isSent } = controller;
  const strip = useRef<HTMLDivElement>(null);
  /** The person moves the strip. Browsers do too, when they bring something into view, which is nobody's choice. */
  const isMoved = useRef(false);
  const isHeld = useRef(false);
  const built = useRef(new Set<number>());
  const chosen = index.value;

  const shown = () => Math.abs(strip.current!.scrollLeft) / Math.max(strip.current!.clientWidth, 1);

  function goToChosen(behavior: ScrollBehavior) {
    const element = strip.current!;
    const towardsEnd = getComputedStyle(element).direction === 'rtl' ? -1 : 1;
    element.scrollTo({ left: index.peek() * element.clientWidth * towardsEnd, behavior });
  }

  useLayoutEffect(() => goToChosen('instant'), []);
  useSignalEffect(() => {
    void index.value;
    if (!isSent.value) return;
    isMoved.current = isHeld.current; // a busy phone may tell of the end of a swipe too early
    goToChosen('auto');
  });

  function follow(event: Event) {
    if (event.target !== strip.current || isSent.peek()) return;
    if (isMoved.current) controller.follow(Math.min(shown(), pages.length - 1));
    else goToChosen('instant');
  }

  const takeOver = () => {
    isSent.value = false;
    isMoved.current = true;
  };
  const hold = ({ touches }: TouchEvent) => {
    isHeld.current = touches.length > 0;
    if (isHeld.current) takeOver();
  };
  function rest() {
    // A finger that stops the strip on its way ends one movement and begins the next.
    isMoved.current = isHeld.current;
    if (!isSent.peek() || !strip.current) return; // a scroll may end after the page has closed
    // Who taps while the strip still glides gets what was left of the glide on top.
    if (Math.abs(shown() - index.peek()) > 0.1) goToChosen('auto');
    else isSent.value = false;
  }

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
