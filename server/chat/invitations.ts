import { create, fromBinary } from '@bufbuild/protobuf';
import { type Payload, PayloadSchema } from '#proto/messenger/message_pb';
import { PeerType } from '#proto/messenger/peer_pb';
import { type ChannelShareMessage, ChannelShareMessageSchema } from '#proto/messenger/shares_pb';
import type { Service } from '#server/base/service';
import { type RoomItem, roomItemsOf } from '#server/home/roomItems';
import { entryKey } from '#server/room/entryKeys';
import { needPresence } from '#server/room/rights';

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
    joinChannelToken: entryKey(service, channelId, uid),
  });
}

const CALL_MS = 10 * 60_000;

const calls: readonly Payload['content']['case'][] = ['gameInviteMessage', 'groupGameInviteMessage', 'channelShareMessage'];

/** Whether one has called the other into this room a moment ago, alone or with a whole group: then any way in will do. */
export function hasCalledInto(service: Service, channelId: bigint, by: bigint, uid: bigint, after = 0): boolean {
  const sent = service.database.all<{ payload: Uint8Array }>(
    `SELECT payload FROM message WHERE sender = ?1 AND sender_kind = ${PeerType.USER} AND sent_at > ?3 AND status = 0
     AND receiver IN (SELECT ?2 UNION SELECT group_id FROM group_member WHERE uid = ?2 AND NOT gone)`,
    [by, uid, Math.max(after, service.now() - CALL_MS)],
  );
  return sent.some(({ payload }) => {
    const { content } = fromBinary(PayloadSchema, payload);
    return calls.includes(content.case) && (content.value as { channelId: bigint }).channelId === channelId;
  });
}
