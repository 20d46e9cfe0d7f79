/*
 * Invites a person or a group to a game and moves the inviter into their own room. Everything that
 * can stop it is asked first: a team game in progress, leaving somebody else's room, a running
 * call. Then the own room is found or created and set to the wanted tab before the invitation goes
 * out, and opened last.
 */
import { unaryCall } from '#core/rpc';
import type { ChatPeer } from '#features/chat';
import { currentRoom, openRoomByLink } from '#features/room';
import { lookupMessage } from '#l10n';
import { TabType } from '#proto/core/enums_pb';
import { GameInvite, ImBaseSource } from '#proto/game/invite/invite_pb';
import { PeerType } from '#proto/messenger/peer_pb';
import type { TabInfo } from '#proto/topic_channel/tab_pb';
import { TopicChannel } from '#proto/topic_channel/topic_channel_pb';
import { runWithLoading, showLocalizedToast, showRequestError, showTwoButtonDialog } from '#ui/overlay';

const CREATED_FROM_CHAT = 7;

/** The person's own room, opened now if they have none. */
async function ownRoom(wanted: number): Promise<{ id: bigint; tabId?: number | undefined; isNew?: boolean } | undefined> {
  const { channelInfo, tabInfo } = await runWithLoading(() => unaryCall(TopicChannel.method.getMyChannelInfo, {}));
  // Without tab information tabId stays undefined, which the caller treats as a different tab.
  if (channelInfo?.channelId) return { id: channelInfo.channelId, tabId: tabInfo?.tabId };
  showLocalizedToast('channel_create_room_first_toast');
  const { createRoomBySheet } = await import('#features/home/create/newRoomSheet');
  const id = await createRoomBySheet(wanted);
  // No id means that no room was made, and the invitation is given up.
  return id ? { id, isNew: true } : undefined;
}

const mayLeaveRoom = () =>
  showTwoButtonDialog({
    title: lookupMessage('game_invite_user_in_channel_dialog_title'),
    message: lookupMessage('game_invite_user_in_channel_dialog_content'),
    confirmLabel: lookupMessage('ok'),
  });

/** Calls somebody, or a group, to a game in the person's own room, and brings the person there. Gives whether it was done. */
export async function inviteToGame(
  peer: ChatPeer,
  { tabId, tabName, tabType }: Pick<TabInfo, 'tabId' | 'tabName' | 'tabType'>,
): Promise<boolean> {
  const room = currentRoom.peek();
  if (tabType === TabType.TEAM_GAME && room?.info.kind.peek() === 'game') {
    showLocalizedToast('im_invite_exit_game_toast'); // the game in the room would end for everybody
    return false;
  }
  // An owner is not asked, since the invitation leads to their own room anyway.
  if (room && !room.roles.isOwner.peek() && !(await mayLeaveRoom())) return false;
  // Else a friend would be called into a room where nobody comes.
  if (!(await (await import('#features/calls/calling')).confirmLeaveCallForRoom())) return false;
  // Errors from here on are shown and give false; those of the questions above reject to the
  // caller.
  try {
    const own = await ownRoom(tabId);
    if (!own) return false;
    const { id, isNew } = own;
    await runWithLoading(async () => {
      // A room just created carries no tabId, so it is switched as well.
      if (own.tabId !== tabId) await unaryCall(TopicChannel.method.switchTab, { channelId: id, tabId });
      await invite(peer, { id, tabId, tabName });
    });
    // Whoever is already in their own room stays there. The result does not wait for the room to
    // open.
    if (room?.id !== id) void openRoomByLink(id, { channel_source: isNew ? CREATED_FROM_CHAT : undefined });
    return true;
  } catch (error) {
    showRequestError(error);
    return false;
  }
}

function invite({ id: peerId, type }: ChatPeer, { id: targetChannel, tabId, tabName }: { id: bigint; tabId: number; tabName: string }) {
  if (type === PeerType.GROUP) return unaryCall(GameInvite.method.shareGameInviteToGroup, { targetGroupList: [peerId], gameName: tabName });
  const value = { targetUid: peerId, tabId: BigInt(tabId), tabName, source: ImBaseSource.SOURCE_FROM_IM_V2, targetChannel };
  return unaryCall(GameInvite.method.createInvite, { place: { case: 'imBase', value } });
}
