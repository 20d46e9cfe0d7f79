import { unaryCall } from '#core/rpc';
import { ChampionService } from '#proto/champion/champion_pb';
import { ChannelType } from '#proto/core/enums_pb';
import { showRequestError } from '#ui/overlay';
import { recommendBall } from '../guides/ball';
import type { Room } from '../room';
import { askForCode } from './askForCode';
import { noteIdSent } from './guides';

/** Tells the room what the others need to play along, such as how one is found in the game. */
export async function tellCode(room: Room, wanted: Parameters<typeof askForCode>[1]): Promise<void> {
  if (!room.chat.isOpenToMe.peek()) return room.chat.tellClosed();
  const told = await askForCode(room, wanted);
  if (!told) return;
  try {
    await room.chat.tellCode(told.kind === 'gameName' ? 'gameId' : told.kind, told.text);
    if (wanted !== 'identity') return;
    // Opponents find the team by it.
    if (room.info.type === ChannelType.COMPETITION)
      await unaryCall(ChampionService.method.sendGameID, { gameProfile: { gameId: told.text } });
    noteIdSent();
    void recommendBall(room); // it waits for its turn, also for the end of what has asked for the code
  } catch (error) {
    showRequestError(error);
  }
}
