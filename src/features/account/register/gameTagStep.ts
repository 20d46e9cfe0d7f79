/*
 * Holds what a new person picks about their game while registering, and sends it to the service.
 * Loading fills the signals, and the current game is derived from the list and the chosen id, so
 * an edit has to replace the entry in the list to be seen and saved. Saving reads the same signals
 * and then fetches the profile anew.
 */
import { computed, signal } from '@preact/signals';
import { logInfo } from '#core/log';
import { unaryCall } from '#core/rpc';
import { RANKED_GAME } from '#features/people/rankedGame';
import type { TagCollection } from '#proto/core/tags/tags_pb';
import { Profile } from '#proto/profile/profile_pb';
import { GetTagsConfigRequestType, UpdateTagsSource } from '#proto/profile/tags_pb';
import { refreshMyProfile } from '../session/myProfile';

const playTimeSection = 'user_game_time';

/** The games that a new person can choose from, with what they say about the one they play: another than Mobile Legends, if they have said so. */
export function createGameTagStep(playsOther = false) {
  const games = signal<readonly TagCollection[]>([]);
  const gameId = signal('');
  /** When they play; asked for whatever the game */
  const playTime = signal<TagCollection | undefined>(undefined);
  const maySkip = signal(false);
  const game = computed(() => games.value.find(({ id }) => id === gameId.value));

  async function load() {
    const ask = (type: GetTagsConfigRequestType) => unaryCall(Profile.method.getTagsConfig, { type }, { silent: true });
    // Both answers are awaited before a signal changes, so when either request fails, load rejects
    // and leaves the state as it was.
    const [own, other] = await Promise.all([ask(GetTagsConfigRequestType.REGISTER), ask(GetTagsConfigRequestType.USER_OTHER)]);
    const all = own.tagsConfigList.map(withSignUpSections);
    const isOther = ({ id }: TagCollection) => id !== RANKED_GAME;
    // For somebody who plays another game, RANKED_GAME moves to the end and the others keep their
    // order: [ranked, a, b] becomes [a, b, ranked].
    games.value = playsOther ? [...all.filter(isOther), ...all.filter((game) => !isOther(game))] : all;
    const [about] = other.tagsConfigList;
    // At most one section is kept, and an empty answer leaves playTime undefined.
    playTime.value = about && { ...about, sections: about.sections.filter(({ id }) => id === playTimeSection).slice(0, 1) };
    maySkip.value = own.isSkipable;
    // A choice made before a repeated load stays. With playsOther nothing is chosen in advance, so
    // game is undefined until gameId is set.
    if (!playsOther) gameId.value ||= games.value[0]?.id ?? '';
  }

  // The entry is matched by id, so a collection that isn't in the list changes nothing. A new
  // array is made because the signal only tells its readers about a new value.
  function changeGame(changed: TagCollection) {
    games.value = games.value.map((other) => (other.id === changed.id ? changed : other));
  }

  async function save() {
    const saveTags = (tags: TagCollection) => {
      const value = { tags, source: UpdateTagsSource.UPDATE_TAGS_SOURCE_REGISTER };
      return unaryCall(Profile.method.operateTags, { operation: { case: 'updateTags', value } });
    };
    // The chosen game is sent even without a selected tag, but the play time only when one of its
    // tags is selected. With neither, nothing is sent and the profile is still refreshed.
    const chosen = [game.value, hasSelection(playTime.value) ? playTime.value : undefined].filter((tags) => tags !== undefined);
    logInfo('register', `report tags : ${chosen.map(({ id }) => id)}`);
    // If one update fails, save rejects before the refresh, though the other update may have been
    // stored.
    await Promise.all(chosen.map(saveTags));
    await refreshMyProfile();
  }

  return { games, game, gameId, playTime, maySkip, load, changeGame, save };
}

const withSignUpSections = (collection: TagCollection): TagCollection => ({
  ...collection,
  sections: collection.sections.filter(({ config }) => config?.displayInSignUp),
});

/**
 * Missing collections, and sections without a selector, count as nothing selected.
 */
const hasSelection = (collection: TagCollection | undefined) =>
  collection?.sections.some(({ tagsSelectorInput }) => tagsSelectorInput?.tags.some((tag) => tag.selected)) ?? false;
