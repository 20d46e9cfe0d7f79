/*
 * Plays one film in a full-screen overlay with controls of its own. The video element's events set
 * one state signal, and from it follow the loading mark, the middle button, the hiding of the
 * controls and the shared `isVideoHeard` flag. Buttons act on the element through its ref and
 * mostly leave the state to the events that come back. Pointer moves give an offset that shifts
 * the film and thins the background, until letting go either closes the page or puts the film
 * back. The choice of silence lives outside the components, so it holds for the next film too.
 */
import { useSignal, useSignalEffect } from '@preact/signals';
import type { ComponentChildren } from 'preact';
import { useEffect, useRef, useState } from 'preact/hooks';
import { clockText } from '#core/clock';
import { type OpenPage, openOverlay } from '#core/pages/stack';
import { lookupMessage } from '#l10n';
import { isOnline } from '#platform/connection/network';
import { LoadingMark } from '#ui/lists/LoadingMark';
import { CompactIconButton } from '#ui/press/CompactIconButton';
import { Slider } from '#ui/press/Slider';
import { Picture } from '../pictures/Picture';
import { isVideoHeard } from './heardVideo';
import { turnWholeScreen } from './wholeScreen';

interface Film {
  url: string;
  /** Shown until the film is there */
  poster?: string;
}

export interface VideoViewerOptions extends Film {
  /** Asked once for another address when the film can't be fetched. */
  renew?: () => Promise<Film | undefined>;
  /** Offers to take the film away, and closes when the person does. */
  onRemove?: () => void;
  /** Stands over the controls: whose film it is, and what can be done about it. */
  caption?: ((page: OpenPage) => ComponentChildren) | undefined;
}

/** So long after the last touch the film is left alone. */
const CONTROLS_MS = 5000;

/** Who has turned the sound off once wants no film to be loud. */
let wantsSilence = false;

/** Plays a film on the whole screen. It closes with "back", or when it is dragged away. */
export const openVideoViewer = (film: VideoViewerOptions): Promise<unknown> =>
  openOverlay('video_viewer', { kind: 'dialog', draw: (page) => <VideoViewer page={page} film={film} /> });

/** What a browser has recorded doesn't say how long it is, until somebody has been at its end. */
function learnLength(film: HTMLVideoElement): void {
  // A film of known length, say 12 seconds, ends here and keeps its place.
  if (film.duration !== Number.POSITIVE_INFINITY) return;
  // The way back is itself a seek and fires `seeked` again. Without `once`, every later move of
  // the slider would also end at the start.
  const goBack = () => {
    film.currentTime = 0;
  };
  film.addEventListener('seeked', goBack, { once: true });
  // A place beyond any end: the browser stops at the real one and learns the length there, which
  // reaches the control bar as `durationchange`.
  film.currentTime = Number.MAX_SAFE_INTEGER;
}

/**
 * 'loading' also comes back in the middle of a film, when it waits for data. 'failed' is set only
 * by `tryAgain`.
 */
type State = 'loading' | 'playing' | 'paused' | 'failed';

function VideoViewer({ page, film: { renew, onRemove, caption, ...given } }: { page: OpenPage; film: VideoViewerOptions }) {
  // `given` counts for the first drawing only; afterwards nothing but a renewed address changes
  // the film.
  const [film, setFilm] = useState<Film>(given);
  const isRenewed = useRef(false);
  const video = useRef<HTMLVideoElement>(null);
  const state = useSignal<State>('loading');
  const showsControls = useSignal(true);
  const offset = useSignal({ x: 0, y: 0 });
  // The number itself means nothing. Its change starts the wait for hiding the controls anew.
  const touches = useSignal(0);
  // Setting `showsControls` to true when it is true already wakes nobody, so the counter has to
  // move as well.
  function bringControls() {
    showsControls.value = true;
    touches.value++;
  }
  useEffect(() => {
    const onKey = ({ key }: KeyboardEvent) => {
      // Keys pressed while another page lies above belong to that page.
      if (!page.isOnTop.peek()) return;
      // In full screen the browser takes Escape to leave it, so the viewer closes with that key
      // only when nothing is full screen. Other keys just bring the controls.
      if (key !== 'Escape') bringControls();
      else if (!document.fullscreenElement) page.close();
    };
    addEventListener('keydown', onKey);
    return () => {
      removeEventListener('keydown', onKey);
      if (document.fullscreenElement) void document.exitFullscreen();
    };
  }, []);

  // The first error asks `renew`, and a new address is tried. A second error, a missing `renew` or
  // an empty answer ends in 'failed'.
  async function tryAgain() {
    const next = isRenewed.current ? undefined : await renew?.();
    // Must stand before `setFilm`: the flag is part of the video's key, which turns from "… false"
    // to "… true" and so builds a new element even for the same address.
    isRenewed.current = true;
    // A copy, because handing back the very object already in the state would cause no new
    // drawing.
    if (next) setFilm({ ...next });
    else state.value = 'failed';
  }
  const set = (next: State) => () => {
    state.value = next;
  };
  useSignalEffect(() => {
    isVideoHeard.value = state.value === 'playing';
  });
  // The effect above stops with the component without writing again, so a film closed while it
  // plays would leave the flag at true.
  useEffect(
    () => () => {
      isVideoHeard.value = false;
    },
    [],
  );
  const isPaused = state.value === 'paused';
  useSignalEffect(() => {
    void touches.value; // each begins the wait anew
    // Controls stay while the film is paused, loading or covered by another page. With touches at
    // 0 and 3 seconds they go at 8, not at 5, since the cleanup drops the earlier timer.
    if (!showsControls.value || state.value !== 'playing' || !page.isOnTop.value) return undefined;
    const timer = setTimeout(() => {
      showsControls.value = false;
    }, CONTROLS_MS);
    return () => clearTimeout(timer);
  });
  // The state isn't set here: `onPause` and `onPlaying` report what really happened. The controls
  // go at once when playing starts, but the middle button doesn't fade while the state is still
  // 'paused'.
  function togglePlaying() {
    if (!video.current?.paused) return video.current?.pause();
    showsControls.value = false;
    return video.current.play();
  }

  const drag = watchDragging({
    onMove: (moved) => {
      offset.value = moved;
    },
    onTap: () => {
      showsControls.value = !showsControls.value;
    },
    onLeave: page.close,
  });
  const { x, y } = offset.value;
  // 0 at rest, 1 at half the screen's diagonal. On 390 × 844 the diagonal is about 930, so a pull
  // of 155 gives a third and leaves the background two thirds opaque.
  const away = Math.hypot(x, y) / (Math.hypot(innerWidth, innerHeight) / 2);
  // What can't be seen can't be tapped either.
  const fade = `transition-[opacity,visibility] duration-200 ${showsControls.value ? '' : 'invisible opacity-0'}`;
  return (
    <div
      class="relative size-full touch-none overflow-hidden text-white"
      style={{ background: `rgb(0 0 0 / ${Math.max(0, 1 - away)})` }}
      onPointerDownCapture={() => touches.value++}
      onPointerMoveCapture={({ pointerType }) => pointerType === 'mouse' && bringControls()}
    >
      <video
        key={`${film.url} ${isRenewed.current}`} // the new address may be the old one
        ref={video}
        src={film.url}
        poster={film.poster}
        autoPlay
        loop
        muted={wantsSilence}
        playsInline
        class="size-full object-contain"
        style={{ transform: `translate(${x}px, ${y}px)` }}
        onLoadedMetadata={({ currentTarget }) => learnLength(currentTarget)}
        onPlaying={set('playing')}
        // Some browsers start no film with sound by themselves.
        onCanPlayThrough={() => video.current?.paused && set('paused')()}
        onWaiting={set('loading')}
        onPause={set('paused')}
        onError={tryAgain}
        {...drag}
      />
      <div class="pointer-events-none absolute inset-0 grid place-items-center">
        {state.value === 'loading' && <LoadingMark size={32} class="animate-appear-late" />}
        {state.value === 'failed' && (
          <p class="rounded-full bg-black/60 px-4 py-2 text-sm">
            {lookupMessage(isOnline.value ? 'ugc_toast_play_video_failed' : 'ugc_toast_play_video_networkerror')}
          </p>
        )}
        {(state.value === 'playing' || isPaused) && (
          <CompactIconButton
            label={lookupMessage(isPaused ? 'control_play' : 'control_pause')}
            class={`pointer-events-auto size-12 ${isPaused ? '' : fade}`}
            onPress={togglePlaying}
          >
            <Picture name={isPaused ? 'assets/im/btn_48_videoplay.webp' : 'assets/im/btn_48_videopause.webp'} class="size-12" />
          </CompactIconButton>
        )}
      </div>
      <div class={`absolute inset-x-4 top-[calc(env(safe-area-inset-top)+8px)] flex justify-between ${fade}`}>
        <CompactIconButton label={lookupMessage('control_back')} class="size-9 bg-black/40" onPress={() => page.close()}>
          <Picture name="assets/channel/ico_nav_back_white.webp" class="size-6" />
        </CompactIconButton>
        {onRemove && (
          <CompactIconButton
            label={lookupMessage('control_remove')}
            class="size-9 bg-black/40"
            onPress={() => {
              onRemove();
              page.close();
            }}
          >
            <Picture name="assets/ugc/ico_nav_delete.webp" class="size-6" />
          </CompactIconButton>
        )}
      </div>
      <div
        class={`absolute inset-x-0 bottom-0 bg-linear-to-t from-black/60 to-transparent pt-10 pb-[calc(env(safe-area-inset-bottom)+8px)] ${fade}`}
      >
        {caption && <div class="in-room px-4 landscape:hidden">{caption(page)}</div>}
        {state.value !== 'failed' && <ControlBar key={film.url} video={video} />}
      </div>
    </div>
  );
}

/**
 * `onMove` gets the whole way from where the finger began, not the step since the last event; zero
 * for both puts the film back.
 */
interface Dragging {
  onMove: (offset: { x: number; y: number }) => void;
  onTap: () => void;
  /** Let go far from where it began */
  onLeave: () => void;
}

/**
 * A finger trembles: 5 pixels still make a tap, 6 no longer do.
 */
const MOVED_PX = 6;

/** Upright, a film follows the finger. */
function watchDragging({ onMove, onTap, onLeave }: Dragging) {
  // Refs, because each move draws the viewer again and makes new handlers, which must still know
  // where the drag began.
  const begin = useRef<{ x: number; y: number } | undefined>(undefined);
  const isTap = useRef(false);
  const movedBy = ({ clientX, clientY }: PointerEvent) => {
    // Without a beginning the event is measured against itself, which gives no distance.
    const { x, y } = begin.current ?? { x: clientX, y: clientY };
    return { x: clientX - x, y: clientY - y };
  };
  return {
    onPointerDown: (event: PointerEvent) => {
      begin.current = { x: event.clientX, y: event.clientY };
      // Keeps the moves and the release coming to the film when the pointer leaves it.
      (event.currentTarget as Element).setPointerCapture(event.pointerId);
    },
    onPointerMove: (event: PointerEvent) => {
      // A mouse also moves with no button down; without a beginning that isn't a drag.
      if (begin.current && innerHeight >= innerWidth) onMove(movedBy(event));
    },
    onPointerUp: (event: PointerEvent) => {
      // Has to be read before `begin` is cleared, or the distance would always be 0.
      const { x, y } = movedBy(event);
      const distance = Math.hypot(x, y);
      begin.current = undefined;
      isTap.current = distance < MOVED_PX;
      // A sixth of the diagonal is far enough to leave, about 155 pixels on 390 × 844. Across, the
      // film never follows, so it doesn't close this way either.
      if (innerHeight >= innerWidth && distance > Math.hypot(innerWidth, innerHeight) / 6) onLeave();
      else onMove({ x: 0, y: 0 });
    },
    // The browser took the touch for itself: the film goes back, however far it was.
    onPointerCancel: () => {
      begin.current = undefined;
      onMove({ x: 0, y: 0 });
    },
    // Only now: the click of a finger would go to what the tap brings under it.
    onClick: () => isTap.current && onTap(),
  };
}

function ControlBar({ video }: { video: { current: HTMLVideoElement | null } }) {
  // An `end` of 0 means the length isn't known, and the slider is disabled until it is.
  const time = useSignal({ now: 0, end: 0, loaded: 0 });
  const isSilent = useSignal(wantsSilence);
  const isWhole = useSignal(false);
  useEffect(() => {
    // Held here so that the cleanup takes the listeners from the same element, whatever the ref
    // points to by then.
    const player = video.current!;
    const read = () => {
      const { currentTime: now, duration, buffered } = player;
      // Takes the end of the last stretch: 0–10 and 40–50 give 50. With no stretch at all
      // `end(-1)` would throw.
      const loaded = buffered.length ? buffered.end(buffered.length - 1) : 0;
      // The duration is NaN before the metadata comes and can be infinite for a recording; both
      // become 0.
      time.value = { now, end: Number.isFinite(duration) ? duration : 0, loaded };
      isSilent.value = player.muted;
    };
    const events = ['timeupdate', 'durationchange', 'progress', 'volumechange'];
    for (const event of events) player.addEventListener(event, read);
    const look = () => {
      // Asks the document, so the icon is also right when full screen was left by the browser's
      // own means.
      isWhole.value = Boolean(document.fullscreenElement);
    };
    document.addEventListener('fullscreenchange', look);
    return () => {
      document.removeEventListener('fullscreenchange', look);
      for (const event of events) player.removeEventListener(event, read);
    };
  }, []);
  const { now, end, loaded } = time.value;
  return (
    <div class="px-4 pt-2">
      <div dir="ltr" class="flex items-center gap-2">
        <span class="font-medium text-xs tabular-nums">
          {clockText(now)} / {clockText(end)}
        </span>
        <Slider
          max={end || 1}
          step="any"
          value={end ? now : 0}
          loaded={loaded}
          disabled={!end}
          label={lookupMessage('control_position')}
          valueText={`${clockText(now)} / ${clockText(end)}`}
          class="flex-1"
          onInput={(position) => {
            video.current!.currentTime = position;
          }}
        />
      </div>
      <div class="mt-4 flex justify-between">
        <CompactIconButton
          label={lookupMessage(isSilent.value ? 'channel_voice_unmute' : 'channel_voice_mute')}
          class="size-8"
          onPress={() => {
            // Remembered for later films. The icon changes only when the player answers with
            // `volumechange`.
            wantsSilence = !isSilent.peek();
            video.current!.muted = wantsSilence;
          }}
        >
          <Picture
            name={isSilent.value ? 'assets/im/ic_54_room_silence_on.webp' : 'assets/im/ic_54_room_silence_off.webp'}
            class="size-6"
          />
        </CompactIconButton>
        {document.fullscreenEnabled && (
          <CompactIconButton
            label={lookupMessage('ugc_photo_fullscreen')}
            class="size-8"
            onPress={() => turnWholeScreen(video.current!.parentElement!)}
          >
            <Picture name={isWhole.value ? 'assets/im/ic_54_room_minimize.webp' : 'assets/im/ic_54_room_fullscreen.webp'} class="size-6" />
          </CompactIconButton>
        )}
      </div>
    </div>
  );
}
