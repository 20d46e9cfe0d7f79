import type { TopicChannelItem } from '#proto/topic_channel/room_pb';
import { NetworkImageView } from '#ui/pictures/NetworkImageView';

/** The small picture that says what a room is for. */
export function KindBadge({ room: { tabInfo }, class: className = '' }: { room: TopicChannelItem; class?: string }) {
  if (!tabInfo?.listRoomTypeUri) return null;
  return (
    <span class={`flex h-4 ${className}`}>
      <NetworkImageView address={tabInfo.listRoomTypeUri} label={tabInfo.tabName} fit="contain" class="h-4 rounded-full" />
    </span>
  );
}
