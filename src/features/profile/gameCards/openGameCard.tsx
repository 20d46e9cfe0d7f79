import { myProfile } from '#features/account';
import { PraiseTags } from '#features/people/PraiseTags';
import { lookupMessage } from '#l10n';
import type { TagCollection } from '#proto/core/tags/tags_pb';
import { showSheet } from '#ui/overlay';
import { editGameCard } from './editGameCard';
import { GameCardView } from './GameCardView';

/** Shows all that a game card tells. The person's own opens to be changed. */
export async function openGameCard(card: TagCollection, uid: bigint): Promise<void> {
  const own = uid === myProfile.peek()?.userInfo?.uid && myProfile.peek()?.gameTags.find(({ id }) => id === card.id);
  if (own) await editGameCard(own);
  else
    await showSheet(
      () => (
        <div class="flex flex-col gap-3 px-4 pb-6">
          <GameCardView card={card} whole />
          <PraiseTags uid={uid} />
        </div>
      ),
      {
        title: lookupMessage('my_game_card'),
        name: 'game_card',
      },
    );
}
