import { logWarn } from '#core/log';
import { unaryCall } from '#core/rpc';
import { myProfile } from '#features/account';
import { ChampionService } from '#proto/champion/champion_pb';
import { ChannelType } from '#proto/core/enums_pb';
import { showLocalizedToast } from '#ui/overlay';
import { recommendBall } from '../guides/ball';
import type { Room } from '../room';
import { askForCode } from './askForCode';
import { noteIdSent } from './guides';

/** Tells the room what the others need to play along, such as how one is found in the game. */
export async function tellCode(room: Room, wanted: Parameters<typeof askForCode>[1]): Promise<void> {
  const { chat, info } = room;
  const isForOpponents = wanted === 'identity' && info.type === ChannelType.COMPETITION;
  if (!chat.isOpenToMe.peek() && !isForOpponents) return chat.tellClosed();
  const told = await askForCode(room, wanted, async ({ kind, text }) => {
    // Opponents find the team by it, whoever may write in the chat.
    if (isForOpponents) await unaryCall(ChampionService.method.sendGameID, { gameProfile: { gameId: text } });
    if (chat.isOpenToMe.peek()) await chat.tellCode(kind === 'gameName' ? 'gameId' : kind, text);
  });
  if (!told || wanted !== 'identity') return;
  if (!chat.isOpenToMe.peek()) showLocalizedToast('share_success_toast_share');
  noteIdSent();
  const card = info.more.peek()?.tagCollectionId;
  if (myProfile.peek()?.gameTags.some(({ id }) => id === card)) {
    const { completeIdentity } = await import('#features/profile/gameCards/editGameCard');
    completeIdentity(card!, told.text).catch((error) => logWarn('game_card', 'the ID is not on the card', error));
  }
  void recommendBall(room); // it waits for its turn, also for the end of what has asked for the code
}
