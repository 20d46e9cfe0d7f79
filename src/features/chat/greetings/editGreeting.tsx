/*
 * Edits one prepared greeting in a sheet, as a recording if it is a voice greeting and as text
 * with pictures otherwise. Both forms hold their changes in local signals, check them on save and
 * pass a function that builds the new content to one shared step. That step uploads what is new,
 * sends the edit under the same configId and then reports back, which closes the sheet with true.
 * Until save is pressed nothing leaves the form, so dismissing the sheet leaves the stored
 * greeting as it was.
 */
import type { MessageInitShape } from '@bufbuild/protobuf';
import { useSignal } from '@preact/signals';
import { unaryCall } from '#core/rpc';
import type { Scope } from '#core/scope';
import type { VoiceClip } from '#features/posts/attachments';
import { VoiceField } from '#features/posts/VoiceField';
import { lookupMessage } from '#l10n';
import { Messenger } from '#proto/messenger/messenger_pb';
import type { SayHiContentConfig, SayHiContentConfigSchema } from '#proto/messenger/say_hi_pb';
import { FileTiles } from '#ui/media/FileTiles';
import { openPictureViewer } from '#ui/media/openPictureViewer';
import { PictureTile } from '#ui/media/PictureTile';
import { runWithLoading, showLocalizedToast, showSheet } from '#ui/overlay';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { TextField } from '#ui/write/TextField';
import { finishRecording } from '../input/voiceRecorder';
import { sendToService } from '../sending/uploads';
import { isVoice } from './greetings';

const LONGEST_TEXT = 30;
/**
 * Counts the pictures already stored and the newly chosen ones together.
 */
const MOST_PICTURES = 3;

/** Lets the person write or speak a greeting anew. True when it is kept. */
export const editGreeting = (greeting: SayHiContentConfig): Promise<boolean | undefined> =>
  showSheet<boolean>(
    (sheet) =>
      isVoice(greeting) ? (
        <VoiceForm greeting={greeting} scope={sheet.scope} onKept={() => sheet.close(true)} />
      ) : (
        <TextForm greeting={greeting} onKept={() => sheet.close(true)} />
      ),
    { title: lookupMessage(isVoice(greeting) ? 'am_fix_translation_95' : 'am_fix_translation_114') },
  );

/**
 * Takes the content as a function rather than a value, so that the uploads inside it run under the
 * same loading display as the request itself.
 */
async function keep(
  configId: bigint,
  write: () => Promise<MessageInitShape<typeof SayHiContentConfigSchema>['content']>,
  onKept: () => void,
) {
  // write() is awaited while the request is still being put together. An upload that fails
  // therefore means no edit is sent at all.
  await runWithLoading(async () => unaryCall(Messenger.method.editSayHiContentConfig, { config: { configId, content: await write() } }));
  onKept();
}

/**
 * Prefix taken off the stored addresses before they are sent back, so '/files/abc' becomes 'abc',
 * the same kind of bare id that a fresh upload yields.
 */
const FILES = '/files/';

function TextForm({ greeting: { configId, content }, onKept }: { greeting: SayHiContentConfig; onKept: () => void }) {
  // Anything but an image-text greeting, including one with no content set, starts with an empty
  // form.
  const before = content.case === 'sayHiImageText' ? content.value : undefined;
  const text = useSignal(before?.text ?? '');
  /** The addresses of those that are there already */
  const kept = useSignal<readonly string[]>(before?.imageList ?? []);
  // Chosen but not yet uploaded. With two pictures kept, the tiles accept 3 - 2 = 1 more, and with
  // three kept they aren't drawn. Kept pictures can only be removed here, so the room for new ones
  // never shrinks below what was already chosen.
  const pictures = useSignal<readonly File[]>([]);
  async function save() {
    // Pictures alone don't make a greeting. Trimming serves this check only, and the text is sent
    // with its spaces as typed.
    if (!text.value.trim()) return showLocalizedToast('am_fix_translation_117');
    await keep(
      configId,
      async () => {
        // The uploads run side by side, yet Promise.all returns the ids in the order in which the
        // files were chosen.
        const added = await Promise.all(pictures.value.map(async (file) => (await sendToService(file, 'image')).objectId));
        // Kept pictures come first, then the new ones. Keeping '/files/a' and adding a file stored
        // as 'b' gives ['a', 'b'].
        const imageList = [...kept.value.map((address) => address.replace(FILES, '')), ...added];
        return { case: 'sayHiImageText', value: { text: text.value, imageList } };
      },
      onKept,
    );
  }
  return (
    <div class="flex flex-col gap-4 px-4 pb-6">
      <TextField
        value={text}
        label={lookupMessage('am_fix_translation_118')}
        hint={lookupMessage('am_fix_translation_118')}
        maxLength={LONGEST_TEXT}
        lines={3}
        counter
      />
      <div class="flex gap-2">
        {kept.value.length > 0 && (
          <ul class="flex shrink-0 gap-2 *:size-24">
            {kept.value.map((address) => (
              <li key={address} class="relative">
                <PictureTile
                  picture={address}
                  onTap={() => void openPictureViewer(kept.value, { start: kept.value.indexOf(address) })}
                  onRemove={() => {
                    // Assigns a new array because a signal only notifies when its value is
                    // replaced. Changing the old one in place would leave the tile on screen.
                    kept.value = kept.value.filter((other) => other !== address);
                  }}
                />
              </li>
            ))}
          </ul>
        )}
        {kept.value.length < MOST_PICTURES && <FileTiles files={pictures} max={MOST_PICTURES - kept.value.length} line />}
      </div>
      <CapsuleButton look="dark" wide onPress={save}>
        {lookupMessage('my_save')}
      </CapsuleButton>
    </div>
  );
}

interface VoiceFormProps {
  greeting: SayHiContentConfig;
  scope: Scope;
  onKept: () => void;
}

/**
 * Works with two sources, a clip recorded now and the one stored before. A new clip wins, and the
 * old one counts only as long as it hasn't been removed.
 */
function VoiceForm({ greeting: { configId, content }, scope, onKept }: VoiceFormProps) {
  const voice = useSignal<VoiceClip | undefined>(undefined);
  // A voice greeting may have its case set but no address yet, and then there is nothing old to
  // play or keep.
  const before = content.case === 'sayHiVoice' && content.value.voiceUrl ? content.value : undefined;
  const isBeforeKept = useSignal(before !== undefined);
  async function save() {
    // Has to come before voice.value is read, so that a clip delivered during this wait is the one
    // that gets saved. A false result ends the save without a message.
    if (!(await finishRecording())) return;
    const said = voice.value;
    // No request is needed here, but the sheet still closes with true, just as after a real edit.
    if (!said && isBeforeKept.value) return onKept(); // it stays as it is
    // Reached when nothing was recorded and the old clip was removed or never existed.
    if (!said) return showLocalizedToast('am_fix_translation_117');
    await keep(
      configId,
      async () => {
        // The uploaded object's id goes into voiceUrl, and the length is sent both with the upload
        // and in the greeting.
        const { objectId } = await sendToService(said.clip, 'audio', said.seconds);
        return { case: 'sayHiVoice', value: { voiceUrl: objectId, second: said.seconds } };
      },
      onKept,
    );
  }
  return (
    <div class="flex flex-col items-center gap-6 px-4 pt-2 pb-6">
      <VoiceField
        scope={scope}
        voice={voice}
        kept={before && isBeforeKept.value ? { address: before.voiceUrl, seconds: before.second } : undefined}
        onRemoveKept={() => {
          // Only hides the old clip in this form. The stored greeting changes when a new clip is
          // saved, since saving with neither is refused above.
          isBeforeKept.value = false;
        }}
        label="sound_recorder_start_record_desc"
        shortestSeconds={1}
        tooShortText="im_record_too_short"
        longestSeconds={15}
      />
      <CapsuleButton look="dark" wide onPress={save}>
        {lookupMessage('my_save')}
      </CapsuleButton>
    </div>
  );
}
