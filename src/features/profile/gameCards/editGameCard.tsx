import type { OpenPage } from '#core/pages';
import { unaryCall } from '#core/rpc';
import { currentUserId } from '#core/session';
import { myProfile, refreshMyProfile } from '#features/account';
import { TagCollectionEditor } from '#features/account/tags/TagCollectionEditor';
import { sectionValidity } from '#features/account/tags/validity';
import { GamePraiseTags } from '#features/people/PraiseTags';
import { RANKED_GAME } from '#features/people/rankedGame';
import { lookupMessage, type PlainMessageKey } from '#l10n';
import { TagCollectionType } from '#proto/core/enums_pb';
import type { TagCollection } from '#proto/core/tags/tags_pb';
import { Profile } from '#proto/profile/profile_pb';
import { Fetched } from '#ui/lists/Fetched';
import { runWithLoading, showRequestError, showSheet, showToast } from '#ui/overlay';
import { Picture } from '#ui/pictures/Picture';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { CompactIconButton } from '#ui/press/CompactIconButton';
import { showValueEditSheet } from '#ui/write/ValueEditSheet';
import { AlbumTiles } from '../album/AlbumTiles';
import { EvaluatePower } from '../strength/EvaluatePower';
import { offerTasksForPlayers } from '../strength/offerTasks';
import { createCardForm, saveCard } from './cardForm';
import { identityOfCard, recordOfCard } from './gameCard';
import { PowerCard } from './PowerCard';
import { isIdentified } from './tiles';

interface Occasion {
  /** They have just sat down with players, and are told what the card is good for there. */
  inRoom?: boolean;
  /** How they have told others to find them in the game: proposed where the card doesn't say it */
  identity?: string | undefined;
  /** Why they are asked for it now */
  reason?: PlainMessageKey;
}

/** Lets the person write, change or delete their card for a game. True when they have saved it. */
export async function editGameCard(card: TagCollection, { inRoom = false, reason }: Occasion = {}): Promise<boolean> {
  let sheet: OpenPage<boolean> | undefined;
  const form = createCardForm(card, (isSaved) => sheet?.close(isSaved));
  const draw = (opened: OpenPage<boolean>) => {
    sheet = opened;
    sheet.mayLeave = form.mayLeave;
    return (
      <>
        {inRoom && <Purpose />}
        {reason && <p class="px-4 pb-3 text-center text-xs">💡 {lookupMessage(reason)}</p>}
        <Editor form={form} />
      </>
    );
  };
  const isSaved = await showSheet<boolean>(draw, {
    title: inRoom ? lookupMessage('game_info_create_title') : card.localizedName,
    inRoom,
    name: 'game_card',
    trailing: myProfile.peek()?.gameTags.some(({ id }) => id === card.id) && (
      <CompactIconButton label={lookupMessage('my_delete')} onPress={form.askToRemove}>
        <Picture name="assets/my/game_card_edit_delete.webp" class="size-6" />
      </CompactIconButton>
    ),
  });
  if (isSaved && isIdentified(recordOfCard(form.card.peek()))) void offerTasksForPlayers();
  return isSaved === true;
}

const ownCardOf = async (gameId: string) =>
  (await runWithLoading(() => unaryCall(Profile.method.getMyTags, { collectionId: gameId }))).tagCollection;

/** The same for the card of one game, which they may have or not. */
export async function editCardOf(gameId: string, occasion?: Occasion): Promise<boolean> {
  try {
    const card = await ownCardOf(gameId);
    const input = card && identityOfCard(card)?.textInput;
    if (input) input.value ||= occasion?.identity ?? '';
    return card ? await editGameCard(card, occasion) : false;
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

/** Adds how others find the person to a card that doesn't say it yet, once they have told it in a room. */
export async function completeIdentity(gameId: string, identity: string): Promise<void> {
  const { tagCollection: card } = await unaryCall(Profile.method.getMyTags, { collectionId: gameId }, { silent: true });
  const input = card && identityOfCard(card)?.textInput;
  if (!input || input.value) return;
  input.value = identity;
  if (card.sections.some((section) => sectionValidity(section) !== 'valid')) return;
  await unaryCall(Profile.method.operateTags, { operation: { case: 'updateTags', value: { tags: card } } }, { silent: true });
  await refreshMyProfile();
}

const Purpose = () => (
  <p class="px-4 pb-3 text-center text-xs">
    💡 {lookupMessage('game_info_create_guide_tips')}
    <span class="block pt-1 text-ink-quiet">{lookupMessage('game_info_create_tips')}</span>
  </p>
);

const MOST_SCREENSHOTS = 3;

function Editor({ form }: { form: ReturnType<typeof createCardForm> }) {
  const { album, albumLoaded, change, save } = form;
  const card = form.card.value;
  return (
    <div class="flex flex-col gap-3 px-4">
      {card.id === RANKED_GAME && (
        <>
          <PowerCard card={card} />
          {recordOfCard(card) && <p class="text-ink-quiet text-xs">{lookupMessage('game_card_mlbb_tips')}</p>}
          <EvaluatePower source="edit" />
        </>
      )}
      <GamePraiseTags uid={currentUserId.value} gameId={card.id} />
      <TagCollectionEditor key={form.round.value} collection={card} onChange={change} missing={form.missing.value} />
      {card.type === TagCollectionType.GAME && (
        <section>
          <h3 class="flex min-h-9 items-center font-bold text-sm">{lookupMessage('decorate_card_guide_alert_photo_game_strength')}</h3>
          <Fetched fetch={() => albumLoaded}>{() => <AlbumTiles album={album} most={MOST_SCREENSHOTS} />}</Fetched>
        </section>
      )}
      <div class="sticky bottom-0 z-1 -mx-4 bg-surface px-4 pt-2 pb-4">
        <CapsuleButton wide onPress={save}>
          {lookupMessage('my_save')}
        </CapsuleButton>
      </div>
    </div>
  );
}
