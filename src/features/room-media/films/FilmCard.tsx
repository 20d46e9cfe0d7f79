/*
 * Draws the room's screen: an invitation while no film is set, otherwise the player with layers
 * for dragging, loading, failure, the end and the controls. `useFilm` supplies the player's place,
 * state and time, while `room.films` tells what the room watches and who may operate it. A tap
 * toggles the controls, and a drag ends in a seek. Seeking and the controls share `operate`, which
 * checks the permission, shows that work goes on and reports errors.
 */
import { useSignal } from '@preact/signals';
import { useEffect, useRef } from 'preact/hooks';
import { clockText } from '#core/clock';
import type { Room } from '#features/room/room';
import { openFilms } from '#features/room/tools/openFilms';
import { lookupMessage } from '#l10n';
import { isOnline } from '#platform/connection/network';
import { PlayStatus } from '#proto/core/enums_pb';
import type { Video } from '#proto/media/media_pb';
import { LoadingMark } from '#ui/lists/LoadingMark';
import { runWithLoading, showLocalizedToast, showRequestError } from '#ui/overlay';
import { NetworkImageView } from '#ui/pictures/NetworkImageView';
import { Picture } from '#ui/pictures/Picture';
import { FilmControls, type Operate } from './FilmControls';
import { thumbnailOf } from './films';
import { useDrag } from './useDrag';
import { useFilm } from './useFilm';

/**
 * Counted from the last touch, not from when the controls appeared.
 */
const HIDE_MS = 5000;

/** The screen of a room that watches together. */
export function FilmCard({ room }: { room: Room }) {
  return (
    <section
      aria-label={lookupMessage('channel_video_list_guide_title')}
      class="relative mx-auto mb-2 aspect-video max-h-[34cqh] w-full shrink-0 bg-black"
    >
      {room.films.showing.value ? <Screen room={room} /> : <NoFilm room={room} />}
    </section>
  );
}

function NoFilm({ room }: { room: Room }) {
  // Who may operate gets a button that opens the films; others only read that nothing plays.
  const mayOperate = room.films.mayOperate.value;
  return (
    <div class="grid size-full place-content-center place-items-center gap-3">
      <Picture name="assets/channel/img_video_face_unload.webp" class="h-12 opacity-60" />
      {mayOperate ? (
        <button
          type="button"
          class="pressable rounded-full bg-accent px-5 py-2 font-semibold text-on-accent text-sm"
          onClick={() => openFilms(room)}
        >
          {lookupMessage('channel_video_btn_play_text')}
        </button>
      ) : (
        <span class="text-white/30 text-xs">{lookupMessage('channel_video_no_video_playing')}</span>
      )}
    </div>
  );
}

function Screen({ room }: { room: Room }) {
  const { films } = room;
  const film = useFilm(films);
  const areControlsShown = useSignal(false);
  // A drag from 60,000 to 95,000 ms shows a plus with 35 seconds, and the target of 95 seconds in
  // brackets.
  const drag = useDrag({
    time: film.time,
    // Peeks at the moment of asking, so a permission lost or a film finished since the last render
    // counts at once.
    isAllowed: () => films.mayOperate.peek() && films.showing.peek()?.status !== PlayStatus.PLAY_STATUS_FINISHED,
    // `operate` is declared further down. That works because this function is called after the
    // render, when the constant has its value.
    onEnd: (target) => void operate(() => films.seek(target)),
  });
  // A ref and not a signal, since starting or stopping the timer needs no new drawing.
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  // Without this the timer could still fire after the screen has gone.
  useEffect(() => () => clearTimeout(timer.current), []);
  const showing = films.showing.value;
  // Has to stay below the hooks, so that they run in the same order each time. From here on
  // `showing` is known to exist.
  if (!showing) return null;
  const state = film.state.value;
  const mayOperate = films.mayOperate.value;
  const isPaused = showing.status === PlayStatus.PLAY_STATUS_PAUSE;
  const isEnded = showing.status === PlayStatus.PLAY_STATUS_FINISHED;
  const isOffline = !isOnline.value;
  // While offline a refusal isn't taken at its word: the network error with its retry is shown
  // instead. A refusal while online offers no retry.
  const isRefused = state === 'refused' && !isOffline;
  // The end outranks failure: if the connection drops after the film is over, the closing picture
  // stays without an error on top.
  const hasFailed = (state === 'failed' || isRefused || isOffline) && !isEnded;

  // Stops the countdown without starting another, so the controls stay while a finger rests on
  // them.
  const keepControls = () => clearTimeout(timer.current);
  function hideControlsLater() {
    // Clearing first leaves one timer at most. A touch 3 seconds after the last one moves the
    // hiding from 5 to 8 seconds.
    keepControls();
    timer.current = setTimeout(() => {
      areControlsShown.value = false;
    }, HIDE_MS);
  }
  function touch() {
    // This covers only the wish to see the controls. They are drawn regardless while the film is
    // paused or has ended, and after a failure for who may operate.
    areControlsShown.value = !areControlsShown.value;
    hideControlsLater();
  }
  // The async wrapper turns an error thrown at once into a rejection, so both kinds reach
  // `showRequestError`. Without permission the work isn't started at all.
  const operate: Operate = (work) =>
    mayOperate ? runWithLoading(async () => work()).catch(showRequestError) : showLocalizedToast('channel_video_do_not_have_permission');
  // Later layers lie over earlier ones. The transparent button covers the player, so taps and
  // drags reach it and not the player; layers with `pointer-events-none` let them through. The
  // controls come last to stay usable above a failure.
  return (
    <>
      <div ref={film.host} data-film={state} class="size-full [&>iframe]:size-full [&>svg]:size-full" />
      <button
        type="button"
        aria-label={showing.video.title}
        class="absolute inset-0 touch-pan-y"
        onClick={() => !drag.hasMoved() && touch()}
        {...drag.events}
      />
      {drag.target.value !== undefined && (
        <p dir="ltr" class="pointer-events-none absolute inset-0 m-auto size-fit rounded-chip bg-black/60 px-3 py-1 text-2xl tabular-nums">
          {drag.target.value < drag.from() ? '-' : '+'} {clockText(Math.abs(drag.target.value - drag.from()) / 1000)} (
          {clockText(drag.target.value / 1000)})
        </p>
      )}
      {isEnded && <EndedFilm video={showing.video} />}
      {state === 'loading' && !isEnded && !isOffline && (
        <div class="pointer-events-none absolute inset-0 grid place-items-center">
          <LoadingMark size={36} />
        </div>
      )}
      {hasFailed && (
        <div class="absolute inset-0 grid place-content-center place-items-center gap-2 bg-black/70 text-xs">
          {lookupMessage(isRefused ? 'ugc_toast_play_video_failed' : 'tips_network_error')}
          {!isRefused && (
            <button type="button" class="pressable touch-target rounded-full bg-white/15 px-4 py-1.5" onClick={film.retry}>
              {lookupMessage('channel_video_youtube_try_again_btn')}
            </button>
          )}
        </div>
      )}
      {state === 'blocked' && !isPaused && !isEnded && !hasFailed && (
        <button
          type="button"
          aria-label={lookupMessage('channel_tap_to_hear')}
          class="absolute inset-0 grid place-items-center bg-black/60"
        >
          <Picture name="assets/channel/ic_48_playvideo.webp" class="size-12" />
        </button>
      )}
      {(areControlsShown.value || isPaused || isEnded || (hasFailed && mayOperate)) && (
        <div
          class="contents"
          // They stay for as long as a finger is on them.
          onPointerDown={keepControls}
          onPointerUp={hideControlsLater}
          onPointerCancel={hideControlsLater}
          onChange={hideControlsLater}
        >
          <FilmControls room={room} showing={showing} time={film.time.value} hasFailed={hasFailed} operate={operate} />
        </div>
      )}
    </>
  );
}

/** What the room has just seen */
const EndedFilm = ({ video }: { video: Video }) => (
  <div class="pointer-events-none absolute inset-0 flex items-end gap-3 bg-black/80 p-3 pb-12">
    <NetworkImageView address={thumbnailOf(video)} class="aspect-video h-14 shrink-0 overflow-hidden rounded-chip" />
    <p class="flex min-w-0 flex-col text-2xs text-white/60">
      <span dir="auto" class="line-clamp-2 font-semibold text-white text-xs">
        {video.title}
      </span>
      <span class="truncate">{[video.duration, video.channelTitle].filter(Boolean).join(' · ')}</span>
    </p>
  </div>
);
