/*
 * Small shared pieces for lists of songs that can be added to a room: the row itself, the button
 * that adds, and the check that decides which face that button shows. The check reads the playlist
 * signal, so a component that calls it while rendering follows the list.
 */
import type { ComponentChildren } from 'preact';
import type { Room } from '#features/room/room';
import { lookupMessage } from '#l10n';
import { Picture } from '#ui/pictures/Picture';
import { CapsuleButton } from '#ui/press/CapsuleButton';

/** Whether the room's list has the song already. */
export const isListed = ({ music }: Room, id: string) => music.playlist.value.some(({ songId }) => songId === id);

/**
 * Once added, a plain text takes the button's place, so the song can't be added twice from here.
 * The hidden name tells screen readers which song the button belongs to.
 */
export const AddButton = ({ name, isAdded, add }: { name: string; isAdded: boolean; add: () => unknown }) =>
  isAdded ? (
    <span class="px-3 text-ink-quiet text-xs">{lookupMessage('state_local_music_sync_added')}</span>
  ) : (
    <CapsuleButton size="small" onPress={add}>
      {lookupMessage('channel_music_list_add_text')}
      <span class="sr-only">{name}</span>
    </CapsuleButton>
  );

/** A song that can be chosen, with what can be done with it. */
export const SongLine = ({ name, singer, children }: { name: string; singer: string; children?: ComponentChildren }) => (
  <div class="flex h-17 items-center gap-3 px-4">
    <Picture name="assets/channel/img_default_cover.webp" class="size-9 shrink-0" />
    <span class="min-w-0 flex-1">
      <span dir="auto" class="block truncate">
        {name}
      </span>
      <span dir="auto" class="block truncate text-ink-quiet text-xs">
        {singer}
      </span>
    </span>
    {children}
  </div>
);
