/*
 * Draws a note that plays when tapped. Whether it plays is not kept here but read from
 * playingVoice: the note is playing while that holds its own address. So it falls back to its
 * resting look as soon as another address takes that place, without the notes knowing of each
 * other. The seconds left come from a timer in the note and not from the sound itself.
 */
import { useSignal } from '@preact/signals';
import { useEffect } from 'preact/hooks';
import { topPage } from '#core/pages';
import { playAlone, playingVoice, stopVoice } from '#features/chat/media/voicePlayer';
import { currentRoomId } from '#features/room/currentRoom';
import { lookupMessage } from '#l10n';
import { playSound } from '#platform/soundPlayer';
import { showLocalizedToast } from '#ui/overlay';
import { Picture } from '#ui/pictures/Picture';

interface VoiceNoteProps {
  address: string;
  seconds: number;
  onDelete?: (() => void) | undefined;
  /** Without the picture of the sound */
  compact?: boolean;
}

/** Plays something said, in place of whatever else is heard. */
export const playNote = (address: string): Promise<void> =>
  playAlone(address, topPage.peek()!.scope, (run) => playSound(address, run.signal));

/** Something said in a post. A tap plays it and counts down what is left, another one stops it. */
export function VoiceNote({ address, seconds, onDelete, compact }: VoiceNoteProps) {
  const isPlaying = playingVoice.value === address;
  const played = useSignal(0);
  // Runs at the start and at the end of playing. Both set the count back to 0, so a stopped note
  // shows its full length again and a new start counts from there.
  useEffect(() => {
    played.value = 0;
    if (!isPlaying) return undefined;
    const timer = setInterval(() => {
      played.value++;
    }, 1000);
    return () => clearInterval(timer);
  }, [isPlaying]);
  // Leaving the screen or changing the address stops the sound, but only if it is this note's own;
  // another note may be playing by then. peek reads the signal without subscribing to it.
  useEffect(() => () => void (playingVoice.peek() === address && stopVoice()), [address]);

  function toggle() {
    // Asked before the room is, so a note that already plays can be stopped there too.
    if (isPlaying) stopVoice();
    else if (currentRoomId.peek())
      showLocalizedToast('ladder_players_audio_play_tips'); // people talk there
    else void playNote(address).catch(() => showLocalizedToast('play_audio_failed_toast'));
  }
  // The timer may outrun the sound: 5 seconds with 6 counted give 0, not -1.
  const left = Math.max(0, seconds - played.value);
  return (
    <span class={`inline-flex h-8 ${compact ? '' : 'mt-2'} items-center gap-0.75 rounded-full bg-accent/20 ps-1 pe-3`}>
      <button
        type="button"
        aria-label={`${lookupMessage('voice_message')} ${seconds}"`}
        aria-pressed={isPlaying}
        class="pressable touch-target flex items-center gap-0.75"
        onClick={toggle}
      >
        <Picture name={isPlaying ? 'assets/sound_record/ic_24_stop.webp' : 'assets/sound_record/ic_24_play.webp'} class="size-6" />
        {!compact && (
          <Picture
            name={isPlaying ? 'assets/lottie/audio/audio_white/data.json' : 'assets/sound_record/ic_audio_volume.png'}
            class="h-3 w-18.75"
          />
        )}
        <span class="font-semibold text-xs tabular-nums">{lookupMessage('share_dialog_button_cd', { cd: left })}</span>
      </button>
      {onDelete && (
        <button type="button" aria-label={lookupMessage('control_remove')} class="touch-target ms-1" onClick={onDelete}>
          <Picture name="assets/ugc/ic_post_general_close.webp" class="size-4" />
        </button>
      )}
    </span>
  );
}
