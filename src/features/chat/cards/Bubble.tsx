import type { ComponentChildren } from 'preact';

const ownGrounds = {
  violet: 'bg-violet text-white [--text-color-link:white]',
  green: 'bg-accent text-on-accent [--text-color-link:currentColor]',
  white: 'bg-surface',
};

interface BubbleProps {
  mine: boolean;
  /** The ground of one's own words: violet under white text, green or white under dark text */
  own?: keyof typeof ownGrounds;
  class?: string;
  children: ComponentChildren;
}

/** A speech bubble that points at who speaks. */
export function Bubble({ mine, own = 'violet', class: className = 'max-w-55 p-2', children }: BubbleProps) {
  return (
    <div class={`relative rounded-chip text-sm ${mine ? `me-2 ${ownGrounds[own]}` : 'ms-2 bg-surface'} ${className}`}>
      <span
        aria-hidden="true"
        class={`absolute top-3 h-2.5 w-2 bg-inherit [clip-path:polygon(0_0,100%_50%,0_100%)] ${mine ? '-end-2 rtl:-scale-x-100' : '-start-2 -scale-x-100 rtl:scale-x-100'}`}
      />
      {children}
    </div>
  );
}
