/** The more gifts, the brighter their number: colours from top to bottom. */
const tiers = [
  { from: 199, text: ['#FCFF69', '#FF2E2E'], band: ['#FE6940', '#FFE88B'] },
  { from: 99, text: ['#1D78FF', '#23FFC4'], band: ['#0021F7', '#5BEEFF'] },
  { from: 49, text: ['#87FE64', '#ADFF98'], band: ['#16D083', '#A8FF8F'] },
  { from: 0, text: ['#FFF9C0', '#FFCB2E'], band: ['#0E9197', '#00CCA6'] },
] as const;

export const coloursFor = (count: number) => tiers.find(({ from }) => count >= from) ?? tiers[3];

export const GiftCountText = ({ count, class: className = 'text-xl' }: { count: number; class?: string }) => (
  <span
    dir="ltr"
    class={`bg-clip-text pe-0.5 font-bold text-transparent italic leading-none ${className}`}
    style={{ backgroundImage: `linear-gradient(${coloursFor(count).text.join()})` }}
  >
    x{count}
  </span>
);
