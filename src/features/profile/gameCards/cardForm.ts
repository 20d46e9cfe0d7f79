import { signal } from '@preact/signals';
import { logWarn } from '#core/log';
import { unaryCall } from '#core/rpc';
import { sessionScope } from '#core/session';
import { myProfile, refreshMyProfile } from '#features/account';
import { registrationProblem, sectionValidityMessage, unfinishedSections } from '#features/account/tags/validity';
import { forgetModes } from '#features/home/match/lastModes';
import { RANKED_GAME } from '#features/people/rankedGame';
import { lookupMessage } from '#l10n';
import { TagCollectionType } from '#proto/core/enums_pb';
import { MlbbRecordV2IdentifyStatus } from '#proto/core/tags/mlbb_pb';
import { type Section, type TagCollection, WellKnownType } from '#proto/core/tags/tags_pb';
import { Profile } from '#proto/profile/profile_pb';
import { runWithLoading, showActionSheet, showLocalizedToast, showRequestError, showToast, showTwoButtonDialog } from '#ui/overlay';
import { createAlbum } from '../album/album';
import { saveAlbum } from '../album/saveAlbum';
import { isEvaluating } from '../strength/strengthCheck';
import { rankPlaceOf, recordOfCard } from './gameCard';
import { isIdentified } from './tiles';

export const saveCard = (tags: TagCollection): Promise<void> =>
  runWithLoading(async () => {
    await unaryCall(Profile.method.operateTags, { operation: { case: 'updateTags', value: { tags } } });
    await refreshMyProfile();
  });

/** "ID: 6 to 16 letters" */
function problemOf(section: Section): string {
  const [name, text] = [section.localizedName, sectionValidityMessage(section)];
  return text.includes(name) ? text : `${name}: ${text}`;
}

/** A game card while it is being written, with the screenshots that go with it; `close` ends that, and tells whether it was saved. */
export function createCardForm(saved: TagCollection, close: (isSaved: boolean) => void) {
  const card = signal(saved);
  const missing = signal<readonly string[]>([]);
  const isChanged = signal(false);
  /** Fields keep their text while one writes: those of an emptied card are new ones. */
  const round = signal(0);
  const album = createAlbum(saved.id);
  const albumLoaded = album.load().catch((error) => logWarn('game_card', 'the screenshots are not known', error));

  let isCleared = false;
  const isBusy = () => saved.id === RANKED_GAME && isEvaluating.peek();

  /** A rank that was read from the game is no longer proven once it is changed. */
  async function change(next: TagCollection) {
    const before = card.peek();
    if (isIdentified(recordOfCard(before)) && rankPlaceOf(next) !== rankPlaceOf(before)) {
      if (!(await showTwoButtonDialog({ message: lookupMessage('game_orc_edit_rank_content') }))) return;
      next = withoutProof(next);
    }
    card.value = next;
    isChanged.value = true;
    const stillMissing = missing.peek().filter((id) => unfinishedSections(next).some((section) => section.id === id));
    if (stillMissing.length < missing.peek().length) missing.value = stillMissing;
  }

  async function save() {
    if (isBusy()) return showLocalizedToast('game_orc_identifying');
    const tags = isCleared && recordOfCard(saved) ? card.peek() : withNews(card.peek(), saved);
    const unfinished = unfinishedSections(tags);
    missing.value = unfinished.map(({ id }) => id);
    if (unfinished.length) {
      const isPlace = registrationProblem(tags) === 'noLane';
      return showToast(isPlace ? lookupMessage('game_card_toast_role_lane') : problemOf(unfinished[0]!));
    }
    try {
      await saveCard(tags);
      forgetModes(saved.tabId);
      if (!album.hasChanges.peek() || (await saveAlbum(album))) close(true);
    } catch (error) {
      showRequestError(error);
    }
  }

  /** Nobody has to wait here until their screenshots have been read. */
  function saveOnceRead() {
    showLocalizedToast('game_orc_identifying');
    const stop = sessionScope().own(
      isEvaluating.subscribe((isRunning) => {
        if (isRunning) return;
        stop();
        void save();
      }),
    );
  }

  /** Whoever leaves keeps what they have changed, unless something is missing that a card needs. */
  async function mayLeave(): Promise<boolean> {
    if (!isChanged.peek() && !album.hasChanges.peek()) return true;
    if (!unfinishedSections(card.peek()).length) {
      if (isBusy()) saveOnceRead();
      else await save(); // which says so when it fails; without a network nobody is kept here
      return true;
    }
    const message = lookupMessage('game_card_submit_validate_dialog_title');
    const confirmLabel = lookupMessage('my_edit');
    const cancelLabel = lookupMessage('game_card_submit_validate_dialog_negative_button');
    return (await showTwoButtonDialog({ message, confirmLabel, cancelLabel })) === false;
  }

  function clear() {
    card.value = emptied(card.peek());
    isCleared = true;
    void albumLoaded.then(() => {
      for (const picture of album.pictures.peek()) album.remove(picture);
    });
    round.value += 1;
    isChanged.value = true;
  }

  async function remove() {
    const value = { tagsType: TagCollectionType.GAME, tagsId: saved.id };
    try {
      await runWithLoading(async () => {
        await unaryCall(Profile.method.operateTags, { operation: { case: 'deleteTags', value } });
        await refreshMyProfile();
      });
      close(false);
    } catch (error) {
      showRequestError(error);
    }
  }

  function askToRemove() {
    if (isBusy()) return showLocalizedToast('game_orc_identifying_toast');
    void showActionSheet(
      [
        { label: lookupMessage('game_orc_clear_info'), action: clear },
        { label: lookupMessage('game_orc_delete_game'), action: remove, danger: true },
      ],
      { label: 'my_game_card' },
    );
  }

  return { card, missing, album, albumLoaded, round, change, save, mayLeave, askToRemove };
}

/** What the service reads from screenshots */
const isFromGame = ({ mlbbRecordV2, wellKnownType }: Section) =>
  mlbbRecordV2 !== undefined || wellKnownType === WellKnownType.RANK || wellKnownType === WellKnownType.COMMONLY_USED_HERO;

/** What screenshots tell is as it stands now, unless the person has changed it: they may have been read since the form was opened. */
function withNews(form: TagCollection, saved: TagCollection): TagCollection {
  const now = myProfile.peek()?.gameTags.find(({ id }) => id === form.id);
  if (!now) return form;
  const isRead = isIdentified(recordOfCard(now)) && !isIdentified(recordOfCard(saved));
  const kept = form.sections.filter(
    (section) =>
      !isFromGame(section) ||
      (!saved.sections.includes(section) && !(isRead && (section.mlbbRecordV2 || section.wellKnownType === WellKnownType.RANK))),
  );
  return { ...form, sections: now.sections.map((section) => kept.find(({ id }) => id === section.id) ?? section) };
}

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
