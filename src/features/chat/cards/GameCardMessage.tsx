import { GameCardView } from '#features/profile/gameCards/GameCardView';
import { openGameCard } from '#features/profile/gameCards/openGameCard';
import type { CardProps } from './card';

/** What somebody plays, as they showed it. */
export function GameCardMessage({ message, value: { tagCollection } }: CardProps<'gameTagMessage'>) {
  if (!tagCollection) return null;
  return <GameCardView card={tagCollection} onOpen={() => openGameCard(tagCollection, message.sender.id)} class="w-64.75 max-w-full" />;
}
