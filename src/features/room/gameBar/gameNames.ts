/*
 * Turns a game's number into its localized short name, with an empty string for games outside the
 * table, so that callers can test the result and fall back to a general label.
 */
import { lookupMessage, type PlainMessageKey } from '#l10n';
import { TabInfoGameType } from '#proto/topic_channel/tab_pb';

/**
 * Partial on purpose of the type: a game may be missing, but a key outside the enum doesn't
 * compile.
 */
const shortNames: { readonly [Game in TabInfoGameType]?: PlainMessageKey } = {
  [TabInfoGameType.GAME_MLBB]: 'game_mlbb',
  [TabInfoGameType.GAME_ROBLOX]: 'game_roblox',
  [TabInfoGameType.GAME_FREE_FIRE]: 'game_free_fire',
  [TabInfoGameType.GAME_POKEMON_UNITE]: 'game_pokemon_unite',
  [TabInfoGameType.GAME_PUBG]: 'game_pubg',
  [TabInfoGameType.GAME_SAUSAGE_MAN]: 'game_sausage_man',
  [TabInfoGameType.GAME_AMONG_US]: 'game_among_us',
  [TabInfoGameType.GAME_LOL]: 'game_lol',
  [TabInfoGameType.GAME_GENSHIN]: 'game_genshin',
  [TabInfoGameType.GAME_COD]: 'game_cod',
  [TabInfoGameType.GAME_STUMBLE_GUYS]: 'game_stumble_guys',
};

/** "MLBB", or nothing for what has no short name */
export function shortNameOf(game: number): string {
  // launchLabel passes a GameType, so the lookup relies on both enums numbering these games alike.
  const name = shortNames[game as TabInfoGameType];
  return name ? lookupMessage(name) : '';
}
