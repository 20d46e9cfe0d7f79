import type { ComponentChildren } from 'preact';
import { formatCharm } from '#ui/tell/compactNumber';

interface ScoreBarProps {
  scores: readonly [number | bigint, number | bigint];
  /** The grounds of both sides */
  colours: readonly [string, string];
  /** So many pixels each side keeps for its number, however far it is behind. */
  least: number;
  /** Between the numbers and the ends of the bar */
  edges: readonly [number, number];
  /** Whose number has just changed */
  changed?: readonly [boolean, boolean];
  class?: string;
  /** What stands where the sides meet */
  children?: ComponentChildren;
}

/**
 * The points of two who play against each other. Where they meet moves towards who falls behind: the browser slides it
 * alone, since in a full room every new layout would cost a frame.
 */
export function ScoreBar({ scores, colours, least, edges, changed = [false, false], class: className = '', children }: ScoreBarProps) {
  const [first, second] = scores.map(Number) as [number, number];
  const missing = first === second ? 50 : (second / (first + second)) * 100;
  const number = (index: 0 | 1) => (
    <b key={`${index} ${scores[index]}`} class={`relative tabular-nums ${changed[index] ? 'animate-pop-in' : ''}`}>
      {formatCharm(scores[index])}
    </b>
  );
  return (
    <span
      class={`relative isolate flex items-center justify-between overflow-x-clip text-white [--way:-1] rtl:[--way:1] ${colours[1]} ${className}`}
      style={{ paddingInline: `${edges[0]}px ${edges[1]}px` }}
    >
      <span
        class={`absolute inset-0 transition-[translate] duration-300 ${colours[0]}`}
        style={{ translate: `calc(var(--way) * clamp(${least}px, ${missing}%, 100% - ${least}px))` }}
      >
        {children}
      </span>
      {number(0)}
      {number(1)}
    </span>
  );
}
