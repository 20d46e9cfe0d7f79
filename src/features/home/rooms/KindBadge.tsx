import type { TopicChannelItem } from '#proto/topic_channel/room_pb';

/** The small picture that says what a room is for. */
export function KindBadge({ room: { tabInfo }, class: className = '' }: { room: TopicChannelItem; class?: string }) {
  if (!tabInfo?.listRoomTypeUri) return null;
  const address = tabInfo.listRoomTypeUri;
  // The key keeps another room's badge from standing there while this one loads.
  return <img key={address} src={address} alt={tabInfo.tabName} draggable={false} class={`h-4 w-auto ${className}`} />;
}
