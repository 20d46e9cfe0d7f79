import { create } from '@bufbuild/protobuf';
import { type ChannelShareMessage, ChannelShareMessageSchema } from '#proto/messenger/shares_pb';
import { type RoomItem, roomItemsOf } from '#server/home/roomItems';
import { entryKey } from '#server/room/joining';
import { needPresence } from '#server/room/rooms';
import type { Service } from '#server/service';

/** An invitation into the room that somebody is in. Its key opens a locked room for a while. */
export function invitationInto(service: Service, channelId: bigint, uid: bigint): ChannelShareMessage {
  needPresence(service, channelId, uid);
  const [{ channelInfo = {}, tabInfo }] = roomItemsOf(service, [channelId], uid, 'en') as [RoomItem];
  return create(ChannelShareMessageSchema, {
    channelId,
    channelName: channelInfo.name,
    displayId: channelInfo.displayId,
    channelTabIcon: tabInfo?.listBackgroundUri,
    listLogoUri: tabInfo?.listLogoUri,
    tabName: { defaultValue: tabInfo?.tabName },
    onlineCount: channelInfo.personCount,
    onMicCount: channelInfo.onMicCount,
    micCount: channelInfo.micCount,
    joinChannelToken: entryKey(service, channelId),
  });
}
