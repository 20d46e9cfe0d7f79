/*
 * Draws one room as a row, for the favourites and the visited rooms alike. `RelatedRow` first asks
 * whether the room is offline: if so, a single note replaces its kind, tags and people. Otherwise
 * the tags come from `tagsOf` and are shortened by `cut`, and the row of them scrolls sideways if
 * they do not fit.
 */
import { lookupMessage } from '#l10n';
import { TabType } from '#proto/core/enums_pb';
import type { TopicChannelItem } from '#proto/topic_channel/room_pb';
import { avatarUrl } from '#ui/pictures/addresses';
import { NetworkImageView } from '#ui/pictures/NetworkImageView';
import { CyclingFaces } from '../rooms/CyclingFaces';
import { Dotted } from '../rooms/Dotted';
import { KindBadge } from '../rooms/KindBadge';
import { KnownBadge } from '../rooms/KnownBadge';
import { gameTagsOf, idOf, isOffline, isPlaying, kindOf, programmeOf } from '../rooms/roomFacts';

const LONGEST = 20;
/**
 * Counts code points, not UTF-16 units, so an emoji stored as two units is not torn in half. A
 * text of 25 becomes its first 20 and three dots.
 */
const cut = (text: string) => (Array.from(text).length >= LONGEST ? `${Array.from(text).slice(0, LONGEST).join('')}...` : text);

/** The film, topic or song of a room, or what its team plays */
function tagsOf(room: TopicChannelItem): string[] {
  // A programme wins over everything else and is then the only tag, even in a room for team games.
  const programme = programmeOf(room);
  if (programme) return [programme.text];
  // Game tags are for team games alone; other rooms without a programme get an empty list and show
  // just their kind.
  return kindOf(room) === TabType.TEAM_GAME ? gameTagsOf(room).all.map(({ name }) => name) : [];
}

/** A room that the person knows: what is on there now, or that nobody is there. */
export function RelatedRow({ room, marksFavourites = false }: { room: TopicChannelItem; marksFavourites?: boolean }) {
  // With `marksFavourites`, the name keeps room at its end for the badge lying over that corner.
  // The badge gets a copy of the room without friends, so it cannot speak of them there.
  const { channelInfo, avatarObjectKey } = room;
  const isEmpty = isOffline(room);
  return (
    <span class="relative flex min-h-22 items-center gap-3 rounded-card bg-fill px-3 py-2">
      <NetworkImageView
        address={avatarUrl('channel', idOf(room), avatarObjectKey)}
        class="size-16 shrink-0 rounded-card border border-white/5"
      />
      <span class="flex min-w-0 flex-1 flex-col gap-1.5">
        <span class={`truncate font-bold text-sm ${marksFavourites ? 'pe-16' : ''}`}>
          <bdi class="own-end">{channelInfo?.name}</bdi>
        </span>
        {isEmpty ? (
          <Dotted text={lookupMessage('channel_recently_inactive')} class="self-start bg-ink/10 text-ink-quiet" />
        ) : (
          <>
            <span class="scrollbar-none flex min-w-0 items-center gap-1 overflow-x-auto">
              <KindBadge room={room} class="shrink-0" />
              {tagsOf(room).map((tag) => (
                <bdi key={tag} class="shrink-0 rounded bg-ink/5 px-1 py-0.5 font-semibold text-2xs text-ink/80">
                  {cut(tag)}
                </bdi>
              ))}
            </span>
            <span class="flex items-center gap-1 font-semibold text-2xs">
              <CyclingFaces uids={channelInfo?.memberUids ?? []} size={16} step={12} most={3} />
              {channelInfo?.personCount}
              {isPlaying(room) && <Dotted text={lookupMessage('tip_home_playing')} class="bg-accent-bright/30" />}
            </span>
          </>
        )}
      </span>
      {marksFavourites && channelInfo?.isFavor && <KnownBadge room={{ ...room, friendsUid: [] }} class="absolute inset-e-2 top-2" />}
    </span>
  );
}
