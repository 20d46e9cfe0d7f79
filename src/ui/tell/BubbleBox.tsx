import type { ComponentChildren } from 'preact';

const ARROW_WIDTH = 12;
const ARROW_HEIGHT = 8;

interface BubbleBoxProps {
  /** The side on which the arrow points out of the box */
  arrow?: 'top' | 'bottom';
  /** Where the arrow's tip stands, in pixels from the left edge; in the middle when nothing is said */
  arrowAt?: number;
  /** The ground, which the arrow shares: a class like `bg-deep text-white` */
  class?: string;
  children: ComponentChildren;
}

/** A hint that points at something. */
export function BubbleBox({ arrow = 'bottom', arrowAt, class: className = 'bg-white text-deep', children }: BubbleBoxProps) {
  const left =
    arrowAt === undefined ? `calc(50% - ${ARROW_WIDTH / 2}px)` : `clamp(8px, ${arrowAt - ARROW_WIDTH / 2}px, 100% - ${ARROW_WIDTH + 8}px)`;
  const place = arrow === 'top' ? { bottom: '100%' } : { top: '100%' };
  const shape = arrow === 'top' ? 'polygon(50% 0, 100% 100%, 0 100%)' : 'polygon(0 0, 100% 0, 50% 100%)';
  return (
    <div
      class={`relative rounded-chip px-3 py-2 text-sm drop-shadow-[0_2px_8px_rgb(0_0_0/0.15)] ${className}`}
      style={arrow === 'top' ? { marginTop: ARROW_HEIGHT } : { marginBottom: ARROW_HEIGHT }}
    >
      {children}
      <span
        aria-hidden="true"
        class="absolute bg-inherit"
        style={{ left, width: ARROW_WIDTH, height: ARROW_HEIGHT, clipPath: shape, ...place }}
      />
    </div>
  );
}
