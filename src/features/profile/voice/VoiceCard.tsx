/*
 * Plays a person's voice introduction, or offers the owner a button to record one. A local signal
 * holds the current recording, so recording and deleting show at once without waiting for the
 * parent to pass new data.
 */
import { useSignal } from '@preact/signals';
import { useEffect } from 'preact/hooks';
import { VoiceNote } from '#features/posts/VoiceNote';
import { lookupMessage } from '#l10n';
import type { PersonalAudio } from '#proto/profile/voice_introduction_pb';
import { showRequestError, showTwoButtonDialog } from '#ui/overlay';
import { Picture } from '#ui/pictures/Picture';
import { recordVoiceCard } from './recordVoiceCard';
import { deleteVoiceCard } from './voiceCard';

interface VoiceCardProps {
  audio: PersonalAudio | undefined;
  isMine: boolean;
}

/** How somebody sounds. They record it themselves, on their own profile. */
export function VoiceCard({ audio, isMine }: VoiceCardProps) {
  const card = useSignal(audio);
  // Compares the address, not the object: a parent render with the same recording does not undo
  // what was just recorded or deleted here.
  useEffect(() => {
    card.value = audio;
  }, [audio?.audioUrl]);
  const { id = 0n, audioUrl = '', audioDuration = 0 } = card.value ?? {};
  async function record() {
    // A recorder that yields nothing leaves the card as it was.
    card.value = (await recordVoiceCard()) ?? card.value;
  }
  /** The button is right beside the one that plays it. */
  const remove = () =>
    showTwoButtonDialog({
      title: lookupMessage('sound_recorder_page_title'),
      confirmLabel: lookupMessage('my_delete'),
      danger: true,
      // The card is cleared after the service has agreed; if deleting fails, the error is shown
      // and the recording stays.
      onConfirm: () =>
        deleteVoiceCard(id).then(() => {
          card.value = undefined;
        }, showRequestError),
    });
  if (audioUrl) return <VoiceNote address={audioUrl} seconds={audioDuration} onDelete={isMine ? remove : undefined} />;
  // Visitors see nothing at all where there is no recording.
  if (!isMine) return null;
  return (
    <button
      type="button"
      class="pressable touch-target inline-flex min-h-8 items-center gap-1.5 rounded-full bg-accent/20 px-3 font-semibold text-xs"
      onClick={() => void record()}
    >
      <Picture name="assets/ladder_players/ic_sk_me_addvoice.webp" class="size-4" />
      {lookupMessage('sound_recorder_page_title')}
    </button>
  );
}
