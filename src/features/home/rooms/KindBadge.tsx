import type { TopicChannelItem } from '#proto/topic_channel/room_pb';

/** The small picture that says what a room is for. */
export function KindBadge({ room: { tabInfo }, class: className = '' }: { room: TopicChannelItem; class?: string }) {
  if (!tabInfo?.listRoomTypeUri) return null;
  return <img src={tabInfo.listRoomTypeUri} alt={tabInfo.tabName} draggable={false} class={`h-4 w-auto ${className}`} />;
}
