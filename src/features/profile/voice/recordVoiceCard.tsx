/*
 * Opens a sheet where a person records a clip, uploads it, and hands the kept audio back to the
 * caller. The voice field and the save button share one signal: the field fills it, the button
 * stays disabled while it is empty, and a press sends its clip to the upload. The upload's result
 * closes the sheet and so becomes the result of the caller's promise. A card above the field
 * offers topics fetched from the server.
 */
import { useSignal } from '@preact/signals';
import type { OpenPage } from '#core/pages/stack';
import { unaryCall } from '#core/rpc';
import type { VoiceClip } from '#features/posts/attachments';
import { VoiceField } from '#features/posts/VoiceField';
import { lookupMessage } from '#l10n';
import { formatIgnoringPound } from '#l10n/serverText';
import { Profile } from '#proto/profile/profile_pb';
import type { PersonalAudio } from '#proto/profile/voice_introduction_pb';
import { useFetched } from '#ui/lists/useFetched';
import { runWithLoading, showRequestError, showSheet } from '#ui/overlay';
import { Picture } from '#ui/pictures/Picture';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { saveVoiceCard } from './voiceCard';

/** Lets the person introduce themselves in their own voice, and gives what was kept. */
export const recordVoiceCard = (): Promise<PersonalAudio | undefined> =>
  showSheet<PersonalAudio>((sheet) => <Recorder sheet={sheet} />, { title: lookupMessage('sound_recorder_page_title') });

function Recorder({ sheet }: { sheet: OpenPage<PersonalAudio> }) {
  const voice = useSignal<VoiceClip | undefined>(undefined);
  async function save() {
    try {
      // The button is disabled without a clip, which is what the `!` relies on. When the upload
      // throws, close isn't reached, so the sheet stays open and the recording is still there for
      // another try.
      sheet.close(await runWithLoading(() => saveVoiceCard(voice.peek()!)));
    } catch (error) {
      showRequestError(error);
    }
  }
  return (
    <div class="flex flex-col items-center gap-4 px-4 pb-4 text-center">
      <p class="text-ink-quiet text-xs">{lookupMessage('sound_recorder_page_tips_h5')}</p>
      <Suggestion />
      <VoiceField
        scope={sheet.scope}
        voice={voice}
        label="sound_recorder_start_record_desc"
        shortestSeconds={5}
        tooShortText="sound_recorder_record_min_toast"
      />
      <CapsuleButton look="dark" wide disabled={!voice.value} onPress={save}>
        {lookupMessage('ok')}
      </CapsuleButton>
    </div>
  );
}

/** Something to talk about. None comes again before all were shown. */
function Suggestion() {
  const all = useFetched(() => unaryCall(Profile.method.getPersonalAudioDefaultMessage, {}, { silent: true }))?.messageList;
  const shown = useSignal(0);
  // While the fetch is under way, and when it gives no messages, the card is left out and the
  // recorder works without it.
  if (!all?.length) return null;
  return (
    <div class="flex w-full flex-col items-end gap-2 rounded-card bg-fill p-4">
      <p class="line-clamp-5 w-full font-bold text-base">{formatIgnoringPound(all[shown.value % all.length])}</p>
      <button
        type="button"
        class="pressable touch-target flex items-center gap-1 rounded-full bg-ink/5 px-2.5 py-1 text-xs"
        onClick={() => {
          // The count only grows, and the remainder picks the text: with 3 messages the counts 0,
          // 1, 2, 3 show messages 0, 1, 2 and then 0 again.
          shown.value++;
        }}
      >
        <Picture name="assets/play_wall/refresh.webp" class="size-3.5" />
        {lookupMessage('team_wall_tips_change')}
      </button>
    </div>
  );
}
