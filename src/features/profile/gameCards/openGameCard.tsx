import { myProfile } from '#features/account';
import { GamePraiseTags } from '#features/people/PraiseTags';
import { lookupMessage } from '#l10n';
import type { TagCollection } from '#proto/core/tags/tags_pb';
import { useFetched } from '#ui/lists/useFetched';
import { openPictureViewer } from '#ui/media/openPictureViewer';
import { showSheet } from '#ui/overlay';
import { NetworkImageView } from '#ui/pictures/NetworkImageView';
import { photosOf } from '../album/album';
import { editGameCard } from './editGameCard';
import { GameCardView } from './GameCardView';

/** What somebody shows of how they play */
function Screenshots({ uid, gameId }: { uid: bigint; gameId: string }) {
  const photos = useFetched(() => photosOf(uid, gameId), [uid, gameId]);
  if (!photos?.length) return null;
  const addresses = photos.map(({ url }) => url);
  return (
    <ul class="scrollbar-none flex gap-2 overflow-x-auto">
      {addresses.map((address, start) => (
        <li key={address} class="shrink-0">
          <button
            type="button"
            aria-label={`${lookupMessage('my_photo')} ${start + 1}`}
            class="pressable size-22 overflow-hidden rounded-card-small bg-fill"
            onClick={(event) => void openPictureViewer(addresses, { start, from: event.currentTarget })}
          >
            <NetworkImageView address={address} class="size-full" />
          </button>
        </li>
      ))}
    </ul>
  );
}

/** Shows all that a game card tells. The person's own opens to be changed. */
export async function openGameCard(card: TagCollection, uid: bigint): Promise<void> {
  const own = uid === myProfile.peek()?.userInfo?.uid && myProfile.peek()?.gameTags.find(({ id }) => id === card.id);
  if (own) await editGameCard(own);
  else
    await showSheet(
      () => (
        <div class="flex flex-col gap-3 px-4 pb-6">
          <GameCardView card={card} whole />
          <Screenshots uid={uid} gameId={card.id} />
          <GamePraiseTags uid={uid} gameId={card.id} />
        </div>
      ),
      {
        title: lookupMessage('my_game_card'),
        name: 'game_card',
      },
    );
}
