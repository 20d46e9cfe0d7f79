import { GameInvite } from '#proto/game/invite/invite_pb';
import { GameInviteMessageSource, GameInviteMessageStatus } from '#proto/messenger/invitations_pb';
import { callerOf, languageOf } from '#server/caller';
import { sendMessage, user } from '#server/chat/messages';
import { named } from '#server/configuration/names';
import { roomTabOf } from '#server/configuration/tabs';
import { blocks, follows } from '#server/contacts/follows';
import { pictureUrl } from '#server/pictures';
import { peopleIn } from '#server/room/presence';
import { needPresence, roomOf } from '#server/room/rooms';
import type { Router, Service } from '#server/service';

const MINUTE_MS = 60_000;
const OPEN_SECONDS = 600;
const MOST_AT_ONCE = 50;

export function routes(router: Router, service: Service) {
  router.rpc(GameInvite.method.createGameInviteInChannel, ({ channelId, inviteFriendsUidList }, context) => {
    const uid = callerOf(context);
    needPresence(service, channelId, uid);
    const room = roomOf(service, channelId);
    const tab = roomTabOf(room.tab_id);
    const createTime = BigInt(Math.floor(service.now() / 1000));
    const tabName = named(tab?.name ?? '', languageOf(context));
    const value = {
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
      tabName,
      source: GameInviteMessageSource.SOURCE_FROM_CHANNEL_FRIEND,
    };
    const isFriend = (friend: bigint) => follows(service, friend, uid) && follows(service, uid, friend) && !blocks(service, friend, uid);
    for (const friend of new Set(inviteFriendsUidList.slice(0, MOST_AT_ONCE).filter(isFriend))) {
      // The same invitation within a minute is still one.
      const minute = BigInt(Math.floor(service.now() / MINUTE_MS));
      const payload = { content: { case: 'gameInviteMessage', value } } as const;
      sendMessage(service, { sender: user(uid), receiver: user(friend), payload, clientId: friend, clientTime: minute });
    }
    return { inviteInfo: { initiatorUid: uid, targetChannelId: channelId, createTime, expireTime: OPEN_SECONDS, tabId: room.tab_id } };
  });
}
