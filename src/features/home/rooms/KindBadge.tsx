import type { TopicChannelItem } from '#proto/topic_channel/room_pb';
import { processImageUrl } from '#ui/pictures/addresses';

/** Badges are 16 pixels high, and the longest word makes them so wide. */
const WIDEST = 72;

/** The small picture that says what a room is for. */
export function KindBadge({ room: { tabInfo }, class: className = '' }: { room: TopicChannelItem; class?: string }) {
  if (!tabInfo?.listRoomTypeUri) return null;
  const address = processImageUrl(tabInfo.listRoomTypeUri, { width: WIDEST, webp: true });
  // The key keeps another room's badge from standing there while this one loads.
  return <img key={address} src={address} alt={tabInfo.tabName} loading="lazy" draggable={false} class={`h-4 w-auto ${className}`} />;
}
