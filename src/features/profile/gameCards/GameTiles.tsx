import type { TagCollection } from '#proto/core/tags/tags_pb';
import { NetworkImageView } from '#ui/pictures/NetworkImageView';
import { Picture } from '#ui/pictures/Picture';
import { recordOfCard } from './gameCard';
import { type GameTile, gameTilesOf, isIdentified } from './tiles';

interface GameTilesProps {
  card: TagCollection;
  /** Why somebody is proposed; it decides which numbers are worth a tile. */
  reasons?: Parameters<typeof gameTilesOf>[1];
  class?: string;
}

/** What makes a player worth teaming up with, in one row: "Epic", "Mid lane", "Power: 2310". */
export function GameTiles({ card, reasons, class: className = '' }: GameTilesProps) {
  const tiles = gameTilesOf(card, reasons);
  if (!tiles.length) return null;
  const isProven = isIdentified(recordOfCard(card));
  return (
    <span class={`flex h-[max(19px,1.2rem)] flex-wrap gap-0.75 overflow-hidden ${className}`}>
      {tiles.map((tile, place) => (
        <Tile key={place} {...tile} golden={isProven && !place} />
      ))}
    </span>
  );
}

/** A golden one stands first and says only what it is worth. */
const Tile = ({ label, value, picture, icon, golden }: GameTile & { golden: boolean }) => (
  <span
    class={`flex h-full max-w-full items-center gap-0.5 rounded-full px-1.5 font-semibold text-2xs ${golden ? 'bg-golden text-deep' : 'bg-ink/5 text-ink'}`}
  >
    {picture ? <Picture name={picture} class="size-3 shrink-0" /> : icon && <NetworkImageView address={icon} class="size-3 shrink-0" />}
    <bdi class="truncate">{label && !golden ? `${label}: ${value}` : value}</bdi>
  </span>
);
