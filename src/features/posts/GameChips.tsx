import { rankOfCard, recordOfCard } from '#features/profile/gameCards/gameCard';
import { isIdentified } from '#features/profile/gameCards/tiles';
import type { TagCollection } from '#proto/core/tags/tags_pb';
import { Picture } from '#ui/pictures/Picture';
import { GameTagChip } from '#ui/press/chips';
import { TapGuard } from '#ui/press/TapGuard';

/** How somebody stands in a game, in gold when the game itself has shown it; or what they play, where they don't tell more. */
export function StandingChip({ card }: { card: TagCollection }) {
  const rank = rankOfCard(card);
  return (
    <GameTagChip icon={rank?.name && <Picture name={rank.picture} class="size-3" />} highlighted={isIdentified(recordOfCard(card))}>
      {rank?.name || card.localizedName}
    </GameTagChip>
  );
}

interface GameChipProps {
  card: TagCollection;
  uid: bigint;
  /** Names the game itself. */
  isGame?: boolean;
}

/** Leads to all that somebody tells of a game that they play. */
export function GameChip({ card, uid, isGame = false }: GameChipProps) {
  const open = async () => (await import('#features/profile/gameCards/openGameCard')).openGameCard(card, uid);
  return (
    <TapGuard class="touch-target inline-flex shrink-0" onTap={open}>
      {isGame ? <GameTagChip>{card.localizedName}</GameTagChip> : <StandingChip card={card} />}
    </TapGuard>
  );
}
