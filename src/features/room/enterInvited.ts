import { currentPageName } from '#core/pages';
import { lookupMessage } from '#l10n';
import { showLocalizedToast, showTwoButtonDialog } from '#ui/overlay';
import { currentRoom, currentRoomId, openRoomByLink } from './index';

/** Brings the person into a room to which somebody has called them: out of another one only when they agree. */
export async function enterInvited(channelId: bigint, way?: Parameters<typeof openRoomByLink>[1]): Promise<void> {
  const here = currentRoomId.peek();
  if (here === channelId) {
    if (currentPageName.peek() === 'channel_live') showLocalizedToast('user_already_in_channel');
    else void openRoomByLink(channelId);
    const room = currentRoom.peek();
    if (room && !room.seats.mine.peek()) await (await import('./seats/holdMic')).holdMic(room);
    return;
  }
  const isElsewhere = here > 0n;
  if (isElsewhere && !(await showTwoButtonDialog({ message: lookupMessage('channel_game_invite_im_join_new_channel_notice') }))) return;
  await openRoomByLink(channelId, way);
}

/** Leads to a room that shows up beside the own one. A tap there must cost nobody their seat: who has one is asked. */
export const lookInto = (channelId: bigint): Promise<unknown> =>
  currentRoom.peek()?.seats.mine.peek() ? enterInvited(channelId) : openRoomByLink(channelId);
