import { logWarn } from '#core/log';
import { unaryCall } from '#core/rpc';
import { myProfile } from '#features/account';
import { ChampionService } from '#proto/champion/champion_pb';
import { ChannelType } from '#proto/core/enums_pb';
import { showLocalizedToast, showRequestError } from '#ui/overlay';
import { recommendBall } from '../guides/ball';
import type { Room } from '../room';
import { askForCode } from './askForCode';
import { noteIdSent } from './guides';

/** Tells the room what the others need to play along, such as how one is found in the game. */
export async function tellCode(room: Room, wanted: Parameters<typeof askForCode>[1]): Promise<void> {
  const { chat, info } = room;
  const isForOpponents = wanted === 'identity' && info.type === ChannelType.COMPETITION;
  if (!chat.isOpenToMe.peek() && !isForOpponents) return chat.tellClosed();
  const told = await askForCode(room, wanted);
  if (!told) return;
  try {
    // Opponents find the team by it, whoever may write in the chat.
    if (isForOpponents) await unaryCall(ChampionService.method.sendGameID, { gameProfile: { gameId: told.text } });
    if (!chat.isOpenToMe.peek()) return showLocalizedToast('share_success_toast_share');
    await chat.tellCode(told.kind === 'gameName' ? 'gameId' : told.kind, told.text);
    if (wanted !== 'identity') return;
    noteIdSent();
    const card = info.more.peek()?.tagCollectionId;
    if (myProfile.peek()?.gameTags.some(({ id }) => id === card)) {
      const { completeIdentity } = await import('#features/profile/gameCards/editGameCard');
      completeIdentity(card!, told.text).catch((error) => logWarn('game_card', 'the ID is not on the card', error));
    }
    void recommendBall(room); // it waits for its turn, also for the end of what has asked for the code
  } catch (error) {
    showRequestError(error);
  }
}
