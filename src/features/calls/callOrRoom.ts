import { openPages } from '#core/pages';
import { currentUserId } from '#core/session';
import { currentRoom } from '#features/room';
import { lookupMessage } from '#l10n';
import { showTwoButtonDialog } from '#ui/overlay';
import type { Call } from './call';

/** Whoever talks, on whichever device, is in no room any more: the service has taken them out. */
export async function leaveRoom(): Promise<void> {
  if (currentRoom.peek()) await (await import('#features/room/entry/joining')).leaveChannel();
}

const LEAVE_ROOM = 'leave_room_to_talk';

/** A call and a room exclude each other. True when the person is in no room, or would leave it to talk. */
export async function wouldLeaveRoom(ringing?: Call): Promise<boolean> {
  const room = currentRoom.peek();
  if (!room) return true;
  const isPlaying = room.game.isPlaying(currentUserId.peek());
  const stopAsking = ringing?.scope.own(() =>
    openPages
      .peek()
      .find(({ name }) => name === LEAVE_ROOM)
      ?.close(),
  );
  const title = lookupMessage('in_channel_not_1v1_dialog_title');
  const message = lookupMessage(isPlaying ? 'game_leave_question' : 'in_channel_not_1v1_dialog_desc');
  const isSure = await showTwoButtonDialog({ title, message, name: LEAVE_ROOM });
  stopAsking?.();
  return isSure === true;
}
