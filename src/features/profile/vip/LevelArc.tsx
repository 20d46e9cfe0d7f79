import type { ReadonlySignal } from '@preact/signals';
import { isRightToLeft } from '#l10n';

const [WIDTH, HEIGHT] = [360, 70];
/** How far the ranks beside the middle one stand along the curve. */
const APART = 0.35;
const clamp = (value: number) => Math.min(Math.max(value, 0), 1);

/** A bow from the left to the right, lowest in the middle. */
const pointAt = (way: number) => {
  const [ends, middle] = [(1 - way) ** 2 + way ** 2, 2 * (1 - way) * way];
  return { x: (1 - way) ** 2 * 20 + middle * (WIDTH / 2) + way ** 2 * (WIDTH - 20), y: ends * 10 + middle * 38 };
};

interface LevelArcProps {
  /** Between which ranks the person has swiped: 1 is the first, 1.5 halfway to the second; after the last comes the first. */
  place: ReadonlySignal<number>;
  levels: number;
}

/** The rank that is looked at and its neighbours, which slide along a bow of light as the cards below them do. */
export function LevelArc({ place, levels }: LevelArcProps) {
  const middle = Math.round(place.value);
  const shift = (place.value - middle) * APART;
  const marks = [-1, 0, 1].map((step) => ({
    level: ((middle + step - 1 + levels) % levels) + 1,
    way: 0.5 + (isRightToLeft.value ? -1 : 1) * (step * APART - shift),
  }));
  return (
    <svg aria-hidden="true" viewBox={`0 0 ${WIDTH} ${HEIGHT}`} class="relative block w-full">
      <linearGradient id="level-arc">
        {[0, 0.4, 1, 0.4, 0].map((opacity, index) => (
          <stop key={index} offset={[0, 0.2, 0.5, 0.8, 1][index]} stop-color="#FFCC56" stop-opacity={opacity} />
        ))}
      </linearGradient>
      <path d={`M20 10 Q${WIDTH / 2} 38 ${WIDTH - 20} 10`} fill="none" stroke="url(#level-arc)" stroke-width="3" stroke-linecap="round" />
      {marks.map(({ level, way }) => {
        if (way < -0.1 || way > 1.1) return null;
        const { x, y } = pointAt(clamp(way));
        const distance = Math.abs(way - 0.5);
        const emphasis = clamp(1 - distance / APART);
        return (
          <g key={level} transform={`translate(${x} ${y})`} fill="#FFCC56">
            <circle r={12 * emphasis + 5} opacity={emphasis * 0.3} />
            <circle r={3 * emphasis + 5} opacity={emphasis * 0.5} />
            <circle r="5" fill="#FFE0B2" opacity={Math.max(1 - 1.5 * distance, 0.5)} />
            <text
              y="25"
              text-anchor="middle"
              fill="white"
              opacity={0.6 + 0.4 * emphasis}
              font-size={10 + 2 * emphasis}
              font-weight={emphasis > 0.6 ? 700 : 400}
            >
              VIP{level}
            </text>
          </g>
        );
      })}
    </svg>
  );
}
