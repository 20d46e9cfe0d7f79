/*
 * Sorts the chosen peers into people and groups and sends both lists with the room's id and tab in
 * a single request.
 */
import { unaryCall } from '#core/rpc';
import type { ChatPeer } from '#features/chat';
import { GameInvite } from '#proto/game/invite/invite_pb';
import { PeerType } from '#proto/messenger/peer_pb';
import { showLocalizedToast } from '#ui/overlay';
import type { Room } from '../room';

/** Calls people and groups into the room, all at once. */
export async function inviteToRoom({ id: channelId, info }: Pick<Room, 'id' | 'info'>, peers: readonly ChatPeer[]): Promise<void> {
  const idsOf = (wanted: PeerType) => peers.flatMap(({ id, type }) => (type === wanted ? id : []));
  const value = {
    channelId,
    tabId: BigInt(info.tabId.peek()),
    inviteFriendsUidList: idsOf(PeerType.USER),
    inviteGroupIdList: idsOf(PeerType.GROUP),
  };
  // A failure is left to the caller, and the toast is then skipped, so it appears only for
  // invitations that went out.
  await unaryCall(GameInvite.method.createInvite, { place: { case: 'channelShareBase', value } });
  showLocalizedToast('share_success_toast_share');
}
