import type { ComponentChildren } from 'preact';

interface GradientTextProps {
  /** Any CSS colours, from the start of the text to its end */
  colors: readonly string[];
  /** Those in dark surroundings, where they differ */
  darkColors?: readonly string[] | undefined;
  class?: string;
  children: ComponentChildren;
}

// A gradient needs two colours.
const stops = (colors: readonly string[]) => (colors.length > 1 ? colors : [...colors, ...colors]).join(', ');

/** Text whose letters are painted with a colour gradient; cut after one line. */
export function GradientText({ colors, darkColors = colors, class: className = '', children }: GradientTextProps) {
  return (
    <span
      dir="auto"
      class={`inline-block max-w-full truncate bg-clip-text bg-linear-[to_right,var(--colors)] align-bottom text-transparent [--colors:var(--on-light)] in-room:[--colors:var(--on-dark)] rtl:bg-linear-[to_left,var(--colors)] ${className}`}
      style={{ '--on-light': stops(colors), '--on-dark': stops(darkColors) }}
    >
      {children}
    </span>
  );
}
