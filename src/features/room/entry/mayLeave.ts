import { currentUserId } from '#core/session';
import { lookupMessage } from '#l10n';
import { showTwoButtonDialog } from '#ui/overlay';
import { currentRoom } from '../currentRoom';

/** Whoever plays with others here is asked first: they would lose the match by leaving. */
export async function mayLeaveMatch(): Promise<boolean> {
  if (!currentRoom.peek()?.game.isPlaying(currentUserId.peek())) return true;
  const message = lookupMessage('game_leave_question');
  return (await showTwoButtonDialog({ message, confirmLabel: lookupMessage('channel_exit_text'), danger: true })) === true;
}
