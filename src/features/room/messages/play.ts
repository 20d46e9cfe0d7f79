import { showRequestError } from '#ui/overlay';
import type { Room } from '../room';

/** Throws the dice, or plays rock paper scissors, for all to see in the chat. */
export function play({ chat }: Room, game: 'dice' | 'hands'): void {
  if (chat.isOpenToMe.peek()) chat.play(game).catch(showRequestError);
  else chat.tellClosed();
}
