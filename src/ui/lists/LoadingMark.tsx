/**
 * Draws four rounded bars as an SVG, all with the same animation but at different points of it;
 * `still` pauses them.
 */
interface LoadingMarkProps {
  size?: number;
  still?: boolean;
  class?: string;
}

/**
 * A negative delay starts a bar partway through its animation. Heights are centred on 12: a height
 * of 10 starts at y = 7.
 */
const bars = [
  { x: 1, height: 10, delay: -600 },
  { x: 7, height: 18, delay: -300 },
  { x: 13, height: 22, delay: 0 },
  { x: 19, height: 14, delay: -450 },
];

/** A voice that moves while the person waits, in the colour of the text around it. */
export function LoadingMark({ size = 24, still, class: className = '' }: LoadingMarkProps) {
  return (
    <svg viewBox="0 0 24 24" width={size} height={size} fill="currentColor" aria-hidden="true" class={className}>
      {bars.map(({ x, height, delay }) => (
        <rect
          key={x}
          x={x}
          y={12 - height / 2}
          width="4"
          height={height}
          rx="2"
          class={`origin-center animate-voice [transform-box:fill-box] ${still ? 'paused' : ''}`}
          style={{ animationDelay: `${delay}ms` }}
        />
      ))}
    </svg>
  );
}
