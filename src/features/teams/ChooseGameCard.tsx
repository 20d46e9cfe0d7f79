/*
 * Shows the person's game cards in a scrolling row and reports the chosen id to the parent, which
 * holds it. On opening it loads the games and then chooses the first card, or starts adding one if
 * there is none. After adding or editing, the outcome is read from myProfile, so the profile must
 * be up to date by the time those calls return.
 */
import { useEffect } from 'preact/hooks';
import { myProfile } from '#features/account';
import { pictureOfGame } from '#features/people/gamePictures';
import { addGameCard } from '#features/profile/gameCards/addGameCard';
import { editGameCard } from '#features/profile/gameCards/editGameCard';
import { fieldsOfCard, gameCardColour, rankOfCard } from '#features/profile/gameCards/gameCard';
import { lookupMessage } from '#l10n';
import type { TagCollection } from '#proto/core/tags/tags_pb';
import { Picture } from '#ui/pictures/Picture';
import { games, loadGames } from './games';

interface ChooseGameCardProps {
  chosen: string;
  onChoose: (gameId: string) => void;
}

/**
 * Only tags of games in the loaded list count, so the result is empty until the games are there.
 * It reads both signals by value, so a component that calls it while drawing is drawn again when
 * either changes.
 */
const ownCards = () => (myProfile.value?.gameTags ?? []).filter(({ id }) => games.value.some((game) => game.id === id));

/** One's own game cards, to write a team card for. The first is chosen; who has none is asked for one. A tap on the chosen one changes it. */
export function ChooseGameCard({ chosen, onChoose }: ChooseGameCardProps) {
  const cards = ownCards();
  useEffect(() => {
    // Loading may outlast the component. A late answer must then neither change the parent's
    // choice nor ask for a new card.
    let isHere = true;
    void loadGames().then(() => {
      // Without games or a profile the list of cards is empty too, and a person who has cards
      // would be asked to add one.
      if (!isHere || !games.peek().length || !myProfile.peek()) return;
      const [first] = ownCards();
      if (first) onChoose(first.id);
      else void add();
    });
    return () => {
      isHere = false;
    };
  }, []);
  async function add() {
    // Taken before the dialog opens, because afterwards the profile holds old and new cards alike.
    const before = new Set(ownCards().map(({ id }) => id));
    await addGameCard();
    const added = myProfile.peek()?.gameTags.find(({ id }) => !before.has(id));
    if (added) onChoose(added.id);
  }
  /** Without its game card nothing is written for a game. */
  async function edit(card: TagCollection) {
    await editGameCard(card);
    // The card may be gone after editing. The empty id then clears the choice, and the page can't
    // publish until a game is chosen again.
    if (!myProfile.peek()?.gameTags.some(({ id }) => id === card.id)) onChoose('');
  }
  return (
    <div class="-mx-4 scrollbar-none flex shrink-0 gap-2 overflow-x-auto px-4">
      {cards.map((card) => {
        const { id, localizedName } = card;
        const isChosen = id === chosen;
        const picture = pictureOfGame(id);
        // Joins the rank and the fields, as in "Gold | Mid | 52%". Missing or empty parts are
        // dropped first, so no separator stands alone; if nothing is left, the card says that it
        // isn't set.
        const details = [rankOfCard(card)?.name, ...fieldsOfCard(card).map(({ value }) => value)].filter(Boolean).join(' | ');
        return (
          <button
            key={id}
            type="button"
            aria-pressed={isChosen}
            class={`pressable relative flex h-15 w-41 shrink-0 items-center gap-2 rounded-card border-2 bg-(--game) px-2 text-start ${isChosen ? 'border-accent' : 'border-transparent'}`}
            style={{ '--game': gameCardColour(id) }}
            onClick={() => (isChosen ? void edit(card) : onChoose(id))}
          >
            {picture && <Picture name={picture} class="size-9 shrink-0 rounded-chip" />}
            <span class="min-w-0 flex-1">
              <span class={`block truncate font-semibold text-xs ${isChosen ? 'pe-4' : ''}`}>{localizedName}</span>
              <span class="block truncate text-2xs">{details || lookupMessage('game_card_item_not_set')}</span>
            </span>
            {isChosen && <Picture name="assets/play_wall/ic_gamecard_edit.webp" class="absolute end-0 top-0 size-6" />}
          </button>
        );
      })}
      <button
        type="button"
        class="pressable flex h-15 w-39 shrink-0 flex-col items-center justify-center gap-1 rounded-card border-2 border-white/10 text-2xs"
        onClick={() => void add()}
      >
        <Picture name="assets/play_wall/ic_add.webp" class="size-6" />
        {lookupMessage('my_add_game_card')}
      </button>
    </div>
  );
}
