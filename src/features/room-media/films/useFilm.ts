import { computed, type ReadonlySignal, type Signal, signal, useSignal } from '@preact/signals';
import type { RefObject } from 'preact';
import { useEffect, useRef } from 'preact/hooks';
import { clockText } from '#core/clock';
import { PlayStatus } from '#proto/core/enums_pb';
import { isVideoHeard, shownRoomFilms } from '#ui/media/heardVideo';
import { showLocalizedToast } from '#ui/overlay';
import type { Films } from './films';
import type { FilmPlayer, FilmState, OpenFilm } from './player';

const LOOK_EVERY_MS = 250;
/** Further apart than this, the film jumps; otherwise it hurries or waits until it is as near as the other. */
const FAR_MS = 800;
const NEAR_MS = 60;
/** So long after its end a film that still counts as running is over. */
const OVER_MS = 3000;

/** How loudly films are heard on this device. */
export const filmVolume: Signal<number> = signal(100);
/** Two films at once can't be understood: the room's is silent while the person watches one of their own. */
const ownVolume = computed(() => (isVideoHeard.value ? 0 : filmVolume.value));

export interface Film {
  host: RefObject<HTMLDivElement | null>;
  state: ReadonlySignal<FilmState>;
  /** How far it is and how long it lasts, for the eye. */
  time: ReadonlySignal<{ position: number; length: number }>;
  /** Anew after a failure */
  retry(): void;
}

/** What plays the film `id`: those of the service are drawn here. */
export const openerOf = async (id: string): Promise<OpenFilm> =>
  id.startsWith('film-') ? (await import('./drawnFilm')).openDrawnFilm : (await import('./youTubeFilm')).openYouTubeFilm;

/** Shows the room's film in an element, always at the moment at which all others see it. */
export function useFilm(films: Films): Film {
  const host = useRef<HTMLDivElement>(null);
  const state = useSignal<FilmState>('loading');
  const time = useSignal({ position: 0, length: 0 });
  const round = useSignal(0);
  const player = useRef<FilmPlayer>(undefined);
  const showing = films.showing.value;
  const playId = showing?.playId;

  useEffect(() => {
    const first = films.showing.peek();
    if (!first || !host.current) return;
    const { video } = first;
    const place = host.current;
    let isOver = false;
    let hasDescribed = false;
    let hasFinished = false;
    let timer: ReturnType<typeof setInterval> | undefined;
    state.value = 'loading';
    shownRoomFilms.value++;

    function finish() {
      const finished = hasFinished ? undefined : films.finish();
      hasFinished ||= finished !== undefined;
      finished?.catch(() => {});
    }

    function follow(film: FilmPlayer) {
      const now = films.showing.peek();
      if (!now) return;
      const [wanted, position, length] = [films.progressNow(now), film.position(), film.length()];
      const isPlaying = now.status === PlayStatus.PLAY_STATUS_PLAYING;
      state.value = now.status === PlayStatus.PLAY_STATUS_FINISHED ? 'ended' : film.state.peek();
      time.value = { position: Math.min(position, length || position), length };
      if (film.state.peek() === 'refused' && isPlaying) finish(); // the playlist goes on
      if (!length) return;
      const about = film.about?.();
      if (about?.title && !hasDescribed) {
        const described = films.describe({ ...video, title: about.title, duration: clockText(length / 1000) });
        hasDescribed = Boolean(described);
        described?.catch(() => {});
      }
      // The service ends what it knows the length of; some videos never tell it.
      if (isPlaying && wanted > length + OVER_MS) finish();
      if (isPlaying && wanted < length) {
        if (film.state.peek() === 'paused' || film.state.peek() === 'ended') film.play();
      } else if (film.state.peek() === 'playing') film.pause();
      const late = Math.min(wanted, length) - position;
      if (film.state.peek() === 'blocked' || film.state.peek() === 'loading') return;
      if (Math.abs(late) > (isPlaying ? FAR_MS : NEAR_MS)) film.seek(Math.min(wanted, length));
      else film.setPace(!isPlaying || Math.abs(late) < NEAR_MS ? 0 : late > 0 ? 1 : -1);
    }

    const begin = (open: OpenFilm) => {
      if (isOver) return;
      const film = open(video.id, place);
      player.current = film;
      film.setVolume(ownVolume.peek());
      film.seek(films.progressNow(films.showing.peek() ?? first));
      timer = setInterval(() => follow(film), LOOK_EVERY_MS);
      if (films.showing.peek()?.status === PlayStatus.PLAY_STATUS_PLAYING) film.play();
    };

    openerOf(video.id).then(begin, () => {
      if (!isOver) state.value = 'failed';
    });
    /** The browser has waited for a tap, wherever it goes. */
    function wake() {
      if (player.current?.state.peek() !== 'blocked') return;
      if (films.showing.peek()?.status === PlayStatus.PLAY_STATUS_PLAYING) player.current.play();
      else player.current.pause();
    }
    document.addEventListener('click', wake, true);
    const stopTelling = films.followedBy({
      position: () => (player.current?.state.peek() === 'playing' ? player.current.position() : undefined),
      picture: async () => player.current?.picture?.(),
    });
    const stopFollowing = ownVolume.subscribe((volume) => {
      if (isVideoHeard.peek() && player.current?.state.peek() === 'playing') showLocalizedToast('channel_yt_resume_toast');
      player.current?.setVolume(volume);
    });
    return () => {
      isOver = true;
      shownRoomFilms.value--;
      clearInterval(timer);
      document.removeEventListener('click', wake, true);
      stopTelling();
      stopFollowing();
      player.current?.close();
      player.current = undefined;
      place.replaceChildren();
    };
  }, [playId, round.value]);

  return {
    host,
    state,
    time,
    retry() {
      round.value++;
    },
  };
}
