/*
 * Draws one game tag as a small chip, and nothing at all when the tag is missing or has no name.
 */
import { type GameTag, GameTagFlag } from '#proto/topic_channel/tab_pb';

const colours: Partial<Record<GameTagFlag, string>> = {
  [GameTagFlag.FLAG_RANKING]: 'bg-[#ff710a]/10 text-[#a84400]',
  [GameTagFlag.FLAG_LOVER]: 'bg-pink/10 text-[#c01a7a]',
  [GameTagFlag.FLAG_CHESS]: 'bg-[#9a14ef]/10 text-[#8a10d8]',
  [GameTagFlag.FLAG_COMMUNICATION]: 'bg-accent/15 text-[#0a7a50]',
};

/** What a team plays, each way of playing in its colour: "Ranked", "Magic Chess". */
export function ModeChip({ tag, onDark }: { tag: GameTag | undefined; onDark?: boolean }) {
  if (!tag?.name) return null;
  // On dark ground the flag has no say; elsewhere a flag without an entry in `colours` falls back
  // to the link colour.
  const look = onDark ? 'bg-link/20 text-[#8fbcff]' : (colours[tag.flag] ?? 'bg-link/10 text-link');
  return <bdi class={`shrink-0 rounded px-1 py-0.5 font-semibold text-2xs ${look}`}>{tag.name}</bdi>;
}
