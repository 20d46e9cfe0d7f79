import { MicMode } from '#proto/core/enums_pb';
import type { Room } from '../room';
import { choicesText, modeOf } from './choicesText';

/** How the team of a room plays, and whom it looks for. */
export function RoomChoices({ room: { info } }: { room: Room }) {
  const sets = info.choices.value;
  if (info.micMode.value !== MicMode.HIGH_AUDIO_QUALITY_MODE || !sets.length) return null;
  return (
    <p class="me-auto flex h-4 min-w-0 items-center gap-1 rounded-chip bg-white/15 px-1.5 text-2xs">
      <b class="shrink-0 empty:hidden">{modeOf(sets)}</b>
      <span class="truncate">{choicesText(sets)}</span>
    </p>
  );
}
