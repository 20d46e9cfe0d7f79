/*
 * Lets the person choose between their own songs and the popular ones, and put them on the room's
 * list. The two chips set one local signal, which decides which of the lists is mounted. Popular
 * songs are fetched when their list appears, and each attempt to add one is answered with a toast.
 */
import { useSignal } from '@preact/signals';
import { useMemo } from 'preact/hooks';
import type { Room } from '#features/room/room';
import { lookupMessage, type PlainMessageKey } from '#l10n';
import { OperatePlaylistStatus, type SongInfo } from '#proto/channelmusic/channel_music_pb';
import { PullRefreshList } from '#ui/lists/PullRefreshList';
import { createPagedList } from '#ui/lists/pagedList';
import { EmptyStateView } from '#ui/lists/StatePlaceholder';
import { showLocalizedToast, showRequestError } from '#ui/overlay';
import { Picture } from '#ui/pictures/Picture';
import { CompactIconButton } from '#ui/press/CompactIconButton';
import { Chip } from '#ui/press/chips';
import { addFromDevice } from './addFromDevice';
import { OwnSongs } from './OwnSongs';
import { ownSongs } from './ownSongs';
import { AddButton, isListed, SongLine } from './SongLine';

/** Songs that the room's list can take: the person's own, and those that others like. */
export function LibraryTab({ room, beginsHot }: { room: Room; beginsHot: boolean }) {
  // Both conditions count at the first render alone, as useSignal ignores its argument afterwards.
  // Someone without own songs starts with the popular ones, and stays there when own songs arrive
  // later.
  const isHot = useSignal(beginsHot || !ownSongs.value.length);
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

/**
 * Typed as a full Record, so a status added to the enum won't compile until it has a message here.
 */
const answers: Record<OperatePlaylistStatus, PlainMessageKey> = {
  [OperatePlaylistStatus.STATUS_SUCCESS]: 'channel_music_add_success_text',
  [OperatePlaylistStatus.STATUS_SONG_EXIST]: 'channel_music_song_exist_text',
  [OperatePlaylistStatus.STATUS_HASH_NOT_FOUND]: 'channel_music_add_fail_text',
};

function HotSongs({ room }: { room: Room }) {
  // Made once per mount, so a new render keeps the loaded songs, while switching the chips away
  // and back loads them again.
  const list = useMemo(
    () => createPagedList<SongInfo>({ keyOf: ({ songId }) => songId, load: async () => ({ items: await room.music.hotSongs() }) }),
    [],
  );
  // A song that is already on the list is an ordinary answer with its own toast. Failed requests
  // are thrown on to the catch at the button.
  async function add(song: SongInfo) {
    showLocalizedToast(answers[await room.music.add([song])]);
  }
  return (
    <PullRefreshList
      list={list}
      class="min-h-0 flex-1"
      empty={<EmptyStateView picture="assets/default/empty_music.webp" text={lookupMessage('channel_music_empty')} />}
    >
      {(song) => (
        <SongLine name={song.songName} singer={song.singer}>
          <AddButton name={song.songName} isAdded={isListed(room, song.songId)} add={() => add(song).catch(showRequestError)} />
        </SongLine>
      )}
    </PullRefreshList>
  );
}
