/*
 * Plays a film for one person, with controls that act on the player directly and tell no room. An
 * effect opens the player inside `host`; from then on a timer copies its state, position and
 * length into signals, and the drawing reads only those. A failed film is retried by raising
 * `round`, which makes the effect clean up and open again.
 */
import { useSignal } from '@preact/signals';
import { useEffect, useRef } from 'preact/hooks';
import { clockText } from '#core/clock';
import { lookupMessage } from '#l10n';
import { LoadingMark } from '#ui/lists/LoadingMark';
import { turnWholeScreen } from '#ui/media/wholeScreen';
import { Picture } from '#ui/pictures/Picture';
import { CompactIconButton } from '#ui/press/CompactIconButton';
import { Slider } from '#ui/press/Slider';
import type { FilmPlayer, FilmState } from './player';
import { openerOf } from './useFilm';

const HIDE_MS = 3000;
const LOOK_EVERY_MS = 250;
/**
 * The order in which the button goes through them; the first is the speed at the start.
 */
const speeds = [1, 1.5, 2, 0.5];

/** A film that explains something on a page, for the person alone. */
export default function GuideFilm({ id, label }: { id: string; label: string }) {
  const host = useRef<HTMLDivElement>(null);
  const film = useRef<FilmPlayer>(undefined);
  const state = useSignal<FilmState>('loading');
  const time = useSignal({ position: 0, length: 0 });
  const speed = useSignal(speeds[0]!);
  const touchedAt = useSignal(0);
  const areHidden = useSignal(false);
  const round = useSignal(0);
  useEffect(() => {
    // The opener may arrive after the page has gone or `id` has changed. Without this flag it
    // would still open a player that no cleanup closes.
    let isOver = false;
    state.value = 'loading';
    openerOf(id).then(
      (open) => {
        if (!isOver) film.current = open(id, host.current!);
      },
      () => {
        if (!isOver) state.value = 'failed';
      },
    );
    const timer = setInterval(() => {
      const { current: player } = film;
      // Until there is a player, the state set by the effect stands, so `failed` isn't
      // overwritten.
      if (!player) return;
      state.value = player.state.peek();
      time.value = { position: player.position(), length: player.length() };
      // Touched at 10000, the controls stay until the first look after 13000. They hide only while
      // the film plays.
      areHidden.value = state.peek() === 'playing' && Date.now() > touchedAt.peek() + HIDE_MS;
    }, LOOK_EVERY_MS);
    return () => {
      isOver = true;
      clearInterval(timer);
      film.current?.close();
      // Forgotten at once, so that a press before the next player is open doesn't reach the closed
      // one.
      film.current = undefined;
      host.current?.replaceChildren();
    };
  }, [id, round.value]);

  const isPlaying = state.value === 'playing';
  const { position, length } = time.value;
  function toggle() {
    touchedAt.value = Date.now();
    areHidden.value = false;
    const { current: player } = film;
    if (state.peek() === 'failed') round.value++;
    else if (isPlaying) player?.pause();
    else {
      // Back to the start before playing, or the film would still stand at its end.
      if (state.peek() === 'ended') player?.seek(0);
      player?.play();
    }
  }
  function nextSpeed() {
    // From 2 at index 2 it goes to 0.5 at index 3; then (3 + 1) % 4 is 0 and it is 1 again.
    speed.value = speeds[(speeds.indexOf(speed.peek()) + 1) % speeds.length]!;
    film.current?.setSpeed(speed.peek());
  }
  return (
    <section aria-label={label} class="in-room relative grid aspect-[2.1] w-full overflow-hidden rounded-card-small bg-black text-white">
      <div ref={host} data-film={state.value} class="min-h-0 [&>iframe]:size-full [&>svg]:size-full" />
      <button
        type="button"
        aria-label={lookupMessage(isPlaying ? 'control_pause' : 'control_play')}
        class="absolute inset-0 grid place-items-center"
        onClick={toggle}
      >
        {state.value === 'loading' && <LoadingMark size={32} />}
        {state.value === 'failed' && (
          <span class="rounded-chip bg-black/70 px-3 py-2 text-xs">
            {lookupMessage('tips_network_error')} · {lookupMessage('page_retry')}
          </span>
        )}
        {!['loading', 'failed', 'playing'].includes(state.value) && <Picture name="assets/channel/ic_48_playvideo.webp" class="size-12" />}
      </button>
      <div
        dir="ltr"
        class={`absolute inset-x-0 bottom-0 flex items-center gap-2 bg-linear-to-t from-black/70 px-3 py-1 text-2xs tabular-nums transition-opacity ${areHidden.value ? 'pointer-events-none opacity-0' : ''}`}
      >
        {clockText(position / 1000)}
        <Slider
          label={lookupMessage('control_position')}
          valueText={`${clockText(position / 1000)} / ${clockText(length / 1000)}`}
          max={length || 1}
          step={1000}
          value={position}
          disabled={!length}
          class="flex-1"
          onInput={(wanted) => {
            // Each movement starts the hiding time anew, so the bar doesn't vanish under the
            // finger.
            touchedAt.value = Date.now();
            film.current?.seek(wanted);
          }}
        />
        -{clockText(Math.max(0, length - position) / 1000)}
        <button type="button" class="pressable touch-target min-w-8 font-semibold" onClick={nextSpeed}>
          {speed.value}×
        </button>
        {globalThis.document?.fullscreenEnabled && (
          <CompactIconButton label={lookupMessage('ugc_photo_fullscreen')} onPress={() => turnWholeScreen(host.current!.parentElement!)}>
            <Picture name="assets/im/ic_54_room_fullscreen.webp" class="size-6" />
          </CompactIconButton>
        )}
      </div>
    </section>
  );
}
