import { signal } from '@preact/signals';
import { useState } from 'preact/hooks';
import { logWarn } from '#core/log';
import type { OpenPage } from '#core/pages';
import { unaryCall } from '#core/rpc';
import { currentUserId } from '#core/session';
import { myProfile, refreshMyProfile } from '#features/account';
import { TagCollectionEditor } from '#features/account/tags/TagCollectionEditor';
import { registrationProblem, sectionValidity, sectionValidityMessage, unfinishedSections } from '#features/account/tags/validity';
import { GamePraiseTags } from '#features/people/PraiseTags';
import { lookupMessage } from '#l10n';
import { TagCollectionType } from '#proto/core/enums_pb';
import { MlbbRecordV2IdentifyStatus } from '#proto/core/tags/mlbb_pb';
import type { TagCollection } from '#proto/core/tags/tags_pb';
import { Profile } from '#proto/profile/profile_pb';
import { GetTagsConfigRequestType } from '#proto/profile/tags_pb';
import { CapsuleButton } from '#ui/CapsuleButton';
import { CompactIconButton } from '#ui/CompactIconButton';
import { Chip } from '#ui/chips';
import { Fetched } from '#ui/Fetched';
import { runWithLoading, showActionSheet, showRequestError, showSheet, showToast, showTwoButtonDialog } from '#ui/overlay';
import { Picture } from '#ui/pictures/Picture';
import { EmptyStateView } from '#ui/StatePlaceholder';
import { showValueEditSheet } from '#ui/ValueEditSheet';
import { AlbumTiles } from '../album/AlbumTiles';
import { type Album, createAlbum } from '../album/album';
import { saveAlbum } from '../album/saveAlbum';
import { EvaluatePower } from '../strength/EvaluatePower';
import { offerTasksForPlayers } from '../strength/offerTasks';
import { CHECKED_GAME } from '../strength/strengthCheck';
import { identityOfCard, rankPlaceOf, recordOfCard } from './gameCard';
import { PlayerFacts } from './PlayerFacts';
import { isIdentified } from './tiles';

/**
 * Lets the person change or delete one of their game cards, or add a card when none is given. Whoever leaves keeps what they
 * have changed. True when they have saved it.
 */
export async function editGameCard(card?: TagCollection): Promise<boolean> {
  const form = createCardForm(card);
  const options = {
    title: card?.localizedName || lookupMessage('my_game_card'),
    name: 'game_card',
    trailing: card && myProfile.peek()?.gameTags.some(({ id }) => id === card.id) && (
      <CompactIconButton label={lookupMessage('my_delete')} onPress={() => form.askToRemove()}>
        <Picture name="assets/my/game_card_edit_delete.webp" class="size-6" />
      </CompactIconButton>
    ),
  };
  const draw = (sheet: OpenPage<boolean>) => {
    form.sheet = sheet;
    sheet.mayLeave = form.mayLeave;
    return card ? (
      <Editor cards={[card]} form={form} />
    ) : (
      <Fetched fetch={findNewGames} class="min-h-48">
        {(games) => (games.length ? <Editor cards={games} form={form} /> : <EmptyStateView />)}
      </Fetched>
    );
  };
  const isSaved = (await showSheet<boolean>(draw, options)) === true;
  if (isSaved && isIdentified(recordOfCard(form.card.peek()))) void offerTasksForPlayers();
  return isSaved;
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

const MOST_SCREENSHOTS = 3;

/** The card as it is being written, and what becomes of it. */
function createCardForm(saved?: TagCollection) {
  const card = signal(saved);
  const missing = signal<readonly string[]>([]);
  const isChanged = signal(false);
  const round = signal(0);
  const albums = new Map<string, Album>();
  /** Cards that were left for another game, as far as they were written */
  const begun = new Map<string, TagCollection>();
  /** The screenshots that go with the card for a game */
  function albumOf(gameId: string): Album {
    const album = albums.get(gameId) ?? createAlbum(gameId);
    if (!albums.has(gameId)) void album.load().catch((error) => logWarn('game_card', 'the screenshots are not known', error));
    albums.set(gameId, album);
    return album;
  }
  const form = {
    card,
    missing,
    albumOf,
    /** Fields keep their text while one writes: those of an emptied card are new ones. */
    round,
    sheet: undefined as OpenPage<boolean> | undefined,

    choose(game: TagCollection) {
      const before = card.peek();
      if (before && isChanged.peek()) begun.set(before.id, before);
      card.value = begun.get(game.id) ?? game;
      missing.value = [];
      isChanged.value = begun.has(game.id);
    },

    /** A rank that was read from the game is no longer proven once it is changed. */
    async change(next: TagCollection) {
      const before = card.peek();
      if (isIdentified(recordOfCard(before)) && rankPlaceOf(next) !== rankPlaceOf(before)) {
        if (!(await showTwoButtonDialog({ message: lookupMessage('game_orc_edit_rank_content') }))) return;
        next = withoutProof(next);
      }
      card.value = next;
      isChanged.value = true;
      missing.value = missing.peek().filter((id) => unfinishedSections(next).some((section) => section.id === id));
    },

    async save() {
      const tags = card.peek();
      if (!tags) return;
      const unfinished = unfinishedSections(tags);
      missing.value = unfinished.map(({ id }) => id);
      if (unfinished.length) {
        const isPlace = registrationProblem(tags) === 'noLane';
        showToast(isPlace ? lookupMessage('game_card_toast_role_lane') : sectionValidityMessage(unfinished[0]!));
        return;
      }
      try {
        await saveCard(tags);
        const album = albumOf(tags.id);
        if (!album.hasChanges.peek() || (await saveAlbum(album))) form.sheet?.close(true);
      } catch (error) {
        showRequestError(error);
      }
    },

    async mayLeave() {
      const isTouched = () => isChanged.peek() || Boolean(card.peek() && albumOf(card.peek()!.id).hasChanges.peek());
      const [other] = begun.values();
      if (!isTouched() && other) form.choose(other);
      const tags = card.peek();
      if (!tags || !isTouched()) return true;
      if (!unfinishedSections(tags).length) {
        await form.save(); // which says so when it fails; without a network nobody is kept here
        return true;
      }
      const message = lookupMessage('game_card_submit_validate_dialog_title');
      const confirmLabel = lookupMessage('my_edit');
      const cancelLabel = lookupMessage('game_card_submit_validate_dialog_negative_button');
      return (await showTwoButtonDialog({ message, confirmLabel, cancelLabel })) === false;
    },

    askToRemove: () =>
      showActionSheet([
        {
          label: lookupMessage('game_orc_clear_info'),
          action: () => {
            const tags = card.peek();
            if (!tags) return;
            card.value = emptied(tags);
            round.value += 1;
            isChanged.value = true;
          },
        },
        {
          label: lookupMessage('game_orc_delete_game'),
          danger: true,
          action: async () => {
            const value = { tagsType: TagCollectionType.GAME, tagsId: card.peek()!.id };
            try {
              await runWithLoading(async () => {
                await unaryCall(Profile.method.operateTags, { operation: { case: 'deleteTags', value } });
                await refreshMyProfile();
              });
              form.sheet?.close(false);
            } catch (error) {
              showRequestError(error);
            }
          },
        },
      ]),
  };
  return form;
}

type CardForm = ReturnType<typeof createCardForm>;

const withoutProof = (card: TagCollection): TagCollection => ({
  ...card,
  sections: card.sections.map((section) =>
    section.mlbbRecordV2
      ? { ...section, mlbbRecordV2: { ...section.mlbbRecordV2, identifyStatus: MlbbRecordV2IdentifyStatus.IDENTIFY_UNDEFINED } }
      : section,
  ),
});

const emptied = (card: TagCollection): TagCollection => ({
  ...card,
  sections: card.sections
    .filter(({ mlbbRecordV2 }) => !mlbbRecordV2)
    .map((section) => ({
      ...section,
      textInput: section.textInput && { ...section.textInput, value: '' },
      tagsSelectorInput: section.tagsSelectorInput && {
        ...section.tagsSelectorInput,
        tags: section.tagsSelectorInput.tags.map((tag) => ({ ...tag, selected: false })),
      },
    })),
});

interface EditorProps {
  /** One to change, or several to choose from */
  cards: readonly TagCollection[];
  form: CardForm;
}

function Editor({ cards, form }: EditorProps) {
  useState(() => form.card.peek() ?? form.choose(cards[0]!));
  const card = form.card.value;
  return (
    <div class="flex flex-col gap-3 px-4 pb-6">
      {cards.length > 1 && (
        <div class="scrollbar-none -mx-4 flex gap-2 overflow-x-auto px-4">
          {cards.map((game) => (
            <Chip key={game.id} selected={game.id === card?.id} onPress={() => form.choose(game)}>
              {game.localizedName}
            </Chip>
          ))}
        </div>
      )}
      {card?.id === CHECKED_GAME && (
        <>
          <PlayerFacts card={card} onWhite most={4} />
          <EvaluatePower source="edit" />
        </>
      )}
      {card && cards.length === 1 && <GamePraiseTags uid={currentUserId.value} gameId={card.id} />}
      {card && (
        <TagCollectionEditor key={`${card.id} ${form.round.value}`} collection={card} onChange={form.change} missing={form.missing.value} />
      )}
      {card && (
        <section>
          <h3 class="flex min-h-9 items-center font-bold text-sm">{lookupMessage('decorate_card_guide_alert_photo_game_strength')}</h3>
          <AlbumTiles album={form.albumOf(card.id)} most={MOST_SCREENSHOTS} />
        </section>
      )}
      <CapsuleButton wide disabled={!card} onPress={form.save}>
        {lookupMessage('my_save')}
      </CapsuleButton>
    </div>
  );
}
