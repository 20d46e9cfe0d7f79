import { unaryCall } from '#core/rpc';
import { openRoomByLink } from '#features/room';
import { TopicChannel } from '#proto/topic_channel/topic_channel_pb';
import { runWithLoading, showRequestError } from '#ui/overlay';

interface NewRoom {
  tabId: number;
  secondaryTabIds?: number[];
  name?: string;
  password?: string;
}

interface Way {
  /** A room that is not listed is found by friends alone. */
  isListed?: boolean;
  /** Runs once there is a room, before it is entered: closes the page that it was made on, for instance. */
  onCreated?: () => void;
}

/** Opens the person's own room for this kind of company, and enters it. `source` says where they come from. */
export async function openOwnRoom(room: NewRoom, source: number, { isListed = true, onCreated }: Way = {}): Promise<boolean> {
  const create = async () => {
    const { channelId: id } = await unaryCall(TopicChannel.method.createTopicChannel, room);
    if (!isListed) await unaryCall(TopicChannel.method.cancelPublishChannel, { channelId: id });
    return id;
  };
  try {
    const channelId = await runWithLoading(create);
    onCreated?.();
    void openRoomByLink(channelId, { channel_source: source });
    return true;
  } catch (error) {
    showRequestError(error);
    return false;
  }
}
