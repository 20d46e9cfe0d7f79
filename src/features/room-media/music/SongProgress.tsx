/*
 * Shows position and length of the current song by asking the music twice a second, as the place
 * is read on demand and not announced.
 */
import { useSignal } from '@preact/signals';
import { useEffect } from 'preact/hooks';
import { clockText } from '#core/clock';
import type { Room } from '#features/room/room';
import { ProgressBar } from '#ui/tell/ProgressBar';

/** How far the song is. */
export function SongProgress({ room: { music } }: { room: Room }) {
  const place = useSignal<{ position: number; length: number } | undefined>(undefined);
  const isPaused = music.isPaused.value;
  useEffect(() => {
    const look = () => {
      // A pause freezes the line, yet one look is still taken if nothing is known, as when this
      // opens during a pause.
      if (!isPaused || !place.peek()) place.value = music.place();
    };
    look();
    const timer = setInterval(look, 500);
    // Runs when the pause state changes too, so two timers never overlap.
    return () => clearInterval(timer);
  }, [isPaused]);
  const { position = 0, length = 0 } = place.value ?? {};
  return (
    <div class={`flex items-center gap-2 py-1 text-2xs text-ink-quiet tabular-nums ${length ? '' : 'invisible'}`}>
      {clockText(position / 1000)}
      <ProgressBar part={position / length} class="h-1 min-w-0 flex-1 bg-ink/15" fill="bg-accent-bright" />
      {clockText(length / 1000)}
    </div>
  );
}
