/*
 * Lets the person pick a game in a sheet and then hands it to the card editor. The sheet fetches
 * the list of games, and Games closes it with the chosen one, which becomes the result that
 * addGameCard waits for. Editing begins only after that, and its outcome is returned to the
 * caller.
 */
import { unaryCall } from '#core/rpc';
import { myProfile } from '#features/account';
import { gamePictureUrl } from '#features/people/gamePictures';
import { RANKED_GAME } from '#features/people/rankedGame';
import { lookupMessage } from '#l10n';
import type { TagCollection } from '#proto/core/tags/tags_pb';
import { Profile } from '#proto/profile/profile_pb';
import { GetTagsConfigRequestType } from '#proto/profile/tags_pb';
import { Fetched } from '#ui/lists/Fetched';
import { showLocalizedToast, showSheet } from '#ui/overlay';
import { NetworkImageView } from '#ui/pictures/NetworkImageView';
import { Picture } from '#ui/pictures/Picture';
import { editGameCard } from './editGameCard';

/** The games that a card can be written for; the one with ranks comes first, and is larger. */
async function loadGames(): Promise<readonly TagCollection[]> {
  const { tagsConfigList } = await unaryCall(Profile.method.getTagsConfig, { type: GetTagsConfigRequestType.REGISTER }, { silent: true });
  // For the ranked game as b the difference is 1, which moves it ahead. Other pairs give 0 and
  // keep the order they arrived in, since the sort is stable. Games enlarges whatever stands
  // first, so the larger tile depends on this order.
  return tagsConfigList.toSorted((a, b) => Number(b.id === RANKED_GAME) - Number(a.id === RANKED_GAME));
}

/** Lets the person choose a game and write a card for it. True when they have saved it. */
export async function addGameCard(): Promise<boolean> {
  const game = await showSheet<TagCollection>(
    (sheet) => (
      <Fetched fetch={loadGames} class="min-h-48">
        {(games) => <Games games={games} onChoose={sheet.close} />}
      </Fetched>
    ),
    { title: lookupMessage('my_game_card'), name: 'my_game_card', topGap: 120 },
  );
  // A sheet closed without a choice counts as not saved.
  return game ? editGameCard(game) : false;
}

function Games({ games, onChoose }: { games: readonly TagCollection[]; onChoose: (game: TagCollection) => void }) {
  // A game in this set only shows a toast when tapped and leaves the sheet open, so no second card
  // for it starts here. Without a loaded profile the set is empty and every game can be chosen.
  const taken = new Set(myProfile.value?.gameTags.map(({ id }) => id));
  return (
    <div class="grid grid-cols-2 gap-4 px-4 pb-6">
      {games.map((game, place) => (
        <button
          key={game.id}
          type="button"
          class={`pressable relative overflow-hidden rounded-card bg-deep text-start text-white ${place ? 'h-21' : 'col-span-2 h-30'}`}
          onClick={() => (taken.has(game.id) ? showLocalizedToast('my_has_add_game') : onChoose(game))}
        >
          <NetworkImageView address={gamePictureUrl(game.id, 'reg_game')} class="absolute! inset-0 size-full [&>img]:object-right" />
          <span
            class={`absolute inset-x-0 bottom-0 flex items-center gap-1 bg-linear-to-b from-transparent to-deep px-3 py-2 font-bold ${place ? 'text-xs' : 'text-lg'}`}
          >
            <span class="truncate">{game.localizedName}</span>
            <Picture
              name={taken.has(game.id) ? 'assets/my/ic_choose_on.webp' : 'assets/home/ic_arrow_right_small.webp'}
              class="size-4 shrink-0"
            />
          </span>
        </button>
      ))}
    </div>
  );
}
