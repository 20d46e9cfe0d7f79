import { anyUnpack } from '@bufbuild/protobuf/wkt';
import { unaryCall } from '#core/rpc';
import { onThisClock } from '#core/serverClock';
import { Channel } from '#proto/channel/channel_pb';
import { ChannelNotifyMessageSchema } from '#proto/channel/notify_pb';
import type { ChannelImMessageNotify } from '#proto/channel/room_events_pb';

/** What people have said in a room, the oldest first, and when. */
export async function readHistory(channelId: bigint, signal: AbortSignal): Promise<{ at: number; said: ChannelImMessageNotify }[]> {
  const request = { channelId, policy: { policy: { case: 'initial', value: {} } } } as const;
  const { messages } = await unaryCall(Channel.method.pullMessage, request, { silent: true, signal });
  return messages.flatMap(({ message, timestamp }) => {
    const event = message && anyUnpack(message, ChannelNotifyMessageSchema)?.event;
    return event?.case === 'channelImMessage' ? { at: onThisClock(Number(timestamp)), said: event.value } : [];
  });
}
