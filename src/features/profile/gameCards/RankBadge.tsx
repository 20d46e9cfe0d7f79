import { lookupMessage } from '#l10n';
import type { TagCollection } from '#proto/core/tags/tags_pb';
import { Picture } from '#ui/pictures/Picture';
import { GameTagChip } from '#ui/press/chips';
import { rankOfCard, recordOfCard } from './gameCard';
import { rankIn } from './ranks';

/** How well somebody plays a game, if they have told; golden once their own screen has shown it. */
export function RankBadge({ gameId, uid }: { gameId: string; uid: bigint }) {
  const known = rankIn(gameId, uid).value;
  const rank = known && rankOfCard(known.card);
  if (!rank?.name) return null;
  return (
    <GameTagChip highlighted={known?.isProven} icon={<Picture name={rank.picture} class="size-3" />}>
      {rank.name}
    </GameTagChip>
  );
}

/** "Power: 2578", for who has one */
export function PowerBadge({ card }: { card: TagCollection | undefined }) {
  const power = recordOfCard(card)?.power;
  return power ? (
    <GameTagChip>
      {lookupMessage('mlbb_tag_power')}: {power}
    </GameTagChip>
  ) : null;
}
