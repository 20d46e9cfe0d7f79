/*
 * Draws a row of dots with the current one wider, which screen readers meet as one labelled
 * picture and touches pass through.
 */
import { lookupMessage } from '#l10n';

interface PageDotsProps {
  count: number;
  /**
   * Counts from zero: 2 with a count of 5 widens the third dot, and the label gets 3.
   */
  current: number;
  /** On a plain ground the dots are dark; over a picture they are light. */
  plain?: boolean;
  class?: string;
}

export function PageDots({ count, current, plain, class: className = '' }: PageDotsProps) {
  return (
    <div
      role="img"
      aria-label={lookupMessage('control_page_of', { n: current + 1, count })}
      class={`pointer-events-none flex justify-center gap-1 ${className}`}
    >
      {Array.from({ length: count }, (_, i) => (
        <span
          key={i}
          class={`h-1.5 rounded-full transition-[width,background-color] duration-200 ${i === current ? `w-2.5 ${plain ? 'bg-ink' : 'bg-accent'}` : `w-1.5 ${plain ? 'bg-ink/20' : 'bg-white/50'}`}`}
        />
      ))}
    </div>
  );
}
