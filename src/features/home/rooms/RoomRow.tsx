import { lookupMessage } from '#l10n';
import { TabType } from '#proto/core/enums_pb';
import type { TopicChannelItem } from '#proto/topic_channel/room_pb';
import { avatarUrl } from '#ui/pictures/addresses';
import { NetworkImageView } from '#ui/pictures/NetworkImageView';
import { Picture } from '#ui/pictures/Picture';
import { FaceStack } from './FaceStack';
import { KindBadge } from './KindBadge';
import { freeSeatsOf, gameTagsOf, idOf, isOffline, isPlaying, kindOf, programmeOf } from './roomFacts';

const LONGEST = 20;
const cut = (text: string) => (Array.from(text).length >= LONGEST ? `${Array.from(text).slice(0, LONGEST).join('')}...` : text);

/** A known room in a list on white: its picture, its name, who is there and what they do. */
export function RoomRow({ room, marked }: { room: TopicChannelItem; marked?: boolean }) {
  const { channelInfo } = room;
  return (
    <span class="relative flex min-h-22 items-center gap-3 rounded-card bg-fill px-3 py-2">
      <NetworkImageView address={avatarUrl('channel', idOf(room), room.avatarObjectKey)} class="size-16 shrink-0 rounded-card" />
      <span class="flex min-w-0 flex-1 flex-col gap-2">
        <span class="truncate font-bold text-sm">
          <bdi>{channelInfo?.name}</bdi>
        </span>
        {isOffline(room) ? (
          <Dotted text={lookupMessage('channel_recently_inactive')} class="self-start bg-ink/10 text-ink-quiet" />
        ) : (
          <>
            <span class="flex min-w-0 items-center gap-1">
              <KindBadge room={room} />
              <Programme room={room} />
            </span>
            <span class="flex items-center gap-1">
              <FaceStack uids={channelInfo?.memberUids ?? []} size={16} step={12} most={3} />
              <span class="rounded-full bg-ink/10 px-1.5 font-semibold text-2xs">{channelInfo?.personCount}</span>
              {kindOf(room) === TabType.TEAM_GAME && freeSeatsOf(room) > 0 && (
                <span class="font-semibold text-2xs text-link">{lookupMessage('home_remain_reseats', { count: freeSeatsOf(room) })}</span>
              )}
              {isPlaying(room) && <Dotted text={lookupMessage('tip_home_playing')} class="bg-accent-bright/30" />}
            </span>
          </>
        )}
      </span>
      {marked && channelInfo?.isFavor && (
        <span class="absolute inset-e-0 top-0 rounded-se-card rounded-es-card-small bg-[#0085a3] p-1.5 text-white">
          <Picture name="assets/entertainment/ic_room_list_collected.webp" label={lookupMessage('related_tab_favorites')} class="size-3" />
        </span>
      )}
    </span>
  );
}

function Dotted({ text, class: className }: { text: string; class: string }) {
  return (
    <span class={`flex items-center gap-0.5 rounded-chip px-1.5 py-0.5 font-semibold text-2xs ${className}`}>
      <span class="size-0.75 rounded-full bg-current" />
      {text}
    </span>
  );
}

/** The film, topic or song of a room, or what its team plays. */
function Programme({ room }: { room: TopicChannelItem }) {
  const programme = programmeOf(room);
  const { mode, others } = gameTagsOf(room);
  const tags = programme ? [programme.text] : kindOf(room) === TabType.TEAM_GAME ? [mode, ...others].flatMap((tag) => tag?.name ?? []) : [];
  return (
    <span class="scrollbar-none flex min-w-0 gap-1 overflow-x-auto">
      {tags.map((text) => (
        <span key={text} class="shrink-0 rounded bg-ink/5 px-1 py-0.5 font-semibold text-2xs text-ink/80">
          <bdi>{cut(text)}</bdi>
        </span>
      ))}
    </span>
  );
}
