import { signal } from '@preact/signals';
import { logWarn } from '#core/log';
import { unaryCall } from '#core/rpc';
import type { TagCollection } from '#proto/core/tags/tags_pb';
import { Profile } from '#proto/profile/profile_pb';
import { GetTagsConfigRequestType } from '#proto/profile/tags_pb';

/** The games that people play together, with what can be told of oneself in each: rank, lane … */
export const games = signal<readonly TagCollection[]>([]);

export async function loadGames(): Promise<void> {
  if (games.peek().length) return;
  try {
    games.value = (
      await unaryCall(Profile.method.getTagsConfig, { type: GetTagsConfigRequestType.REGISTER }, { silent: true })
    ).tagsConfigList;
  } catch (error) {
    logWarn('games', 'the games are not known', error);
  }
}

/** The answers that can be given to one question of a game: the ranks of Mobile Legends, for instance. */
export const tagsOf = (gameId: string, sectionId: string) =>
  games.value.find(({ id }) => id === gameId)?.sections.find(({ id }) => id === sectionId)?.tagsSelectorInput?.tags ?? [];
