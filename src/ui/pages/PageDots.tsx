/*
 * Draws one dot for each page, the current one wider. Screen readers get the row as a single
 * picture with a text in which pages count from 1: current 0 is told as 1.
 */
import { lookupMessage } from '#l10n';

interface PageDotsProps {
  count: number;
  current: number;
  class?: string;
}

export function PageDots({ count, current, class: className = '' }: PageDotsProps) {
  return (
    <div
      role="img"
      aria-label={lookupMessage('control_page_of', { n: current + 1, count })}
      class={`pointer-events-none flex justify-center gap-1 ${className}`}
    >
      {Array.from({ length: count }, (_, i) => (
        <span
          key={i}
          class={`h-1.5 rounded-full transition-[width,background-color] duration-200 ${i === current ? 'w-2.5 bg-accent' : 'w-1.5 bg-white/50'}`}
        />
      ))}
    </div>
  );
}
