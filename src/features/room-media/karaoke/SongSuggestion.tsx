/*
 * Shows a small form in a dialog and sends the song's name and singer to the server. The fields
 * write straight into the signals that `send` reads. The dialog closes itself only after the
 * server has answered without an error.
 */
import { useSignal } from '@preact/signals';
import { unaryCall } from '#core/rpc';
import { lookupMessage } from '#l10n';
import { TopicChannel } from '#proto/topic_channel/topic_channel_pb';
import { showAppDialog, showLocalizedToast, showRequestError } from '#ui/overlay';
import { Picture } from '#ui/pictures/Picture';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { TextField } from '#ui/write/TextField';

/** Lets people tell which song the library lacks. */
export const openSuggestion = (): Promise<void> =>
  showAppDialog((dialog) => <Suggestion close={() => dialog.close()} />, {
    name: 'UploadSongDialog',
    label: lookupMessage('channel_music_upload_title'),
  });

/**
 * The signals live as long as the dialog, so a newly opened one starts with empty fields.
 */
function Suggestion({ close }: { close: () => void }) {
  const song = useSignal('');
  const singer = useSignal('');
  const file = useSignal('');

  async function send() {
    // All three have to be filled. One empty string is enough to show the hint and leave the form
    // as it is.
    if (!song.value || !singer.value || !file.value) return showLocalizedToast('channel_music_fill_tips');
    try {
      await unaryCall(TopicChannel.method.ktvUploadSongInfo, { songName: song.value, singer: singer.value });
      showLocalizedToast('channel_music_upload_thanks_for_your_advice');
      // Comes after the awaited call, so a failed request leaves the form open with everything
      // still typed in, ready for another try.
      close();
    } catch (error) {
      showRequestError(error);
    }
  }

  return (
    <div class="flex w-[calc(100cqw-80px)] flex-col gap-4 rounded-sheet bg-surface p-6">
      <h2 class="text-center font-semibold text-base">{lookupMessage('channel_music_upload_title')}</h2>
      <TextField showLabel label={lookupMessage('channel_music_title_song')} value={song} />
      <TextField showLabel label={lookupMessage('channel_music_title_singer')} value={singer} />
      <label class="pressable flex min-h-12 items-center gap-2 rounded-card-small bg-fill px-4 text-sm">
        <Picture name="assets/channel/ic_add.webp" class="size-5 shrink-0" />
        <span class="truncate">{file.value || lookupMessage('channel_music_title_accompany')}</span>
        <input
          type="file"
          accept="audio/*"
          class="sr-only"
          onChange={({ currentTarget }) => {
            // With nothing selected there is no first file. The empty string then brings the
            // prompt back into the label.
            file.value = currentTarget.files?.[0]?.name ?? '';
          }}
        />
      </label>
      <CapsuleButton onPress={send}>{lookupMessage('ok')}</CapsuleButton>
    </div>
  );
}
