/*
 * Lets people find a song, listen to it, fetch its files and join the queue, in a sheet with three
 * tabs. Library and history each build a paged list and draw it with the same `SongRow`, whose
 * `sing` does the work: download, microphone permission, then `karaoke.choose`. After success
 * `onQueued` leads back to the queue tab. The tab controller is the state that the tabs share;
 * searches and progress belong to the component that shows them.
 */
import { useSignal, useSignalEffect } from '@preact/signals';
import { useEffect, useMemo, useRef } from 'preact/hooks';
import { runDownload } from '#core/files/download';
import { unaryCall } from '#core/rpc';
import { playingVoice, stopVoice } from '#features/chat/media/voicePlayer';
import { playNote } from '#features/posts/VoiceNote';
import { roomConfiguration } from '#features/room/ground/roomConfiguration';
import type { Room } from '#features/room/room';
import { lookupMessage } from '#l10n';
import { formatIgnoringPound } from '#l10n/serverText';
import { lacksSound } from '#platform/audio-room/lacksSound';
import { askPermission } from '#platform/permissions';
import { Channel } from '#proto/channel/channel_pb';
import { SongType } from '#proto/core/enums_pb';
import type { SongInfo } from '#proto/core/song_pb';
import { TopicChannel } from '#proto/topic_channel/topic_channel_pb';
import { PullRefreshList } from '#ui/lists/PullRefreshList';
import { createPagedList } from '#ui/lists/pagedList';
import { EmptyStateView } from '#ui/lists/StatePlaceholder';
import { showLocalizedToast, showRequestError, showSheet, showTwoButtonDialog } from '#ui/overlay';
import { BadgeTabBar } from '#ui/pages/BadgeTabBar';
import { createTabController } from '#ui/pages/tabs';
import { NetworkImageView } from '#ui/pictures/NetworkImageView';
import { Picture } from '#ui/pictures/Picture';
import { CompactIconButton } from '#ui/press/CompactIconButton';
import { Chip } from '#ui/press/chips';
import { SearchField } from '#ui/write/SearchField';
import { SongQueue } from './SongQueue';
import { openSuggestion } from './SongSuggestion';

/**
 * Songs asked for at a time, in the library and in a search. The history request sends no count.
 */
const PAGE = 30;

/** Where people choose what to sing: the queue (0), the library (1), and what they sang before (2). */
export const openSongSheet = (room: Room, tab: 0 | 1 | 2): Promise<void> =>
  showSheet((sheet) => <SongSheet room={room} first={tab} close={() => sheet.close()} />, {
    label: 'channel_music_choose_a_song',
    name: 'channel_karaoke',
    inRoom: true,
    topGap: 60,
  });

/**
 * Just the selected tab is mounted. Leaving the library or the history therefore drops its list
 * and its search, and coming back begins anew.
 */
function SongSheet({ room, first, close }: { room: Room; first: number; close: () => void }) {
  // Made once per sheet: `first` counts for the opening, and later renders must not throw away the
  // tab that was picked.
  const tabs = useMemo(() => createTabController(first), []);
  // An empty queue still counts as 1 when somebody is on the first seat. With three wishes it is
  // 3, whoever sits there; with neither, 0.
  const waiting = room.karaoke.queue.value.length || Number(Boolean(room.seats.all.value[0]?.micUid));
  const labels = [
    `${lookupMessage('channel_record_title')} ${waiting}`,
    lookupMessage('channel_library_title'),
    lookupMessage('channel_ktv_history_song_title'),
  ];
  // Handed to the rows as `onQueued`, so people see their new place in the queue at once.
  const toQueue = () => tabs.select(0);
  return (
    <div class="flex h-[70cqh] flex-col">
      <BadgeTabBar
        tabs={labels.map((label) => ({ label }))}
        controller={tabs}
        label={lookupMessage('channel_library_title')}
        class="px-2"
      />
      {tabs.index.value === 0 && <SongQueue room={room} choose={() => tabs.select(1)} close={close} />}
      {tabs.index.value === 1 && <Library room={room} onQueued={toQueue} />}
      {tabs.index.value === 2 && <History room={room} onQueued={toQueue} />}
    </div>
  );
}

/**
 * The message key of each chip and the type that the server is asked for. The first one is also
 * what the library starts with.
 */
const kinds = [
  ['channel_music_library_all_tab', SongType.SONG_TYPE_UNDEFINED],
  ['channel_music_library_recommend_tab', SongType.RECOMMEND],
  ['channel_music_library_pop_tab', SongType.POP],
  ['channel_music_library_classic_tab', SongType.CLASSIC],
] as const;

/** The songs that a word finds, or else those of a kind */
const songsFor = (key: string, songType: SongType) =>
  createPagedList<SongInfo, bigint>({
    // The song's id identifies a row, so the same song has the same key on whichever page it
    // comes.
    keyOf: ({ id }) => id,
    async load(cursor) {
      // The first page has no cursor, and then `loadMore` is left out of the request altogether.
      const page = { count: PAGE, loadMore: cursor ? { key: cursor } : undefined };
      // A search word wins over the kind: `songType` isn't sent with a search, so it finds songs
      // of other kinds too.
      const { songs, loadMore } = await (key
        ? unaryCall(Channel.method.songSearch, { ...page, key })
        : unaryCall(Channel.method.getSongList, { ...page, songType }));
      // A missing `loadMore` and a key of 0n both become undefined, which leaves no cursor for
      // another page.
      return { items: songs, next: loadMore?.key || undefined };
    },
  });

function Library({ room, onQueued }: { room: Room; onQueued: () => void }) {
  // What stands in the field now. It becomes `searched` when the search is sent off, so typing
  // alone loads nothing.
  const text = useSignal('');
  const searched = useSignal('');
  const kind = useSignal<SongType>(SongType.SONG_TYPE_UNDEFINED);
  // Emptying the field ends the search right away, without sending it off. The chips come back
  // then, with the kind that was chosen before.
  useSignalEffect(() => {
    if (!text.value) searched.value = '';
  });
  // Reading both signals here makes the component render when they change, and the dependencies
  // then build a fresh list. Without the memo each render would start over with an empty one.
  const list = useMemo(() => songsFor(searched.value, kind.value), [searched.value, kind.value]);
  return (
    <>
      <div class="flex items-center gap-1 px-3 py-1">
        <SearchField
          value={text}
          hint={lookupMessage('channel_library_search_text')}
          class="flex-1"
          onSearch={(wanted) => {
            searched.value = wanted;
          }}
        />
        <CompactIconButton label={lookupMessage('channel_music_upload_title')} onPress={() => openSuggestion()}>
          <Picture name="assets/channel/channel_library_upload.webp" class="size-6" />
        </CompactIconButton>
        <CompactIconButton label={lookupMessage('channel_music_song_desc')} onPress={showStatement}>
          <Picture name="assets/channel/channel_library_question.webp" class="size-6" />
        </CompactIconButton>
      </div>
      {!searched.value && (
        <div class="scrollbar-none flex gap-2 overflow-x-auto px-4 py-1.5">
          {kinds.map(([title, type]) => (
            <Chip
              key={type}
              selected={kind.value === type}
              onPress={() => {
                kind.value = type;
              }}
            >
              {lookupMessage(title)}
            </Chip>
          ))}
        </div>
      )}
      <PullRefreshList
        list={list}
        class="min-h-0 flex-1"
        empty={<EmptyStateView picture="assets/default/empty_music.webp" text={lookupMessage('channel_library_no_data_tips')} />}
      >
        {(song) => <SongRow room={room} song={song} onQueued={onQueued} />}
      </PullRefreshList>
    </>
  );
}

/**
 * The songs sung before, each with its count. The list is built once per visit to the tab.
 */
function History({ room, onQueued }: { room: Room; onQueued: () => void }) {
  const list = useMemo(
    () =>
      createPagedList<{ song: SongInfo; times: number }, Uint8Array>({
        // The count isn't part of the key: it changes while the song stays the same.
        keyOf: ({ song }) => song.id,
        async load(loadMore) {
          const page = await unaryCall(TopicChannel.method.ktvSongHistoryList, { loadMore });
          // A message field can be absent in protobuf. Entries without their song are dropped
          // here, so the rows can rely on having one.
          const items = page.songInfos.flatMap(({ songInfo: song, times }) => (song ? [{ song, times }] : []));
          // The cursor is a byte array, and an empty one is still truthy. Its length has to be
          // checked, or the last page would hand on a cursor as well.
          return { items, next: page.loadMore.length ? page.loadMore : undefined };
        },
      }),
    [],
  );
  return (
    <PullRefreshList
      list={list}
      class="min-h-0 flex-1"
      empty={<EmptyStateView picture="assets/default/empty_music.webp" text={lookupMessage('channel_ktv_history_list_empty_text')} />}
    >
      {({ song, times }) => <SongRow room={room} song={song} times={times} onQueued={onQueued} />}
    </PullRefreshList>
  );
}

/**
 * What a row needs in either tab. The library leaves out `times`, which then counts as 0 and shows
 * nothing; the history shows it from 2 on.
 */
interface SongRowProps {
  room: Room;
  song: SongInfo;
  /** How often the person has sung it. */
  times?: number;
  /**
   * Called after the server has accepted the song, not when the button is tapped.
   */
  onQueued: () => void;
}

/** A tap on the cover lets one hear the song before one chooses it: nobody else in the room does. */
function SongCover({ song: { coverImage, guideVocalUrl: address, title } }: { song: SongInfo }) {
  // All covers look at the one shared `playingVoice`, so a cover changes back to the play picture
  // when another voice takes over.
  const isHeard = playingVoice.value === address;
  // Stops the song when its row goes away or gets another address, but only if it is this one that
  // plays: a voice started elsewhere must go on. `peek` reads the value as it is at that moment.
  useEffect(() => () => void (playingVoice.peek() === address && stopVoice()), [address]);
  const toggle = () => (isHeard ? stopVoice() : void playNote(address).catch(() => showLocalizedToast('play_audio_failed_toast')));
  return (
    <button
      type="button"
      aria-label={`${lookupMessage('play_music')}: ${title}`}
      aria-pressed={isHeard}
      class="pressable relative size-12 shrink-0 overflow-hidden rounded-chip"
      onClick={toggle}
    >
      <NetworkImageView
        address={coverImage}
        class="size-12"
        failed={<Picture name="assets/channel/img_default_cover.webp" class="size-12" />}
      />
      <Picture
        name={isHeard ? 'assets/sound_record/ic_24_stop.webp' : 'assets/sound_record/ic_24_play.webp'}
        class="absolute end-0.5 bottom-0.5 size-5"
      />
    </button>
  );
}

/** A song, and the button that fetches it and puts the person into the queue. */
function SongRow({ room, song, times = 0, onQueued }: SongRowProps) {
  const { id, title, artist, lyricUrl, instrumentalUrl } = song;
  // Percent while the song is being fetched, undefined at rest. Zero is a real value here and
  // shows as 0%, so checks compare with undefined.
  const progress = useSignal<number | undefined>(undefined);
  // A ref changes at once and without a render, so a second tap finds it set even before the
  // button looks busy.
  const isBusy = useRef(false);

  // The order matters: cheap refusals first, then the files, then the permission, and the queue
  // last. Whoever gets into the queue has the song on the device and may use the microphone.
  async function sing() {
    if (isBusy.current) return;
    // Returns before the row is marked busy, since the `finally` below doesn't run for it.
    if (lacksSound) return showLocalizedToast('live_sound_missing');
    isBusy.current = true;
    progress.value = 0;
    try {
      // Both files load at the same time. The bar follows the instrumental alone, so it can stand
      // at 100% while the lyrics are still coming.
      const files = await Promise.all([
        runDownload(lyricUrl),
        runDownload(instrumentalUrl, (done, total) => {
          // While the total is unknown or 0 it stays at 0 instead of dividing by zero. With 1500
          // of 4000 bytes done, 37.5 is rounded down to 37.
          progress.value = total ? Math.floor((done / total) * 100) : 0;
        }),
      ]);
      // A download can also end without a path and without throwing. One missing file is enough to
      // give up; the `finally` still frees the button.
      if (!files.every(Boolean)) return showLocalizedToast('channel_library_download_fail_tips');
      if ((await askPermission('microphone')) !== 'granted') return showLocalizedToast('channel_hold_mic_failing_without_audio_permission');
      await room.karaoke.choose(id);
      showLocalizedToast('channel_into_rowmic_success_toast');
      // This changes the tab and so unmounts the row.
      onQueued();
    } catch (error) {
      // Takes whatever the downloads, the permission request or `choose` throw.
      showRequestError(error);
    } finally {
      // Runs after success, after an error and after the early returns inside `try`. Otherwise the
      // row would ignore taps from then on.
      isBusy.current = false;
      progress.value = undefined;
    }
  }

  return (
    <div class="flex h-18 items-center gap-3 px-4">
      <SongCover song={song} />
      <span class="min-w-0 flex-1">
        <span dir="auto" class="line-clamp-2 font-semibold text-base leading-tight">
          {title}
        </span>
        <span class="block truncate text-ink-quiet text-xs">
          {times > 1 && `${lookupMessage('channel_ktv_history_list_times', { n: times })} | `}
          {artist}
        </span>
      </span>
      <button
        type="button"
        aria-busy={progress.value !== undefined}
        class="pressable touch-target h-8 min-w-16 overflow-hidden rounded-full bg-accent/40 px-3 font-bold text-xs tabular-nums"
        onClick={sing}
      >
        <span class="absolute inset-y-0 start-0 bg-accent" style={{ width: `${progress.value ?? 100}%` }} />
        <span class="relative text-on-accent">
          {progress.value === undefined ? lookupMessage('channel_library_sing') : `${progress.value}%`}
        </span>
      </button>
    </div>
  );
}

/** What the service says about the songs. */
async function showStatement() {
  // Without a configuration or a statement the dialog still opens, with the title and the button
  // but no text.
  const statement = (await roomConfiguration())?.musicCopyrightStatement;
  await showTwoButtonDialog({
    title: lookupMessage('channel_music_song_desc'),
    message: statement && <p class="text-start">{formatIgnoringPound(statement)}</p>,
    confirmLabel: lookupMessage('ok'),
    single: true,
  });
}
