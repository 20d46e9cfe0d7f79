/*
 * Draws the small chips that lead to a room's description and its groups. Which appear depends on
 * the room's kind: the notice chip goes with party and cinema, the pair of lobby chips with the
 * open stage, so the two components never show together for one room. What a tap opens is loaded
 * at that moment.
 */
import type { ComponentChildren } from 'preact';
import { lookupMessage } from '#l10n';
import { showRequestError } from '#ui/overlay';
import { Picture } from '#ui/pictures/Picture';
import { TapGuard } from '#ui/press/TapGuard';
import type { Room } from '../room';

/**
 * Takes the room now and returns the handler for later. The handler's promise settles once the
 * description has been asked for, not when it is closed.
 */
const openDescription = (room: Room) => async () => void (await import('../tools/roomTexts')).openRoomDescription(room);

/** Where something is written about the evening, it is one tap away. */
export function NoticeChip({ room, class: place = '' }: { room: Room; class?: string }) {
  const { kind, topic } = room.info;
  // The right kind is not enough: an empty topic hides this chip too, while the topic chip of an
  // open stage stays even without one.
  if ((kind.value !== 'party' && kind.value !== 'cinema') || !topic.value || room.isClean.value) return null;
  return (
    <TapGuard
      onTap={openDescription(room)}
      class={`touch-target flex min-h-6 max-w-24 items-center rounded-card-small bg-white/10 px-2.5 text-xs ${place}`}
    >
      <span class="truncate">{lookupMessage('channel_notice_title')}</span>
    </TapGuard>
  );
}

/** On an open stage what the evening is about, and the room's groups, are one tap away. */
export function LobbyChips({ room }: { room: Room }) {
  if (room.info.kind.value !== 'openStage') return null;
  return (
    <>
      <LobbyChip onTap={openDescription(room)}>
        <Picture name="assets/channel/ic_24_room_topic.webp" class="size-3 shrink-0" />
        <span class="truncate">{lookupMessage('channel_topic_title')}</span>
      </LobbyChip>
      <LobbyChip onTap={async () => (await import('../tools/RoomGroups')).openRoomGroups(room).catch(showRequestError)}>
        <Picture name="assets/channel/ic_24_room_group.webp" class="size-3 shrink-0" />
        <span class="truncate">{lookupMessage('contact_title_tab_group')}</span>
      </LobbyChip>
    </>
  );
}

const LobbyChip = ({ onTap, children }: { onTap: () => Promise<unknown>; children: ComponentChildren }) => (
  <TapGuard
    onTap={onTap}
    class="touch-target flex min-h-6 max-w-34 shrink-0 items-center gap-0.75 rounded-card-small border border-white/30 px-2 font-bold text-2xs"
  >
    {children}
  </TapGuard>
);
