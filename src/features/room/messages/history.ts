import { create } from '@bufbuild/protobuf';
import { anyUnpack } from '@bufbuild/protobuf/wkt';
import { unaryCall } from '#core/rpc';
import { onThisClock } from '#core/serverClock';
import { Channel } from '#proto/channel/channel_pb';
import { type ChannelNotifyMessage, ChannelNotifyMessageSchema } from '#proto/channel/notify_pb';
import { type ChannelImMessageNotify, ChannelImMessageNotifySchema } from '#proto/channel/room_events_pb';

/** What stands in the chat of an event of the room: what people say, and what the room says of them. */
export function saidIn(event: ChannelNotifyMessage['event'] | undefined): ChannelImMessageNotify | undefined {
  if (event?.case === 'turnTableWinNotify') return create(ChannelImMessageNotifySchema, { message: event.value.message });
  return event?.case === 'channelImMessage' ? event.value : undefined;
}

/** What people have said in a room, the oldest first, and when. */
export async function readHistory(channelId: bigint, signal: AbortSignal): Promise<{ at: number; said: ChannelImMessageNotify }[]> {
  const request = { channelId, policy: { policy: { case: 'initial', value: {} } } } as const;
  const { messages } = await unaryCall(Channel.method.pullMessage, request, { silent: true, signal });
  return messages.flatMap(({ message, timestamp }) => {
    const said = saidIn(message && anyUnpack(message, ChannelNotifyMessageSchema)?.event);
    return said ? { at: onThisClock(Number(timestamp)), said } : [];
  });
}
