import { unaryCall } from '#core/rpc';
import type { ChatPeer } from '#features/chat';
import { lookupMessage } from '#l10n';
import { App } from '#proto/app/app_pb';
import { ConfigType } from '#proto/app/configuration_pb';
import { GameInvite } from '#proto/game/invite/invite_pb';
import { PeerType } from '#proto/messenger/peer_pb';
import { showLocalizedToast, showToast } from '#ui/overlay';
import type { Room } from '../room';

const MOST_AT_ONCE = 99;
let most: Promise<number> | undefined;

function mostAtOnce(): Promise<number> {
  most ??= unaryCall(App.method.getConfig, { type: ConfigType.SHARE }, { silent: true }).then(
    ({ shareConfig }) => shareConfig?.shareAmountLimit || MOST_AT_ONCE,
    () => {
      most = undefined;
      return MOST_AT_ONCE;
    },
  );
  return most;
}

/** Calls people and groups into the room, all at once. False when there are too many of them. */
export async function inviteToRoom({ id: channelId, info }: Pick<Room, 'id' | 'info'>, peers: readonly ChatPeer[]): Promise<boolean> {
  const number = await mostAtOnce();
  if (peers.length > number) {
    showToast(lookupMessage('invite_join_group_member_limit_with_numbers', { number }));
    return false;
  }
  const idsOf = (wanted: PeerType) => peers.flatMap(({ id, type }) => (type === wanted ? id : []));
  const value = {
    channelId,
    tabId: BigInt(info.tabId.peek()),
    inviteFriendsUidList: idsOf(PeerType.USER),
    inviteGroupIdList: idsOf(PeerType.GROUP),
  };
  await unaryCall(GameInvite.method.createInvite, { place: { case: 'channelShareBase', value } });
  showLocalizedToast('share_success_toast_share');
  return true;
}
