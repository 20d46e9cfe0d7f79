import { create } from '@bufbuild/protobuf';
import { anyUnpack } from '@bufbuild/protobuf/wkt';
import { unaryCall } from '#core/rpc';
import { onThisClock } from '#core/serverClock';
import type { ChampionSendGameIDRemind } from '#proto/channel/activities_pb';
import { Channel } from '#proto/channel/channel_pb';
import { type ChannelNotifyMessage, ChannelNotifyMessageSchema } from '#proto/channel/notify_pb';
import { type ChannelImMessageNotify, ChannelImMessageNotifySchema } from '#proto/channel/room_events_pb';

/** What stands in the chat of an event of the room: what people say, and what the room says of them. */
export function saidIn(event: ChannelNotifyMessage['event'] | undefined): ChannelImMessageNotify | undefined {
  if (event?.case === 'turnTableWinNotify') return create(ChannelImMessageNotifySchema, { message: event.value.message });
  return event?.case === 'channelImMessage' ? event.value : undefined;
}

interface Kept {
  at: number;
  said?: ChannelImMessageNotify | undefined;
  /** Opponents in the tournament have asked for this room's IDs. */
  idWanted?: ChampionSendGameIDRemind | undefined;
  /** What stood here is gone for everybody. */
  deleted?: readonly bigint[] | undefined;
  /** The room became one for another game: its number among the kinds of room. */
  newGame?: number | undefined;
}

/** What people have said in a room, the oldest first, and when. */
export async function readHistory(channelId: bigint, signal: AbortSignal): Promise<Kept[]> {
  const request = { channelId, policy: { policy: { case: 'initial', value: {} } } } as const;
  const { messages } = await unaryCall(Channel.method.pullMessage, request, { silent: true, signal });
  return messages.flatMap(({ message, seq, timestamp }) => {
    const event = message && anyUnpack(message, ChannelNotifyMessageSchema)?.event;
    const idWanted = event?.case === 'championSendGameIdRemind' ? event.value : undefined;
    const deleted = event?.case === 'channelImMessageDeleted' ? event.value.seqs : undefined;
    const said = saidIn(event);
    const newGame = event?.case === 'channelBackground' ? event.value.tabId : undefined;
    if (said) said.seq = seq;
    return said || idWanted || deleted || newGame ? { at: onThisClock(Number(timestamp)), said, idWanted, deleted, newGame } : [];
  });
}
