import { lookupMessage } from '#l10n';
import { TopChannelType, type TopicChannelItem } from '#proto/topic_channel/room_pb';
import { Picture } from '#ui/pictures/Picture';
import { FaceStack } from './FaceStack';

/** Whether somebody would look for this room: friends are there, or one likes it. */
export const isKnown = ({ topChannelType }: TopicChannelItem): boolean => topChannelType !== TopChannelType.TOP_CHANNEL_TYPE_UNDEFINED;

/** Says that friends are in a room, or that one likes it. */
export function KnownBadge({ room, class: className }: { room: TopicChannelItem; class: string }) {
  if (!isKnown(room)) return null;
  const { topChannelType, friendsUid } = room;
  const isFriends = topChannelType === TopChannelType.TOP_CHANNEL_TYPE_FRIENDS && friendsUid.length > 0;
  return (
    // Where there is no place for the words, they wrap out of sight and the picture says it alone.
    <span class={`flex h-4 flex-wrap justify-end overflow-hidden text-white ${className}`}>
      <span class="relative z-1 grid h-4 place-items-center px-0.5">
        {isFriends ? (
          <FaceStack uids={friendsUid} size={12} step={9} most={3} />
        ) : (
          <Picture name="assets/entertainment/ic_room_list_collected.webp" class="size-3" />
        )}
      </span>
      <span class="-ms-4 h-4 rounded-full bg-[#007c98] ps-4.5 pe-1.5 text-2xs leading-4">
        {lookupMessage(isFriends ? 'friends' : 'related_tab_favorites')}
      </span>
    </span>
  );
}
