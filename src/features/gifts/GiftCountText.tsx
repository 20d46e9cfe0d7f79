import { RollingNumber } from './RollingNumber';

/** The more gifts, the brighter their number: colours from top to bottom. */
const tiers = [
  { from: 199, text: ['#FCFF69', '#FF2E2E'], band: ['#FE6940', '#FFE88B'] },
  { from: 99, text: ['#1D78FF', '#23FFC4'], band: ['#0021F7', '#5BEEFF'] },
  { from: 49, text: ['#87FE64', '#ADFF98'], band: ['#16D083', '#A8FF8F'] },
  { from: 0, text: ['#FFF9C0', '#FFCB2E'], band: ['#0E9197', '#00CCA6'] },
] as const;

export const coloursFor = (count: number) => tiers.find(({ from }) => count >= from) ?? tiers[3];

interface GiftCountTextProps {
  count: number;
  /** Instead of the usual ones */
  colours?: readonly string[];
  class?: string;
  /** Counts up to a new number. */
  rolls?: boolean;
}

export function GiftCountText({ count, colours = coloursFor(count).text, class: className = 'text-xl', rolls }: GiftCountTextProps) {
  const look = `bg-clip-text pe-0.5 font-bold text-transparent italic leading-none ${className}`;
  const style = { backgroundImage: `linear-gradient(${colours.join()})` };
  if (rolls) return <RollingNumber value={count} sign="x" class={look} style={style} />;
  return (
    <span dir="ltr" class={look} style={style}>
      x{count}
    </span>
  );
}
