/*
 * Shows a game card that was sent into the chat, with the praise of its sender below it.
 */
import { PraiseTags } from '#features/people/PraiseTags';
import { GameCardView } from '#features/profile/gameCards/GameCardView';
import { openGameCard } from '#features/profile/gameCards/openGameCard';
import type { CardProps } from './card';

/** What somebody plays, as they showed it. */
export function GameCardMessage({ message, value: { tagCollection } }: CardProps<'gameTagMessage'>) {
  // Without a card nothing is drawn at all, not even the praise.
  if (!tagCollection) return null;
  // Card and praise belong to the sender, whoever is reading.
  const { id } = message.sender;
  return (
    <div class="flex w-64.75 max-w-full flex-col gap-1.5">
      <GameCardView card={tagCollection} onOpen={() => openGameCard(tagCollection, id)} />
      <PraiseTags uid={id} />
    </div>
  );
}
