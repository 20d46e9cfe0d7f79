import { useSignal } from '@preact/signals';
import type { OpenPage } from '#core/pages';
import { unaryCall } from '#core/rpc';
import { myProfile, refreshMyProfile } from '#features/account';
import { TagCollectionEditor } from '#features/account/tags/TagCollectionEditor';
import { sectionValidity, sectionValidityMessage } from '#features/account/tags/validity';
import { lookupMessage } from '#l10n';
import type { TagCollection } from '#proto/core/tags/tags_pb';
import { Profile } from '#proto/profile/profile_pb';
import { GetTagsConfigRequestType } from '#proto/profile/tags_pb';
import { CapsuleButton } from '#ui/CapsuleButton';
import { Chip } from '#ui/chips';
import { Fetched } from '#ui/Fetched';
import { runWithLoading, showRequestError, showSheet, showToast } from '#ui/overlay';
import { EmptyStateView } from '#ui/StatePlaceholder';
import { showValueEditSheet } from '#ui/ValueEditSheet';
import { identityOfCard } from './gameCard';

/** Lets the person change what one of their game cards says, or add a card when none is given. True when they have saved it. */
export async function editGameCard(card?: TagCollection): Promise<boolean> {
  const options = { title: card?.localizedName || lookupMessage('my_game_card'), name: 'game_card' };
  const draw = (sheet: OpenPage<boolean>) =>
    card ? (
      <Editor cards={[card]} sheet={sheet} />
    ) : (
      <Fetched fetch={findNewGames} class="min-h-48">
        {(games) => (games.length ? <Editor cards={games} sheet={sheet} /> : <EmptyStateView />)}
      </Fetched>
    );
  return (await showSheet<boolean>(draw, options)) === true;
}

const ownCardOf = async (gameId: string) =>
  (await runWithLoading(() => unaryCall(Profile.method.getMyTags, { collectionId: gameId }))).tagCollection;

/** The same for the card of one game, which they may have or not. */
export async function editCardOf(gameId: string): Promise<boolean> {
  try {
    const card = await ownCardOf(gameId);
    return card ? await editGameCard(card) : false;
  } catch (error) {
    showRequestError(error);
    return false;
  }
}

/** Asks only how others find them in the game. Where the card lacks more than that, all of it is asked. */
export async function editIdentityOf(gameId: string, { inRoom = false } = {}): Promise<void> {
  try {
    const card = await ownCardOf(gameId);
    const input = card && identityOfCard(card)?.textInput;
    if (!input) return;
    const { value, config } = input;
    const [title, hint] = [lookupMessage('channel_game_setting_title'), lookupMessage('channel_invite_set_fill')];
    const maxLength = config?.maxLength;
    const entered = await showValueEditSheet({ title, hint, value, maxLength, kind: 'text', mayBeEmpty: true, inRoom });
    if (entered === undefined) return;
    input.value = entered;
    if (card.sections.some((section) => sectionValidity(section) !== 'valid')) return void (await editGameCard(card));
    await saveCard(card);
    showToast(lookupMessage('channel_game_save_success', { name: card.localizedName }));
  } catch (error) {
    showRequestError(error);
  }
}

const saveCard = (tags: TagCollection): Promise<void> =>
  runWithLoading(async () => {
    await unaryCall(Profile.method.operateTags, { operation: { case: 'updateTags', value: { tags } } });
    await refreshMyProfile();
  });

/** The games of which the person has no card yet */
async function findNewGames(): Promise<readonly TagCollection[]> {
  const taken = new Set(myProfile.peek()?.gameTags.map(({ id }) => id));
  const { tagsConfigList } = await unaryCall(Profile.method.getTagsConfig, { type: GetTagsConfigRequestType.REGISTER }, { silent: true });
  return tagsConfigList.filter(({ id }) => !taken.has(id));
}

interface EditorProps {
  /** One to change, or several to choose from */
  cards: readonly TagCollection[];
  sheet: OpenPage<boolean>;
}

function Editor({ cards, sheet }: EditorProps) {
  const edited = useSignal(cards[0]);

  async function save() {
    const tags = edited.peek();
    const wrong = tags?.sections.find((section) => sectionValidity(section) !== 'valid');
    if (!tags || wrong) return void (wrong && showToast(sectionValidityMessage(wrong)));
    try {
      await saveCard(tags);
      sheet.close(true);
    } catch (error) {
      showRequestError(error);
    }
  }

  return (
    <div class="flex flex-col gap-3 px-4 pb-6">
      {cards.length > 1 && (
        <div class="scrollbar-none -mx-4 flex gap-2 overflow-x-auto px-4">
          {cards.map((game) => (
            <Chip
              key={game.id}
              selected={game.id === edited.value?.id}
              onPress={() => {
                edited.value = game;
              }}
            >
              {game.localizedName}
            </Chip>
          ))}
        </div>
      )}
      {edited.value && (
        <TagCollectionEditor
          key={edited.value.id}
          collection={edited.value}
          onChange={(next) => {
            edited.value = next;
          }}
        />
      )}
      <CapsuleButton wide disabled={!edited.value} onPress={save}>
        {lookupMessage('my_save')}
      </CapsuleButton>
    </div>
  );
}
