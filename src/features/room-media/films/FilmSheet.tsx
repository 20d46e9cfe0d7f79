/*
 * Builds the sheet in which a room's next film is chosen, from a searchable library, the cinema
 * page or the playlist. The signal `part` decides which of them is drawn, and `searched` decides
 * what the library loads. A film tapped in any of them ends in the one `play` function, which asks
 * before it replaces a film that is still on and closes the sheet on success. Adding to and
 * deleting from the playlist go directly to `room.films` and leave the sheet open.
 */
import { type Signal, useSignal, useSignalEffect } from '@preact/signals';
import { useEffect, useMemo } from 'preact/hooks';
import { unaryCall } from '#core/rpc';
import type { Room } from '#features/room/room';
import { lookupMessage, type PlainMessageKey } from '#l10n';
import { PlayStatus } from '#proto/core/enums_pb';
import { Media, type Video } from '#proto/media/media_pb';
import { PullRefresh } from '#ui/lists/PullRefresh';
import { PullRefreshList } from '#ui/lists/PullRefreshList';
import { createPagedList } from '#ui/lists/pagedList';
import { EmptyStateView } from '#ui/lists/StatePlaceholder';
import { runWithLoading, showLocalizedToast, showRequestError, showSheet, showTwoButtonDialog } from '#ui/overlay';
import { NetworkImageView } from '#ui/pictures/NetworkImageView';
import { Picture } from '#ui/pictures/Picture';
import { CompactIconButton } from '#ui/press/CompactIconButton';
import { Chip } from '#ui/press/chips';
import { SearchField } from '#ui/write/SearchField';
import { choosePlayPermission } from '../playPermission';
import { CinemaPage } from './CinemaPage';
import { thumbnailOf } from './films';

/** Where people choose what the room watches. */
export const openFilmSheet = (room: Room): Promise<void> =>
  showSheet((sheet) => <FilmSheet room={room} close={() => sheet.close()} />, {
    name: 'channel_video',
    inRoom: true,
    topGap: 60,
    title: lookupMessage('channel_video_btn_play_text'),
    trailing: room.roles.isOwner.peek() && (
      <button type="button" class="pressable touch-target rounded-full bg-fill px-3 py-1 text-xs" onClick={() => choosePermission(room)}>
        {lookupMessage('channel_video_list_permissions')}
      </button>
    ),
  });

const choosePermission = ({ films }: Room) =>
  choosePlayPermission(films, 'VideoPermissionSetDialog', 'channel_video_list_permissions', {
    withHelpers: 'channel_video_list_permission_owner_admin',
    ownerOnly: 'channel_video_list_permission_owner_only',
  });

function FilmSheet({ room, close }: { room: Room; close: () => void }) {
  const { films } = room;
  // Typed and searched words are kept apart: `text` follows the field, while the list depends on
  // `searched` alone, so typing by itself makes no new list.
  const text = useSignal('');
  const searched = useSignal('');
  const part = useSignal<'films' | 'cinema' | 'playlist'>('films');
  // Emptying the field brings the unsearched library back without another search.
  useSignalEffect(() => {
    if (!text.value) searched.value = '';
  });
  const mayOperate = films.mayOperate.value;
  const playId = films.showing.value?.playId;
  // Fetches again when another film begins, a tab is chosen or the service tells of a changed
  // playlist. `void` keeps the promise from being returned, as an effect may return only its
  // cleanup.
  useEffect(() => void films.refreshPlaylist().catch(showRequestError), [playId, part.value, films.playlistChanges.value]); // the next film leaves the list
  // Runs on opening too, so somebody without permission is told and sent away at once, just like
  // somebody who loses it while choosing.
  useEffect(() => {
    if (mayOperate) return;
    showLocalizedToast('channel_video_play_no_permission_tips');
    close();
  }, [mayOperate]);
  /** Why the service doesn't look for these words */
  const refusal = useSignal('');
  // One list per search, kept between renders; made anew at each render, it would lose the pages
  // already loaded. `refusal` needn't be a key, as it stays the same signal.
  const list = useMemo(() => filmsFor(searched.value, refusal), [searched.value]);
  // The comparison with 0 matters: it yields `false`, which draws nothing, whereas a bare `count
  // &&` would print the 0.
  const tab = (label: PlainMessageKey, name: typeof part.value, count = 0) => (
    <Chip
      selected={part.value === name}
      onPress={() => {
        part.value = name;
      }}
    >
      {lookupMessage(label)} {count > 0 && count}
    </Chip>
  );

  // Tapping the running film in the library does nothing, but its row in the playlist is an entry
  // of its own and goes on to the question. A paused film counts as on. After a finished film, or
  // with none, the new one starts without a question.
  async function play(video: Video, fromPlaylist = false) {
    const now = films.showing.peek();
    const isOn = now && now.status !== PlayStatus.PLAY_STATUS_FINISHED;
    if (isOn && now.video.id === video.id && !fromPlaylist) return;
    const isSure =
      !isOn ||
      (await showTwoButtonDialog({
        message: lookupMessage('channel_video_play_tips'),
        confirmLabel: lookupMessage('confirm'),
        cancelLabel: lookupMessage('channel_video_play_cancel'),
        name: 'ChangePlayConfirmDialog',
      }));
    if (!isSure) return;
    try {
      // Resolves with the service's answer; `showing` changes through the news sent to the room.
      // If the request fails, the sheet stays open for another try.
      await runWithLoading(() => films.play(video, { fromPlaylist }));
      showLocalizedToast('channel_video_play_success_tips');
      close();
    } catch (error) {
      showRequestError(error);
    }
  }

  return (
    <div class="flex h-[70cqh] flex-col">
      <SearchField
        value={text}
        hint={lookupMessage('channel_video_list_search_hint')}
        maxLength={100}
        class="shrink-0 px-4"
        onSearch={(wanted) => {
          // Results are drawn only in the library part, so a search begun beside the playlist has
          // to switch to it.
          searched.value = wanted;
          part.value = 'films';
        }}
      />
      <div class="flex shrink-0 gap-2 px-4 py-2">
        {tab('channel_music_library_title', 'films')}
        {room.info.more.value?.enableYoutubeWeb && tab('channel_video_cinema_title', 'cinema')}
        {tab('channel_yt_playlist_title', 'playlist', films.playlist.value.length)}
      </div>
      {part.value === 'cinema' && <CinemaPage room={room} play={play} />}
      {part.value !== 'cinema' && (
        <button
          type="button"
          class="pressable flex shrink-0 items-center gap-1 px-4 pb-2 text-start text-ink-quiet text-xs"
          onClick={showStatement}
        >
          <span class="line-clamp-2">{lookupMessage('channel_video_list_statement_outline')}</span>
          <Picture name="assets/channel/ic_general_arrows_right.webp" class="size-4 shrink-0" />
        </button>
      )}
      {part.value === 'playlist' && <Playlist room={room} play={(video) => play(video, true)} />}
      {part.value === 'films' && (
        <PullRefreshList
          list={list}
          class="min-h-0 flex-1"
          empty={
            <EmptyStateView
              picture="assets/default/empty_films.webp"
              text={refusal.value || lookupMessage(searched.value ? 'search_empty' : 'ugc_page_timeline_empty')}
            />
          }
        >
          {(video) => (
            <FilmRow room={room} video={video} play={() => play(video)}>
              <CompactIconButton
                label={`${lookupMessage('channel_yt_playlist_add')}: ${video.title}`}
                onPress={() => films.enqueue(video.id).then(() => showLocalizedToast('channel_music_add_success_text'), showRequestError)}
              >
                <Picture name="assets/channel/ic_16_playlist.webp" class="size-5" />
              </CompactIconButton>
            </FilmRow>
          )}
        </PullRefreshList>
      )}
    </div>
  );
}

const PAGE = 15n;

/**
 * Pages come in two ways: a search goes on with a `pageToken`, the plain library with the bytes of
 * `loadMore`. The first page is asked for with neither.
 */
const filmsFor = (keyword: string, refusal: Signal<string>) =>
  createPagedList<Video, { loadMore?: Uint8Array; pageToken?: string }>({
    keyOf: ({ id }) => id,
    async load({ loadMore, pageToken } = {}) {
      const list = keyword ? { case: 'searchListReq' as const, value: { keyword, pageToken } } : undefined;
      const answer = await unaryCall(Media.method.getVideoList, { resultsPerPage: PAGE, loadMore, list });
      const found = answer.list.case === 'searchListResp' ? answer.list.value : undefined;
      // Compared with `false` on purpose: a library answer has no `found` and gives `undefined`,
      // which is no refusal and clears an earlier one.
      const isRefused = found?.keywordAuditResult === false;
      refusal.value = isRefused ? found.keywordAuditMsg || lookupMessage('channel_video_search_non_compliance_tips') : '';
      const next = found ? { pageToken: found.nextPageToken } : { loadMore: answer.loadMore };
      // `next` has a single field, and strings and byte arrays both have a length, so one test
      // serves both: a token of 12 characters leads to another page, while an empty or absent one
      // ends the list.
      return { items: answer.videoList, next: Object.values(next)[0]?.length ? next : undefined };
    },
  });

function Playlist({ room, play }: { room: Room; play: (video: Video) => void }) {
  const { films } = room;
  const videos = films.playlist.value;
  const now = films.showing.value;
  const isOn = now && now.status !== PlayStatus.PLAY_STATUS_FINISHED;
  // Turns the outcome into true or false, so a failed pull doesn't reject and brings up no error
  // message from here.
  const refresh = () =>
    films.refreshPlaylist().then(
      () => true,
      () => false,
    );
  const heading = (label: 'channel_yt_playlist_playing_title' | 'channel_yt_playlist_next_play_title') => (
    <h3 class="px-4 pt-2 font-semibold text-sm">{lookupMessage(label)}</h3>
  );
  return (
    <PullRefresh class="min-h-0 flex-1" onRefresh={refresh}>
      {isOn && heading('channel_yt_playlist_playing_title')}
      {isOn && <FilmRow room={room} video={now.video} />}
      {videos.length ? (
        heading('channel_yt_playlist_next_play_title')
      ) : (
        <EmptyStateView picture="assets/default/empty_films.webp" text={lookupMessage('ugc_page_timeline_empty')} />
      )}
      <ul>
        {videos.map((video) => (
          <li key={video.playlistRowId}>
            <FilmRow room={room} video={video} play={() => play(video)}>
              <CompactIconButton
                label={`${lookupMessage('my_delete')}: ${video.title}`}
                onPress={() => films.dequeue(video.playlistRowId).catch(showRequestError)}
              >
                <Picture name="assets/channel/video_list_delete.webp" class="size-5" />
              </CompactIconButton>
            </FilmRow>
          </li>
        ))}
      </ul>
    </PullRefresh>
  );
}

interface FilmRowProps {
  room: Room;
  video: Video;
  /** Without it the row only tells. */
  play?: () => void;
  /**
   * Drawn beside the row's button, not inside it, so pressing an action doesn't also play the
   * film.
   */
  children?: preact.ComponentChildren;
}

/**
 * Gives the day in UTC, which may differ from the local one. 86400n seconds become 86400000
 * milliseconds, the second day of the Unix epoch, and the first ten characters keep year, month
 * and day.
 */
const dayOf = (seconds: bigint) => new Date(Number(seconds) * 1000).toISOString().slice(0, 10);

function FilmRow({ room, video, play, children }: FilmRowProps) {
  const now = room.films.showing.value;
  // With nothing showing, the first comparison fails and `now.status` isn't read. Rows with a
  // `playlistRowId` aren't marked even if the same film is on, because they stand for a showing
  // still to come.
  const isNow = now?.video.id === video.id && now.status !== PlayStatus.PLAY_STATUS_FINISHED && !video.playlistRowId;
  return (
    <div class={`flex items-center gap-3 py-3 ps-4 pe-4 ${isNow ? 'bg-accent-bright/5' : ''}`}>
      <button
        type="button"
        aria-current={isNow}
        disabled={!play}
        class="pressable flex min-w-0 flex-1 gap-2 text-start disabled:opacity-100"
        onClick={play}
      >
        <span class="relative h-16.5 w-30 shrink-0 overflow-hidden rounded-chip">
          <NetworkImageView
            address={thumbnailOf(video)}
            class="size-full"
            failed={<Picture name="assets/channel/img_video_face_unload.webp" class="size-full" />}
          />
          {video.duration && (
            <span class="absolute inset-e-1 bottom-1 rounded-sm bg-black/50 px-1 text-2xs tabular-nums">{video.duration}</span>
          )}
        </span>
        <span class="flex min-w-0 flex-1 flex-col gap-1">
          <span dir="auto" class={`line-clamp-2 text-sm leading-tight ${isNow ? 'text-accent-bright' : ''}`}>
            {isNow && <Picture name="assets/lottie/channel/video_play/data.json" class="me-1 inline-block size-4 align-bottom" />}
            {video.title}
          </span>
          <span class="truncate text-2xs text-ink-quiet">{video.channelTitle}</span>
          {video.viewCount && (
            <span class="truncate text-2xs text-ink-quiet">
              {video.viewCount} {lookupMessage('channel_video_view_count_desc')} · {dayOf(video.publishedAt)}
            </span>
          )}
        </span>
      </button>
      {children}
    </div>
  );
}

/**
 * Only there to be read: nothing waits for the answer.
 */
const showStatement = () =>
  showTwoButtonDialog({
    title: lookupMessage('channel_video_list_statement_title'),
    message: <p class="text-start">{lookupMessage('channel_video_list_statement_content')}</p>,
    confirmLabel: lookupMessage('ok'),
    single: true,
    name: 'StatementDialog',
  });
