import { currentPageName } from '#core/pages';
import { unaryCall } from '#core/rpc';
import { lookupMessage } from '#l10n';
import { TopicChannel } from '#proto/topic_channel/topic_channel_pb';
import { showLocalizedToast, showRequestError, showTwoButtonDialog } from '#ui/overlay';
import { currentRoom, currentRoomId, openRoomByLink } from './index';

function isEmpty(channelId: bigint): Promise<boolean> {
  const ask = unaryCall(TopicChannel.method.getTopicChannelInfo, { channelId }, { silent: true });
  return ask.then(
    ({ info }) => info?.channelInfo?.personCount === 0,
    () => false, // whoever enters learns the reason
  );
}

const askAboutEmptyRoom = () =>
  showTwoButtonDialog({
    message: lookupMessage('channel_game_invite_im_join_channel_empty_notice'),
    confirmLabel: lookupMessage('ok'),
  });

/** Brings the person into a room to which somebody has called them: out of another one, or where nobody is any more, only when they agree. */
export async function enterInvited(channelId: bigint, way?: Parameters<typeof openRoomByLink>[1], isMeeting = false): Promise<void> {
  const here = currentRoomId.peek();
  if (here === channelId) {
    if (currentPageName.peek() === 'channel_live') showLocalizedToast('user_already_in_channel');
    else void openRoomByLink(channelId);
    const room = currentRoom.peek();
    if (room) await (await import('./seats/holdMic')).holdMic(room).catch(showRequestError);
    return;
  }
  const isElsewhere = here > 0n;
  if (isElsewhere && !(await showTwoButtonDialog({ message: lookupMessage('channel_game_invite_im_join_new_channel_notice') }))) return;
  // Where two have agreed to meet, one is the first.
  if (!isElsewhere && !isMeeting && (await isEmpty(channelId)) && !(await askAboutEmptyRoom())) return;
  await openRoomByLink(channelId, way);
}

/** Leads to a room that shows up beside the own one. A tap there must cost nobody their seat: who has one is asked. */
export const lookInto = (channelId: bigint): Promise<unknown> =>
  currentRoom.peek()?.seats.mine.peek() ? enterInvited(channelId) : openRoomByLink(channelId);
