import { useSignal } from '@preact/signals';
import { type ComponentChild, type ComponentChildren, toChildArray } from 'preact';
import { useLayoutEffect, useRef } from 'preact/hooks';
import { countFitting } from './countFitting';

const ROUNDING = 0.05;

interface LineLimitedWrapProps {
  lines: number;
  /** Ends the last line when not all have a place; without it they are just left out. */
  more?: ComponentChild;
  class?: string;
  children: ComponentChildren;
}

/** Small things side by side, such as tags, in no more than so many lines. None is cut in two. */
export function LineLimitedWrap({ lines, more, class: className = 'gap-1.5', children }: LineLimitedWrapProps) {
  const box = useRef<HTMLSpanElement>(null);
  const all = toChildArray(children);
  const shown = useSignal(all.length);

  useLayoutEffect(() => {
    const place = box.current!;
    const items = Array.from(place.children) as HTMLElement[];
    /** To fractions of a pixel, as the browser lays out, also in a card that is shown smaller than it is */
    const widthOf = (element: HTMLElement) => {
      const scale = place.getBoundingClientRect().width / place.offsetWidth || 1;
      return element.getBoundingClientRect().width / scale;
    };
    const mark = more ? items.pop() : undefined;
    function measure() {
      const gap = Number.parseFloat(getComputedStyle(place).columnGap) || 0;
      shown.value = countFitting(items.map(widthOf), { width: widthOf(place) + ROUNDING, gap, lines, mark: mark && widthOf(mark) });
    }
    const observer = new ResizeObserver(measure);
    for (const element of [place, ...items]) observer.observe(element);
    measure();
    return () => observer.disconnect();
  }, [lines, all.length]);

  // What has no place keeps its width, which may find one on a wider screen.
  const look = (isShown: boolean) => `max-w-full *:align-top ${isShown ? '' : 'invisible absolute start-0 top-0'}`;
  return (
    <span ref={box} class={`relative flex w-full flex-wrap items-center ${className}`}>
      {all.map((child, index) => (
        <span key={index} class={look(index < shown.value)}>
          {child}
        </span>
      ))}
      {more && <span class={look(shown.value < all.length)}>{more}</span>}
    </span>
  );
}
