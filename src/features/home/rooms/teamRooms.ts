import { unaryCall } from '#core/rpc';
import type { TopicChannelItem } from '#proto/topic_channel/room_pb';
import { TopicChannel } from '#proto/topic_channel/topic_channel_pb';

/** Some rooms where this game is played now, the best first. */
export async function teamRooms(tabId: number | bigint, count: number): Promise<readonly TopicChannelItem[]> {
  const list = { case: 'recommendationListV3' as const, value: { filterIds: [`${tabId}`] } };
  return (await unaryCall(TopicChannel.method.listTopicChannel, { count, list }, { silent: true })).channelItemList;
}
