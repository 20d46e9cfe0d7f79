import { useSignal } from '@preact/signals';
import { useEffect, useRef } from 'preact/hooks';
import { clockText } from '#core/clock';
import type { Room } from '#features/room/room';
import { isRightToLeft, lookupMessage } from '#l10n';
import { isOnline } from '#platform/connection/network';
import { ChannelAdminRole, PlayStatus } from '#proto/core/enums_pb';
import type { Video } from '#proto/media/media_pb';
import { CompactIconButton } from '#ui/CompactIconButton';
import { LoadingMark } from '#ui/LoadingMark';
import { runWithLoading, showLocalizedToast, showRequestError, showSheet, showTwoButtonDialog } from '#ui/overlay';
import { NetworkImageView } from '#ui/pictures/NetworkImageView';
import { Picture } from '#ui/pictures/Picture';
import { Slider } from '#ui/Slider';
import { thumbnailOf } from './films';
import { type Film, filmVolume, useFilm } from './useFilm';

const HIDE_MS = 5000;

const openFilms = (room: Room): void => void import('./FilmSheet').then(({ openFilmSheet }) => openFilmSheet(room));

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

const round = 'grid place-items-center rounded-full bg-black/40';

function Screen({ room }: { room: Room }) {
  const { films } = room;
  const film = useFilm(films);
  const areControlsShown = useSignal(false);
  const drag = useDrag({
    time: film.time,
    isAllowed: () => films.mayOperate.peek() && films.showing.peek()?.status !== PlayStatus.PLAY_STATUS_FINISHED,
    onEnd: (target) => void operate(() => films.seek(target)),
  });
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  useEffect(() => () => clearTimeout(timer.current), []);
  const showing = films.showing.value;
  if (!showing) return null;
  const state = film.state.value;
  const mayOperate = films.mayOperate.value;
  const isPaused = showing.status === PlayStatus.PLAY_STATUS_PAUSE;
  const isEnded = showing.status === PlayStatus.PLAY_STATUS_FINISHED;
  const isOffline = !isOnline.value;
  const hasFailed = (state === 'failed' || isOffline) && !isEnded;

  function touch() {
    areControlsShown.value = !areControlsShown.value;
    clearTimeout(timer.current);
    timer.current = setTimeout(() => {
      areControlsShown.value = false;
    }, HIDE_MS);
  }
  const operate = (work: () => Promise<unknown> | undefined) =>
    mayOperate ? runWithLoading(async () => work()).catch(showRequestError) : showLocalizedToast('channel_video_do_not_have_permission');
  const toggle = () => operate(() => (isPaused ? films.resume : films.pause)(films.progressNow(showing)));
  const close = () =>
    showTwoButtonDialog({
      message: lookupMessage('channel_video_close_title'),
      confirmLabel: lookupMessage('confirm'),
      cancelLabel: lookupMessage('no'),
      onConfirm: () => films.stop().catch(showRequestError),
    });
  const areShown = areControlsShown.value || isPaused || isEnded;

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
          {lookupMessage('tips_network_error')}
          <button type="button" class="pressable touch-target rounded-full bg-white/15 px-4 py-1.5" onClick={film.retry}>
            {lookupMessage('channel_video_youtube_try_again_btn')}
          </button>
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
      {areShown && (
        <div class="pointer-events-none absolute inset-0 flex flex-col justify-between bg-linear-to-b from-black/50 via-transparent to-black/60 p-2 *:pointer-events-auto">
          <div class="flex items-center gap-2">
            <span dir="auto" class="line-clamp-2 min-w-0 flex-1 font-semibold text-xs">
              {isEnded ? lookupMessage('channel_video_play_end') : showing.video.title}
            </span>
            {mayOperate && (
              <>
                <button
                  type="button"
                  class="pressable touch-target rounded-full bg-black/40 px-3 py-1 text-xs"
                  onClick={() => openFilms(room)}
                >
                  {lookupMessage('channel_video_change')}
                </button>
                <CompactIconButton label={lookupMessage('channel_video_close_title')} onPress={close}>
                  <Picture name="assets/channel/ic_search_close.webp" class="size-5" />
                </CompactIconButton>
              </>
            )}
          </div>
          <div class={`absolute inset-0 m-auto flex h-fit w-fit flex-col items-center gap-1 ${hasFailed ? 'hidden!' : ''}`}>
            {isEnded
              ? mayOperate && (
                  <button
                    type="button"
                    aria-label={lookupMessage('control_play')}
                    class={`pressable size-12 ${round}`}
                    onClick={() => operate(() => films.play(showing.video, { isReplay: true }))}
                  >
                    <Picture name="assets/channel/ic_48_reply.webp" class="size-8" />
                  </button>
                )
              : (mayOperate || isPaused) && (
                  <button
                    type="button"
                    aria-label={lookupMessage(isPaused ? 'control_play' : 'control_pause')}
                    class={`pressable size-12 ${round}`}
                    onClick={toggle}
                  >
                    <Picture
                      name={isPaused ? 'assets/channel/ic_48_playvideo.webp' : 'assets/channel/ic_48_plusvideo.webp'}
                      class="size-12"
                    />
                  </button>
                )}
            {isPaused && <PausedBy room={room} />}
          </div>
          <Progress room={room} time={film.time.value} operate={operate} />
        </div>
      )}
    </>
  );
}

const MS_PER_PIXEL = 1000;
/** Pixels from where the finger began: less is a tap. */
const DRAG_FROM = 8;

interface DragOptions {
  time: Film['time'];
  isAllowed: () => boolean;
  onEnd: (target: number) => void;
}

/** A finger drawn across the film looks for another moment: a second for each pixel. */
function useDrag({ time, isAllowed, onEnd }: DragOptions) {
  const target = useSignal<number | undefined>(undefined);
  const start = useRef<{ x: number; position: number }>(undefined);
  const hasMoved = useRef(false);
  const end = (isDone: boolean) => () => {
    const found = target.peek();
    start.current = undefined;
    target.value = undefined;
    if (isDone && found !== undefined) onEnd(found);
  };
  return {
    target,
    from: () => start.current?.position ?? 0,
    /** The click that ends a drag is no tap. */
    hasMoved: () => hasMoved.current,
    events: {
      onPointerDown({ clientX: x, isPrimary, currentTarget, pointerId }: PointerEvent) {
        hasMoved.current = false;
        if (!isPrimary || !isAllowed() || !time.peek().length) return;
        start.current = { x, position: time.peek().position };
        (currentTarget as HTMLElement).setPointerCapture(pointerId);
      },
      onPointerMove({ clientX }: PointerEvent) {
        if (!start.current) return;
        const way = (clientX - start.current.x) * (isRightToLeft.peek() ? -1 : 1);
        if (target.peek() === undefined && Math.abs(way) < DRAG_FROM) return;
        hasMoved.current = true;
        target.value = Math.min(Math.max(0, start.current.position + way * MS_PER_PIXEL), time.peek().length);
      },
      onPointerUp: end(true),
      onPointerCancel: end(false),
    },
  };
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

/** Tells why nothing moves. */
function PausedBy({ room: { films } }: { room: Room }) {
  if (films.mayOperate.value) return <span class="text-center text-xs">{lookupMessage('channel_video_pause_for_everyone')}</span>;
  const { nickname = '', role } = films.operator.value ?? {};
  const isHelper = role === ChannelAdminRole.ADMIN || role === ChannelAdminRole.SUPER_ADMIN;
  return (
    <span class="flex items-center gap-1 text-xs">
      <Picture name={isHelper ? 'assets/channel/ico_room_admin.webp' : 'assets/channel/ico_room_homeowners.webp'} class="size-3" />
      <span dir="auto" class="max-w-35 truncate">
        {nickname}
      </span>
      {lookupMessage('channel_video_pause_tips')}
    </span>
  );
}

interface ProgressProps {
  room: Room;
  time: { position: number; length: number };
  operate: (work: () => Promise<unknown>) => unknown;
}

function Progress({ room: { films }, time: { position, length }, operate }: ProgressProps) {
  /** Where the finger is, until everybody is there. */
  const wanted = useSignal<number | undefined>(undefined);
  const shown = wanted.value ?? position;
  return (
    <div class="flex items-center gap-2 text-2xs tabular-nums">
      <span>
        {clockText(shown / 1000)} / {clockText(length / 1000)}
      </span>
      <Slider
        label={lookupMessage('control_position')}
        valueText={`${clockText(shown / 1000)} / ${clockText(length / 1000)}`}
        max={length || 1}
        step={1000}
        value={shown}
        disabled={!films.mayOperate.value || !length}
        class="flex-1"
        onInput={(position) => {
          wanted.value = position;
        }}
        onChange={async (position) => {
          await operate(() => films.seek(position));
          wanted.value = undefined;
        }}
      />
      <CompactIconButton label={lookupMessage('channel_yt_volume_setting_title')} onPress={openVolume}>
        <Picture name="assets/channel/music_volume_plus.png" class="size-5" />
      </CompactIconButton>
    </div>
  );
}

const openVolume = () =>
  showSheet(
    () => (
      <div class="flex flex-col gap-4 px-4 pb-6">
        <div class="flex items-center gap-3">
          <Picture name="assets/channel/music_volume_minus.png" class="size-5" />
          <Slider
            label={lookupMessage('channel_yt_volume_setting_title')}
            value={filmVolume.value}
            class="flex-1"
            onInput={(volume) => {
              filmVolume.value = volume;
            }}
          />
          <Picture name="assets/channel/music_volume_plus.png" class="size-5" />
        </div>
        <p class="border-divider border-t pt-4 text-ink-quiet text-xs">{lookupMessage('channel_yt_volume_setting_tips')}</p>
      </div>
    ),
    { name: 'channel_video_volume', title: lookupMessage('channel_yt_volume_setting_title'), inRoom: true },
  );
