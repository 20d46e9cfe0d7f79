import { unaryCall } from '#core/rpc';
import { openRoomByLink } from '#features/room';
import { TopicChannel } from '#proto/topic_channel/topic_channel_pb';
import { runWithLoading } from '#ui/overlay';

interface NewRoom {
  tabId: number;
  secondaryTabIds?: number[];
  name?: string;
  slogan?: string;
  password?: string;
}

/** Opens the person's own room for this kind of company, and enters it. `source` says where they come from. */
export async function openOwnRoom(room: NewRoom, source: number): Promise<void> {
  const { channelId } = await runWithLoading(() => unaryCall(TopicChannel.method.createTopicChannel, room));
  void openRoomByLink(channelId, { channel_source: source });
}
