/*
 * Draws a row of tabs with a short marker under the chosen one. Taps and keys go to the
 * controller's select, and what the controller then holds comes back through its index and drag
 * signals: one effect moves the marker and weighs each label by its nearness, another scrolls the
 * chosen tab to the middle. A size observer measures again when widths change, and large tabs are
 * drawn smaller when they would not fit.
 */
import { useSignalEffect } from '@preact/signals';
import type { ComponentChildren } from 'preact';
import { useLayoutEffect, useRef, useState } from 'preact/hooks';
import { RedDot } from '#ui/tell/badges';
import { type TabController, tabId } from './tabs';

interface Tab {
  label: ComponentChildren;
  /** Something new waits there. */
  dot?: boolean;
}

interface BadgeTabBarProps {
  tabs: readonly Tab[];
  controller: TabController;
  /** What the tabs choose between, for screen readers */
  label?: string;
  /** The tabs share the width equally; otherwise each is as wide as its text, and the bar scrolls when they don't fit. */
  spread?: boolean;
  /** For the main tabs of a screen: the chosen one is a quarter larger. Where they don't fit, they are smaller and closer together. */
  large?: boolean;
  /** Classes for the chosen tab, such as a background */
  selectedClass?: string;
  /** Told after each tap, also on the tab already chosen */
  onTap?: (index: number) => void;
  class?: string;
}

const MARKER_WIDTH = 6;

const fontSizeOf = (element: Element) => Number.parseFloat(getComputedStyle(element).fontSize);

/** Whether large tabs need more room than their bar has. */
function areCrowded(bar: HTMLElement, tabs: readonly HTMLElement[]): boolean {
  // Widths count in the label's own font size, so the answer is the same whether the tabs are
  // drawn large or small just now. In pixels, shrinking them could make them fit, and they would
  // grow and shrink by turns. offsetWidth leaves out the scaling of the chosen label.
  const textOf = ({ firstElementChild: label }: HTMLElement) => (label as HTMLElement).offsetWidth / fontSizeOf(label!);
  const wanted = tabs.reduce((sum, tab) => sum + textOf(tab) + 1.75, 0);
  // Four labels of 4 each want 4 * 5.75 = 23; a bar of 320 pixels with a root font of 16 has 20,
  // so they are crowded.
  return wanted > bar.clientWidth / fontSizeOf(document.documentElement);
}

export function BadgeTabBar(props: BadgeTabBarProps) {
  const { tabs, controller, label, spread, large, selectedClass = '', onTap, class: className = '' } = props;
  const bar = useRef<HTMLDivElement>(null);
  const marker = useRef<HTMLSpanElement>(null);
  const buttons = () => Array.from(bar.current?.querySelectorAll<HTMLElement>('[role=tab]') ?? []);

  // The position may lie between two tabs: at 1.25 the marker stands a quarter of the way from the
  // centre of tab 1 to that of tab 2, and --chosen is 0.75 and 0.25 for them, 0 for the rest.
  function follow(position: number, glides: boolean) {
    const all = buttons();
    const centreOf = (button: HTMLElement | undefined) => (button ? button.offsetLeft + button.offsetWidth / 2 : 0);
    const before = centreOf(all[Math.floor(position)]);
    const after = centreOf(all[Math.ceil(position)]);
    const centre = before + (after - before) * (position % 1);
    if (marker.current) {
      // An empty value drops the inline duration, so the one from the class holds again.
      marker.current.style.transitionDuration = glides ? '' : '0s';
      marker.current.style.transform = `translateX(${centre - MARKER_WIDTH / 2}px)`;
    }
    for (const [i, button] of all.entries()) button.style.setProperty('--chosen', `${Math.max(0, 1 - Math.abs(position - i))}`);
  }

  // Index and drag together may point past the first or last tab, where there is no button to
  // stand under.
  const position = () => Math.min(Math.max(controller.index.value + controller.drag.value, 0), tabs.length - 1);
  // The first placing jumps; only later ones may glide.
  const isPlaced = useRef(false);
  useSignalEffect(() => {
    follow(position(), isPlaced.current);
    isPlaced.current = true;
  });

  const [isClose, setClose] = useState(false);
  // Texts change their width with the language, the font and the reader's text size.
  useLayoutEffect(() => {
    // An observer also reports once when it begins, which gives the first measurement.
    const observer = new ResizeObserver(() => {
      setClose(large === true && areCrowded(bar.current!, buttons()));
      follow(position(), false);
    });
    for (const element of [bar.current!, ...buttons()]) observer.observe(element);
    return () => observer.disconnect();
  }, [tabs.length]);

  const chosen = controller.index.value;
  const firstLook = useRef(true);
  useLayoutEffect(() => {
    const button = buttons()[chosen];
    const strip = bar.current;
    if (!button || !strip) return;
    // A tab at 300, 80 wide, in a strip of 320 scrolls to 300 + 40 - 160 = 180, which puts it in
    // the middle.
    const left = button.offsetLeft + button.offsetWidth / 2 - strip.clientWidth / 2;
    // 'auto' leaves the manner to the strip's scroll-smooth class, 'instant' overrules it.
    strip.scrollTo({ left, behavior: firstLook.current ? 'instant' : 'auto' });
    firstLook.current = false;
  }, [chosen]);

  function tap(index: number) {
    controller.select(index);
    onTap?.(index);
  }

  function moveByKey(event: KeyboardEvent) {
    const forward = getComputedStyle(bar.current!).direction === 'rtl' ? 'ArrowLeft' : 'ArrowRight';
    const backward = forward === 'ArrowLeft' ? 'ArrowRight' : 'ArrowLeft';
    const next = { [forward]: chosen + 1, [backward]: chosen - 1, Home: 0, End: tabs.length - 1 }[event.key];
    if (next === undefined) return;
    event.preventDefault();
    // Goes round at both ends: with 4 tabs, -1 becomes 3 and 4 becomes 0.
    const index = (next + tabs.length) % tabs.length;
    tap(index);
    // Only the chosen tab can be reached with the Tab key, so the focus has to move along with the
    // choice.
    buttons()[index]?.focus();
  }

  return (
    <div
      ref={bar}
      role="tablist"
      aria-label={label}
      class={`scrollbar-none fading-end scroll-smooth relative flex min-h-12 shrink-0 items-stretch overflow-x-auto ${className}`}
      onKeyDown={moveByKey}
    >
      {tabs.map((tab, i) => (
        <button
          key={i}
          type="button"
          role="tab"
          id={tabId(controller, i)}
          aria-selected={i === chosen}
          tabIndex={i === chosen ? 0 : -1}
          class={`relative flex items-center justify-center whitespace-nowrap font-semibold -outline-offset-2 ${isClose ? 'grow px-1.5 text-sm' : large ? 'px-3.5 text-base' : 'px-3 text-sm'} ${spread ? 'flex-1' : 'shrink-0'} ${i === chosen ? selectedClass : ''}`}
          onClick={() => tap(i)}
        >
          <span
            class={`relative text-[color-mix(in_srgb,var(--color-ink)_calc(var(--chosen)*100%),var(--color-ink-quiet))] transition-transform ${isClose ? 'scale-[calc(1+0.12*var(--chosen))]' : large ? 'scale-[calc(1+0.25*var(--chosen))]' : ''}`}
          >
            {tab.label}
            {tab.dot && <RedDot class="absolute -end-2 -top-0.5" />}
          </span>
        </button>
      ))}
      <span
        ref={marker}
        aria-hidden="true"
        class={`absolute bottom-1.5 left-0 h-1 rounded-full bg-ink ${controller.drag.value ? '' : 'transition-transform duration-300'} ${tabs.length ? '' : 'hidden'}`}
        style={{ width: MARKER_WIDTH }}
      />
    </div>
  );
}
