/*
 * Shows the room's shared list, or two ways to fill it while it is empty. The songs come from the
 * playlist signal of the room's music, and the rows read what plays from there too, so changes
 * made by others appear without any state kept here. Moves and deletions go back through that same
 * object, which updates the signal, while this side shows errors. The owner of the room also gets
 * a button to choose who may play.
 */
import type { ComponentChildren } from 'preact';
import type { Room } from '#features/room/room';
import { lookupMessage } from '#l10n';
import { MusicSongType, type SongInfo } from '#proto/channelmusic/channel_music_pb';
import { SortableList } from '#ui/lists/SortableList';
import { showActionSheet, showRequestError } from '#ui/overlay';
import { AvatarImage } from '#ui/pictures/AvatarImage';
import { Picture } from '#ui/pictures/Picture';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { CompactIconButton } from '#ui/press/CompactIconButton';
import { choosePlayPermission } from '../playPermission';
import { addFromDevice } from './addFromDevice';
import { playSong } from './playing';

/** The room's list: tap a song to play it, drag it to another place. */
export function PlaylistTab({ room, findSongs }: { room: Room; findSongs: () => void }) {
  // Reading the value subscribes the component, and the music replaces the whole array on a change
  // instead of editing it, so each change leads to a new render.
  const songs = room.music.playlist.value;
  if (!songs.length) {
    // Both ways out of the empty list are offered: the caller decides what looking for songs
    // opens, while picking from the device starts right here.
    return (
      <div class="flex min-h-0 flex-1 flex-col items-center gap-3 overflow-y-auto px-[max(24px,12cqw)] pt-10 text-center">
        <Picture name="assets/default/empty_music.webp" class="size-26" />
        <p class="pb-2 text-ink-quiet text-sm">{lookupMessage('channel_music_empty')}</p>
        <CapsuleButton wide look="outline" onPress={findSongs}>
          {lookupMessage('music_add_title_hot')}
        </CapsuleButton>
        <CapsuleButton wide onPress={() => addFromDevice(room)}>
          {lookupMessage('music_add_title_local')}
        </CapsuleButton>
      </div>
    );
  }
  // The music moves a dragged song at once and puts it back or reloads the list when the service
  // refuses, so the handler below has just the error left to show. Song ids serve as keys, which
  // lets a row keep its identity while its position changes.
  return (
    <>
      <div class="flex min-h-10 shrink-0 items-center justify-between px-4">
        <b class="text-sm">{lookupMessage('music_total_count', { n: songs.length })}</b>
        {room.roles.isOwner.value && (
          <button
            type="button"
            class="pressable touch-target rounded-full bg-fill px-3 py-1 text-xs"
            onClick={() => choosePermission(room)}
          >
            {lookupMessage('btn_music_play_permission')}
          </button>
        )}
      </div>
      <SortableList
        items={songs}
        keyOf={({ songId }) => songId}
        nameOf={({ songName }) => songName}
        onMove={(from, to) => void room.music.move(from, to).catch(showRequestError)}
        class="min-h-0 flex-1 overflow-y-auto"
      >
        {(song, grip) => <SongRow room={room} song={song} grip={grip} />}
      </SortableList>
    </>
  );
}

/**
 * Supplies the wording for the two choices and hands over the music, whose permission the shared
 * chooser works on.
 */
const choosePermission = ({ music }: Room) =>
  choosePlayPermission(music, 'channel_music_permission', 'btn_music_play_permission', {
    withHelpers: 'item_music_permission_owner_admin_only',
    ownerOnly: 'item_music_permission_owner_only',
  });

function SongRow({ room, song, grip }: { room: Room; song: SongInfo; grip: ComponentChildren }) {
  const { songId, songName, singer, songType, ownerId } = song;
  // Compares ids alone, so a paused song stays marked, as does one that plays on somebody else's
  // device.
  const isNow = room.music.playing.value?.id === songId;
  // Asks first, then takes the song off the room's list. Unlike deleting among the person's own
  // songs, this leaves the file on the device. The row goes once the service has agreed.
  const remove = () =>
    showActionSheet(
      [{ label: lookupMessage('my_delete'), danger: true, action: () => room.music.remove([songId]).catch(showRequestError) }],
      {
        name: 'channel_music_song',
        inRoom: true,
        title: songName,
      },
    );
  // Playing, dragging and deleting sit side by side, because a button may not contain another one.
  // An official song has the default cover; any other shows the picture of the person in its
  // ownerId.
  return (
    <div class="flex h-17 items-center gap-3 bg-surface ps-4 pe-3">
      <button
        type="button"
        aria-current={isNow}
        class={`pressable flex min-w-0 flex-1 items-center gap-3 text-start ${isNow ? 'text-accent-bright' : ''}`}
        onClick={() => playSong(room, song)}
      >
        {songType === MusicSongType.SONG_TYPE_OFFICIAL ? (
          <Picture name="assets/channel/img_default_cover.webp" class="size-9 shrink-0" />
        ) : (
          <AvatarImage uid={ownerId} size={36} class="rounded-full" />
        )}
        <span class="min-w-0">
          <span dir="auto" class="block truncate">
            {songName}
          </span>
          <span dir="auto" class="block truncate text-xs opacity-50">
            {singer}
          </span>
        </span>
      </button>
      {grip}
      <CompactIconButton label={`${lookupMessage('my_delete')}: ${songName}`} onPress={remove}>
        <Picture name="assets/operate/delete.webp" class="size-4" />
      </CompactIconButton>
    </div>
  );
}
