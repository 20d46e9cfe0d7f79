import { signal } from '@preact/signals';
import { logWarn } from '#core/log';
import { unaryCall } from '#core/rpc';
import { currentLanguage } from '#l10n';
import type { TagCollection } from '#proto/core/tags/tags_pb';
import { Profile } from '#proto/profile/profile_pb';
import { GetTagsConfigRequestType } from '#proto/profile/tags_pb';

/** The games that people play together, with what can be told of oneself in each: rank, lane … */
export const games = signal<readonly TagCollection[]>([]);

/** The language in which the service was asked for them. */
let language = '';

export async function loadGames(): Promise<void> {
  if (language === currentLanguage.peek()) return;
  const asked = currentLanguage.peek();
  try {
    const { tagsConfigList } = await unaryCall(Profile.method.getTagsConfig, { type: GetTagsConfigRequestType.REGISTER }, { silent: true });
    games.value = tagsConfigList;
    language = asked;
  } catch (error) {
    logWarn('games', 'the games are not known', error);
  }
}

// Whoever changes the language may have them on the screen.
currentLanguage.subscribe(() => void (language && loadGames()));

/** The answers that can be given to one question of a game: the ranks of Mobile Legends, for instance. */
export const tagsOf = (gameId: string, sectionId: string) =>
  games.value.find(({ id }) => id === gameId)?.sections.find(({ id }) => id === sectionId)?.tagsSelectorInput?.tags ?? [];
