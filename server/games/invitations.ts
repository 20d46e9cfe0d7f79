import type { MessageInitShape } from '@bufbuild/protobuf';
import { Code } from '@connectrpc/connect';
import { GameInvite } from '#proto/game/invite/invite_pb';
import { GameInviteMessageSource, GameInviteMessageStatus } from '#proto/messenger/invitations_pb';
import type { PayloadSchema } from '#proto/messenger/message_pb';
import { PeerType } from '#proto/messenger/peer_pb';
import { callerOf, languageOf } from '#server/caller';
import { type End, sendMessage, user } from '#server/chat/messages';
import { receiverOf } from '#server/chat/sending';
import { named } from '#server/configuration/names';
import { roomTabOf } from '#server/configuration/tabs';
import { blocks, follows } from '#server/contacts/follows';
import { ownRoomOf } from '#server/home/ownRoom';
import { pictureUrl } from '#server/pictures/pictures';
import { refusal } from '#server/refusal';
import { peopleIn } from '#server/room/presence';
import { needPresence, roomOf } from '#server/room/rooms';
import type { Router, Service } from '#server/service';

const MINUTE_MS = 60_000;
const OPEN_SECONDS = 600;
const MOST_AT_ONCE = 50;

/** What an invitation tells of a room and of what is played there. */
function invitationTo(service: Service, channelId: bigint, language: string, source: GameInviteMessageSource) {
  const room = roomOf(service, channelId);
  const tab = roomTabOf(room.tab_id);
  const createTime = BigInt(Math.floor(service.now() / 1000));
  return {
    channelId,
    channelName: room.name,
    channelOnlineCount: peopleIn(service, channelId),
    gameInviteStr: room.name,
    gameInviteIcon: tab && pictureUrl(tab.icon),
    createTime,
    currentSvrTime: createTime,
    expireTime: OPEN_SECONDS,
    status: GameInviteMessageStatus.STATUS_NORMAL,
    tabId: room.tab_id,
    tabName: named(tab?.name ?? '', language),
    source,
  };
}

export function routes(router: Router, service: Service) {
  type Invitation = ReturnType<typeof invitationTo>;
  const infoOf = (initiatorUid: bigint, { channelId, createTime, tabId }: Invitation) => ({
    inviteInfo: { initiatorUid, targetChannelId: channelId, createTime, expireTime: OPEN_SECONDS, tabId },
  });

  /** The same invitation within a minute is still one. */
  function invite(uid: bigint, receiver: End, payload: MessageInitShape<typeof PayloadSchema>) {
    const minute = BigInt(Math.floor(service.now() / MINUTE_MS));
    sendMessage(service, { sender: user(uid), receiver, payload, clientId: receiver.id, clientTime: minute });
  }

  router.rpc(GameInvite.method.createGameInviteInChannel, ({ channelId, inviteFriendsUidList }, context) => {
    const uid = callerOf(context);
    needPresence(service, channelId, uid);
    const value = invitationTo(service, channelId, languageOf(context), GameInviteMessageSource.SOURCE_FROM_CHANNEL_FRIEND);
    const isFriend = (friend: bigint) => follows(service, friend, uid) && follows(service, uid, friend) && !blocks(service, friend, uid);
    for (const friend of new Set(inviteFriendsUidList.slice(0, MOST_AT_ONCE).filter(isFriend)))
      invite(uid, user(friend), { content: { case: 'gameInviteMessage', value } });
    return infoOf(uid, value);
  });

  // From a conversation, into the person's own room
  router.rpc(GameInvite.method.createInvite, ({ place }, context) => {
    const uid = callerOf(context);
    const room = ownRoomOf(service, uid);
    if (place.case !== 'imBase' || !room) throw refusal(Code.FailedPrecondition, 'NO_ROOM', 'Please create a room first');
    const receiver = receiverOf(service, uid, { id: place.value.targetUid, type: PeerType.USER });
    const value = invitationTo(service, room.id, languageOf(context), GameInviteMessageSource.SOURCE_FROM_IM_V2);
    invite(uid, receiver, { content: { case: 'gameInviteMessage', value } });
    return infoOf(uid, value);
  });
  router.rpc(GameInvite.method.shareGameInviteToGroup, ({ targetGroupList }, context) => {
    const uid = callerOf(context);
    const room = ownRoomOf(service, uid);
    if (!room) throw refusal(Code.FailedPrecondition, 'NO_ROOM', 'Please create a room first');
    const { channelId, gameInviteIcon, gameInviteStr, tabName } = invitationTo(
      service,
      room.id,
      languageOf(context),
      GameInviteMessageSource.SOURCE_FROM_IM_V2,
    );
    for (const id of new Set(targetGroupList.slice(0, MOST_AT_ONCE))) {
      const value = { channelId, gameInviteIcon, gameInviteStr, tabName };
      invite(uid, receiverOf(service, uid, { id, type: PeerType.GROUP }), { content: { case: 'groupGameInviteMessage', value } });
    }
    return {};
  });
}
