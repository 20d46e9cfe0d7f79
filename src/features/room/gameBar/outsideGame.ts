import { logWarn } from '#core/log';
import { unaryCall } from '#core/rpc';
import { lookupMessage, type PlainMessageKey } from '#l10n';
import { deviceSystem } from '#platform/device';
import { openOutside } from '#platform/openOutside';
import { Channel } from '#proto/channel/channel_pb';
import { GameType } from '#proto/channel/joining_pb';
import type { Room } from '../room';

const foundByName: readonly GameType[] = [GameType.GAME_AMONG_US, GameType.GAME_COD, GameType.GAME_ROBLOX];
/** Whether players find each other there by name, not by a number. */
export const isFoundByName = (game: GameType): boolean => foundByName.includes(game);

const shortNames: { readonly [Game in GameType]?: PlainMessageKey } = {
  [GameType.GAME_MLBB]: 'game_mlbb',
  [GameType.GAME_ROBLOX]: 'game_roblox',
  [GameType.GAME_FREE_FIRE]: 'game_free_fire',
  [GameType.GAME_POKEMON_UNITE]: 'game_pokemon_unite',
  [GameType.GAME_PUBG]: 'game_pubg',
  [GameType.GAME_SAUSAGE_MAN]: 'game_sausage_man',
  [GameType.GAME_AMONG_US]: 'game_among_us',
  [GameType.GAME_LOL]: 'game_lol',
  [GameType.GAME_GENSHIN]: 'game_genshin',
  [GameType.GAME_COD]: 'game_cod',
  [GameType.GAME_STUMBLE_GUYS]: 'game_stumble_guys',
};

/** "MLBB", or nothing for what has no short name */
export function shortNameOf(game: number): string {
  const name = shortNames[game as GameType];
  return name ? lookupMessage(name) : '';
}

/** "Launch MLBB" */
export function launchLabel(game: GameType): string {
  const name = shortNameOf(game);
  return name ? `${lookupMessage('channel_launch_game')} ${name}` : lookupMessage('channel_game_invite_open');
}

/** A page can't start another app by itself: it leads to the game's own page in the shop, which can. */
function shopPage({ android, apple }: Room['info']['shops']['value']): string {
  if (deviceSystem() === 'ios' && apple) return `https://apps.apple.com/app/id${apple}`;
  return `https://play.google.com/store/apps/details?id=${encodeURIComponent(android)}`;
}

/** Goes on to the game that the room is for. The room stays, and lists of rooms tell that it plays. */
export function openGame({ id: channelId, info }: Room): void {
  openOutside(shopPage(info.shops.peek()));
  unaryCall(Channel.method.startGame, { channelId }, { silent: true }).catch((error) =>
    logWarn('channel_live_manager', 'startGame error: ', error),
  );
}
