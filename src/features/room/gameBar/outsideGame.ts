import { logWarn } from '#core/log';
import { unaryCall } from '#core/rpc';
import { lookupMessage } from '#l10n';
import { openInShop } from '#platform/openOutside';
import { Channel } from '#proto/channel/channel_pb';
import { GameType } from '#proto/channel/joining_pb';
import type { Room } from '../room';
import { shortNameOf } from './gameNames';

const foundByName: readonly GameType[] = [GameType.GAME_AMONG_US, GameType.GAME_COD, GameType.GAME_ROBLOX];
/** Whether players find each other there by name, not by a number. */
export const isFoundByName = (game: GameType): boolean => foundByName.includes(game);

/** "Launch MLBB" */
export function launchLabel(game: GameType): string {
  const name = shortNameOf(game);
  return name ? `${lookupMessage('channel_launch_game')} ${name}` : lookupMessage('channel_game_invite_open');
}

/** Goes on to the game that the room is for. The room stays, and lists of rooms tell that it plays. */
export function openGame({ id: channelId, info }: Room): void {
  openInShop(info.shops.peek());
  unaryCall(Channel.method.startGame, { channelId }, { silent: true }).catch((error) =>
    logWarn('channel_live_manager', 'startGame error: ', error),
  );
}
