import { useState } from 'preact/hooks';
import type { TopicChannelItem } from '#proto/topic_channel/room_pb';
import { useComeback } from '#ui/lists/useComeback';
import { processImageUrl } from '#ui/pictures/addresses';

/** Badges are 16 pixels high, and the longest word makes them so wide. */
const WIDEST = 72;

/** The small picture that says what a room is for; its words alone while it can't be had. */
export function KindBadge({ room: { tabInfo }, class: className = '' }: { room: TopicChannelItem; class?: string }) {
  const [missing, setMissing] = useState('');
  useComeback(() => setMissing(''));
  if (!tabInfo?.listRoomTypeUri) return null;
  const address = processImageUrl(tabInfo.listRoomTypeUri, { width: WIDEST, webp: true });
  if (missing === address)
    return <bdi class={`h-4 rounded-full bg-black/40 px-1.5 font-semibold text-2xs text-white ${className}`}>{tabInfo.tabName}</bdi>;
  return (
    <img
      key={address} // keeps another room's badge from standing there while this one loads
      src={address}
      alt={tabInfo.tabName}
      loading="lazy"
      draggable={false}
      class={`h-4 w-auto ${className}`}
      onError={() => setMissing(address)}
    />
  );
}
