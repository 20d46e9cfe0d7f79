import type { ComponentChildren } from 'preact';

interface GradientTextProps {
  /** Any CSS colours, from the start of the text to its end */
  colors: readonly string[];
  class?: string;
  children: ComponentChildren;
}

/** Text whose letters are painted with a colour gradient; cut after one line. */
export function GradientText({ colors, class: className = '', children }: GradientTextProps) {
  return (
    <span
      dir="auto"
      class={`inline-block max-w-full truncate bg-clip-text bg-linear-[to_right,var(--colors)] align-bottom text-transparent rtl:bg-linear-[to_left,var(--colors)] ${className}`}
      // A gradient needs two colours.
      style={{ '--colors': (colors.length > 1 ? colors : [...colors, ...colors]).join(', ') }}
    >
      {children}
    </span>
  );
}
