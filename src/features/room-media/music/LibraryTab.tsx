import { useSignal } from '@preact/signals';
import { useEffect, useMemo } from 'preact/hooks';
import { logError } from '#core/log';
import type { Room } from '#features/room/room';
import { lookupMessage } from '#l10n';
import type { SongInfo } from '#proto/channelmusic/channel_music_pb';
import { CapsuleButton } from '#ui/CapsuleButton';
import { CompactIconButton } from '#ui/CompactIconButton';
import { Chip } from '#ui/chips';
import { runWithLoading, showLocalizedToast, showRequestError, showToast, showTwoButtonDialog } from '#ui/overlay';
import { PullRefreshList } from '#ui/PullRefreshList';
import { createPagedList } from '#ui/pagedList';
import { Picture } from '#ui/pictures/Picture';
import { EmptyStateView } from '#ui/StatePlaceholder';
import { addOwnSongs, loadOwnSongs, type OwnSong, ownSongs, removeOwnSongs } from './ownSongs';

/** Lets people pick songs from their device, and offers to put them on the room's list at once. */
export async function addFromDevice(room: Room): Promise<void> {
  const picker = document.createElement('input');
  Object.assign(picker, { type: 'file', accept: 'audio/*', multiple: true });
  const files = await new Promise<File[]>((resolve) => {
    picker.addEventListener('change', () => resolve([...(picker.files ?? [])]));
    picker.addEventListener('cancel', () => resolve([]));
    picker.click();
  });
  if (!files.length) return;
  try {
    const { added, refused } = await runWithLoading(() => addOwnSongs(files));
    if (refused.length) showToast(lookupMessage('channel_music_play_error', { musicName: refused.join(', ') }));
    if (!added.length) return;
    const isWanted = await showTwoButtonDialog({
      message: lookupMessage('tip_sync_music_to_playlist'),
      confirmLabel: lookupMessage('btn_sync_music_confirm'),
      cancelLabel: lookupMessage('btn_sync_music_refuse'),
    });
    if (isWanted) await room.music.addOwn(added).catch(showRequestError);
  } catch (error) {
    logError('local_music', 'songs can’t be kept', error);
    showLocalizedToast('channel_music_add_fail_text'); // the device is full
  }
}

/** Songs that the room's list can take: the person's own, and those that others like. */
export function LibraryTab({ room }: { room: Room }) {
  const isHot = useSignal(!ownSongs.value.length);
  useEffect(() => void loadOwnSongs(), []);
  const choice = (label: 'channel_music_hot_music_title' | 'tab_music_local_music', hot: boolean) => (
    <Chip
      selected={isHot.value === hot}
      onPress={() => {
        isHot.value = hot;
      }}
    >
      {lookupMessage(label)}
    </Chip>
  );
  return (
    <>
      <div class="flex shrink-0 items-center gap-2 px-4 py-1.5">
        {choice('tab_music_local_music', false)}
        {choice('channel_music_hot_music_title', true)}
        <CompactIconButton label={lookupMessage('music_add_title_local')} class="ms-auto" onPress={() => addFromDevice(room)}>
          <Picture name="assets/channel/ic_32_add_music.webp" class="size-6" />
        </CompactIconButton>
      </div>
      {isHot.value ? <HotSongs room={room} /> : <OwnSongs room={room} />}
    </>
  );
}

function HotSongs({ room }: { room: Room }) {
  const list = useMemo(
    () => createPagedList<SongInfo>({ keyOf: ({ songId }) => songId, load: async () => ({ items: await room.music.hotSongs() }) }),
    [],
  );
  async function add(song: SongInfo) {
    const isNew = await room.music.add([song]);
    showLocalizedToast(isNew ? 'channel_music_add_success_text' : 'channel_music_song_exist_text');
  }
  return (
    <PullRefreshList list={list} class="min-h-0 flex-1" empty={<EmptyStateView text={lookupMessage('channel_music_empty')} />}>
      {(song) => (
        <Row name={song.songName} singer={song.singer}>
          <AddButton name={song.songName} isAdded={isListed(room, song.songId)} add={() => add(song).catch(showRequestError)} />
        </Row>
      )}
    </PullRefreshList>
  );
}

const isListed = ({ music }: Room, id: string) => music.playlist.value.some(({ songId }) => songId === id);

const AddButton = ({ name, isAdded, add }: { name: string; isAdded: boolean; add: () => unknown }) =>
  isAdded ? (
    <span class="px-3 text-ink-quiet text-xs">{lookupMessage('state_local_music_sync_added')}</span>
  ) : (
    <CapsuleButton size="small" onPress={add}>
      {lookupMessage('channel_music_list_add_text')}
      <span class="sr-only">{name}</span>
    </CapsuleButton>
  );

const Row = ({ name, singer, children }: { name: string; singer: string; children: preact.ComponentChildren }) => (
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

function OwnSongs({ room }: { room: Room }) {
  const songs = ownSongs.value;
  if (!songs.length) {
    return (
      <EmptyStateView
        text={lookupMessage('channel_music_empty')}
        action={lookupMessage('btn_music_empty_add_song')}
        onAction={() => addFromDevice(room)}
      />
    );
  }
  const remove = (song: OwnSong) =>
    showTwoButtonDialog({
      message: lookupMessage('tip_delete_local_music'),
      confirmLabel: lookupMessage('confirm'),
      cancelLabel: lookupMessage('btn_delete_local_music_refuse'),
      danger: true,
      async onConfirm() {
        if (room.music.playlist.peek().some(({ songId }) => songId === song.id)) await room.music.remove([song.id]);
        await removeOwnSongs([song]);
      },
    }).catch(showRequestError);
  return (
    <ul class="min-h-0 flex-1 overflow-y-auto">
      {songs.map((song) => (
        <li key={song.id}>
          <Row name={song.name} singer={song.singer}>
            <AddButton name={song.name} isAdded={isListed(room, song.id)} add={() => room.music.addOwn([song]).catch(showRequestError)} />
            <CompactIconButton label={`${lookupMessage('my_delete')}: ${song.name}`} onPress={() => remove(song)}>
              <Picture name="assets/operate/delete.webp" class="size-4" />
            </CompactIconButton>
          </Row>
        </li>
      ))}
    </ul>
  );
}
