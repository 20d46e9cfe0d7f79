/*
 * Shows a running recording from the recorder's state signal: the seconds, a bar for each of the
 * last levels, and a ring for the share of time used. It keeps nothing itself; its two buttons
 * call the recorder's cancel and finish, which clear that state.
 */
import { lookupMessage } from '#l10n';
import { Picture } from '#ui/pictures/Picture';
import { CompactIconButton } from '#ui/press/CompactIconButton';
import { ProgressRing } from '#ui/tell/ProgressRing';
import type { VoiceRecorder } from './voiceRecorder';

/** Silence lies below it. */
const QUIETEST = -60;

/**
 * With toAdd only the label and the picture of the last button change; finish is called either
 * way, and the recorder's owner decides what becomes of the clip.
 */
interface VoiceBarProps {
  recorder: VoiceRecorder;
  /** What is said is not sent yet, only added to what one writes. */
  toAdd?: boolean;
}

/** Lies over the line for writing while one speaks a message. */
export function VoiceBar({ recorder, toAdd }: VoiceBarProps) {
  // Render this only while the recorder's state is set: with undefined, taking it apart throws.
  const { seconds, part, levels } = recorder.state.value!;
  // The height of a bar grows evenly from the quietest level up to 0 dB: -30 gives 1 - 30/60, so
  // 50%, and 0 or more gives 100%. At -54 it would be 10%, but 12% is the least, so that silence
  // still shows as a dot.
  return (
    <div class="absolute inset-0 flex items-center gap-3 bg-surface px-2.5">
      <CompactIconButton label={lookupMessage('cancel')} class="size-9 bg-fill" onPress={recorder.cancel}>
        <Picture name="assets/im/ic_referred_mesage_close.webp" class="size-5" />
      </CompactIconButton>
      <div class="flex h-9 min-w-0 flex-1 items-center gap-3 rounded-full bg-accent/20 px-4">
        <span role="timer" dir="ltr" class="w-7 text-sm tabular-nums">
          {seconds}&quot;
        </span>
        <span aria-hidden="true" class="flex h-6 min-w-0 flex-1 items-center justify-end gap-0.75 overflow-hidden">
          {levels.map((level, index) => (
            <span
              key={index}
              class="w-0.75 shrink-0 rounded-full bg-accent"
              style={{ height: `${Math.max(12, 100 * (1 - Math.min(0, level) / QUIETEST))}%` }}
            />
          ))}
        </span>
      </div>
      <ProgressRing part={part} class="size-10 text-accent">
        <CompactIconButton label={lookupMessage(toAdd ? 'ok' : 'send')} class="size-9" onPress={recorder.finish}>
          {toAdd ? (
            <Picture name="assets/channel/ic_choose_on.webp" class="size-7" />
          ) : (
            <Picture name="assets/input/channel_room_send_selected_blue.png" class="size-5" />
          )}
        </CompactIconButton>
      </ProgressRing>
    </div>
  );
}
