import { useSignal } from '@preact/signals';
import { useRef } from 'preact/hooks';
import type { Room } from '#features/room/room';
import { lookupMessage } from '#l10n';
import { MusicSongType, type SongInfo } from '#proto/channelmusic/channel_music_pb';
import { PlayPermission } from '#proto/core/enums_pb';
import { CapsuleButton } from '#ui/CapsuleButton';
import { CompactIconButton } from '#ui/CompactIconButton';
import { showActionSheet, showRequestError } from '#ui/overlay';
import { AvatarImage } from '#ui/pictures/AvatarImage';
import { Picture } from '#ui/pictures/Picture';
import { addFromDevice } from './LibraryTab';
import { permissionChoices, playSong } from './MusicPage';

const ROW = 68;

/** The room's list: tap a song to play it, drag it to another place. */
export function PlaylistTab({ room, findSongs }: { room: Room; findSongs: () => void }) {
  const songs = room.music.playlist.value;
  /** Which song is dragged, and by how many places. */
  const drag = useSignal<{ from: number; by: number } | undefined>(undefined);

  if (!songs.length) {
    return (
      <div class="flex min-h-0 flex-1 flex-col items-center gap-3 overflow-y-auto px-16 pt-10 text-center">
        <Picture name="assets/default/no_data.webp" class="size-22" />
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
  const shiftOf = (index: number) => {
    if (!drag.value) return 0;
    const { from, by } = drag.value;
    if (index === from) return by * ROW;
    if (by > 0 && index > from && index <= from + by) return -ROW;
    return by < 0 && index < from && index >= from + by ? ROW : 0;
  };
  return (
    <>
      <div class="flex min-h-10 shrink-0 items-center justify-between px-4">
        <b class="text-sm">{lookupMessage('music_total_count', { n: songs.length })}</b>
        {room.roles.isOwner.value && (
          <button
            type="button"
            class="pressable touch-target relative rounded-full bg-fill px-3 py-1 text-xs"
            onClick={() => choosePermission(room)}
          >
            {lookupMessage('btn_music_play_permission')}
          </button>
        )}
      </div>
      <ul class="min-h-0 flex-1 overflow-y-auto">
        {songs.map((song, index) => (
          <SongRow
            key={song.songId}
            room={room}
            song={song}
            shift={shiftOf(index)}
            isDragged={drag.value?.from === index}
            onDrag={(by) => {
              drag.value = { from: index, by: Math.min(songs.length - 1 - index, Math.max(-index, by)) };
            }}
            onDrop={() => {
              const { from = 0, by = 0 } = drag.value ?? {};
              drag.value = undefined;
              void room.music.move(from, from + by).catch(showRequestError);
            }}
          />
        ))}
      </ul>
    </>
  );
}

async function choosePermission({ music }: Room) {
  const isShared = music.permission.peek().includes(PlayPermission.PLAY_PERMISSION_ADMIN);
  const choice = (
    label: 'item_music_permission_owner_admin_only' | 'item_music_permission_owner_only',
    wanted: PlayPermission[],
    isOn: boolean,
  ) => ({
    label: lookupMessage(label),
    icon: <Picture name={isOn ? 'assets/channel/ic_choose_on.webp' : 'assets/channel/ic_choose_off.webp'} class="size-4" />,
    action: () => music.setPermission(wanted).catch(showRequestError),
  });
  await showActionSheet(
    [
      choice('item_music_permission_owner_admin_only', permissionChoices.all, isShared),
      choice('item_music_permission_owner_only', permissionChoices.owner, !isShared),
    ],
    { name: 'channel_music_permission', inRoom: true, title: lookupMessage('btn_music_play_permission') },
  );
}

interface SongRowProps {
  room: Room;
  song: SongInfo;
  shift: number;
  isDragged: boolean;
  onDrag: (by: number) => void;
  onDrop: () => void;
}

function SongRow({ room, song, shift, isDragged, onDrag, onDrop }: SongRowProps) {
  const { songId, songName, singer, songType, ownerId } = song;
  const startY = useRef<number>(undefined);
  const isNow = room.music.playing.value?.id === songId;
  const remove = () =>
    showActionSheet(
      [{ label: lookupMessage('my_delete'), danger: true, action: () => room.music.remove([songId]).catch(showRequestError) }],
      {
        name: 'channel_music_song',
        inRoom: true,
        title: songName,
      },
    );
  const end = () => {
    if (startY.current !== undefined) onDrop();
    startY.current = undefined;
  };
  return (
    <li
      class={`flex items-center gap-3 ps-4 pe-3 ${isDragged ? 'relative z-1 bg-fill' : 'transition-[translate]'} ${isNow ? 'text-accent-bright' : ''}`}
      style={{ height: ROW, translate: `0 ${shift}px` }}
    >
      <button
        type="button"
        aria-current={isNow}
        class="pressable flex min-w-0 flex-1 items-center gap-3 text-start"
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
      <button
        type="button"
        aria-label={`${lookupMessage('control_move')}: ${songName}`}
        class="grid size-11 shrink-0 cursor-grab touch-none place-items-center"
        onPointerDown={(event) => {
          startY.current = event.clientY;
          event.currentTarget.setPointerCapture(event.pointerId);
        }}
        onPointerMove={(event) => startY.current !== undefined && onDrag(Math.round((event.clientY - startY.current) / ROW))}
        onPointerUp={end}
        onPointerCancel={end}
        onKeyDown={(event) => {
          const by = { ArrowUp: -1, ArrowDown: 1 }[event.key];
          if (!by) return;
          event.preventDefault();
          onDrag(by);
          onDrop();
        }}
      >
        <Picture name="assets/channel/ic_music_move.webp" class="size-5 opacity-50" />
      </button>
      <CompactIconButton label={`${lookupMessage('my_delete')}: ${songName}`} onPress={remove}>
        <Picture name="assets/operate/delete.webp" class="size-4" />
      </CompactIconButton>
    </li>
  );
}
