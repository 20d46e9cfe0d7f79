/*
 * Opens a sheet in which the person writes a greeting or takes a proposed one, may add a voice,
 * and sends it to all the given uids in a single request. The form starts with the words and the
 * voice of the greeting passed in and fetches its proposals separately. It reports back only after
 * the request has succeeded, which is how the caller knows to refresh.
 */
import { signal, useSignal } from '@preact/signals';
import { useEffect, useState } from 'preact/hooks';
import { logWarn } from '#core/log';
import { unaryCall } from '#core/rpc';
import { lookupMessage } from '#l10n';
import { CloseFriend, type GetRecommendUserListResp, ListScene } from '#proto/closefriend/closefriend_pb';
import { showLocalizedToast, showSheet } from '#ui/overlay';
import { Picture } from '#ui/pictures/Picture';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { TextField } from '#ui/write/TextField';
import { GreetingVoices } from './GreetingVoices';

const LENGTH = 200;
/**
 * How many proposals are shown at a time; further ones in an answer are cut off.
 */
const PROPOSED = 3;

/** The words of last time, and lines that can be heard */
type Greeting = Pick<GetRecommendUserListResp, 'defaultHelloMsg' | 'defaultIsSendVoice' | 'voiceList'>;

/** Lets the person say hello to many newcomers with words of their own. True when it was sent. */
export const greetAll = (uids: bigint[], greeting: Greeting): Promise<boolean | undefined> =>
  showSheet<boolean>((sheet) => <GreetingForm uids={uids} greeting={greeting} onSent={() => sheet.close(true)} />, {
    title: lookupMessage('apprentice_list_send_all_title'),
  });

function GreetingForm({ uids, greeting, onSent }: { uids: bigint[]; greeting: Greeting; onSent: () => void }) {
  const [text] = useState(() => signal(greeting.defaultHelloMsg));
  // A voice is chosen beforehand only if the greeting says to send one and also marks one as
  // selected.
  const usualVoice = greeting.defaultIsSendVoice && greeting.voiceList.find(({ isSelected }) => isSelected);
  const voiceUrl = useSignal(usualVoice ? usualVoice.voiceUrl : '');
  const proposals = useSignal<readonly string[]>([]);
  async function propose() {
    try {
      const { list } = await unaryCall(CloseFriend.method.getDefaultHelloMessages, {}, { silent: true });
      // Leaves out what is on screen now, so that asking again brings something else: with A, B
      // and C shown, an answer of A to F leaves D, E and F.
      const others = list.map(({ value }) => value).filter((value) => !proposals.peek().includes(value));
      proposals.value = others.slice(0, PROPOSED);
    } catch (error) {
      // A failure is logged and goes no further, since the person can write without proposals.
      // Those already shown stay.
      logWarn('close_friend', 'there are no greetings', error);
    }
  }
  // An effect may return only a cleanup function, so void discards the promise. The empty
  // dependencies make it run once, after the first render.
  useEffect(() => void propose(), []);

  async function send() {
    const helloMsg = text.value.trim();
    // Counts the trimmed text, so a single letter between spaces has length 1 and is turned down.
    if (helloMsg.length < 2) return showLocalizedToast('apprentice_list_send_all_length_limit');
    // Turns down digits and whitespace alone, such as "12 34", while "hi 5" passes.
    if (/^[0-9\s]+$/.test(helloMsg)) return showLocalizedToast('apprentice_list_send_all_conent_limit');
    // Looks the voice up again by its address, because the request takes its duration as well.
    // Without a match, isSendVoice is false and both voice fields are undefined.
    const voice = greeting.voiceList.find((one) => one.voiceUrl === voiceUrl.value);
    await unaryCall(CloseFriend.method.batchSendHelloMessage, {
      uids,
      helloMsg,
      listSource: ListScene.LIST_SCENE_NEW_USER_LIST,
      isSendVoice: voice !== undefined,
      voiceUrl: voice?.voiceUrl,
      voiceDuration: voice?.voiceDuration,
    });
    // A failed request throws before this point, so there is no success toast and the sheet isn't
    // closed from here.
    showLocalizedToast('apprentice_list_send_all_success');
    onSent();
  }

  return (
    <div class="flex flex-col gap-4 px-4 pb-4">
      <TextField
        value={text}
        label={lookupMessage('close_friend_batch_greet_text_field_title')}
        hint={lookupMessage('apprentice_list_send_all_input_hint')}
        lines={4}
        maxLength={LENGTH}
        counter
      />
      {proposals.value.length > 0 && (
        <section class="flex flex-col gap-2">
          <div class="flex items-center justify-between gap-4">
            <h3 class="font-semibold text-sm">{lookupMessage('select_fill')}</h3>
            <button
              type="button"
              class="pressable touch-target flex items-center gap-1 text-ink-quiet text-xs"
              onClick={() => void propose()}
            >
              <Picture name="assets/play_wall/refresh.webp" class="size-4" />
              {lookupMessage('team_wall_tips_change')}
            </button>
          </div>
          {proposals.value.map((proposal) => (
            <button
              key={proposal}
              type="button"
              dir="auto"
              class="pressable min-h-11 truncate rounded-full border border-ink/10 px-4 text-start text-sm"
              onClick={() => {
                text.value = proposal;
              }}
            >
              {proposal}
            </button>
          ))}
        </section>
      )}
      {greeting.voiceList.length > 0 && <GreetingVoices voices={greeting.voiceList} chosen={voiceUrl} />}
      <CapsuleButton look="dark" wide onPress={send}>
        {lookupMessage('apprentice_list_send_all_save_and_send')}
      </CapsuleButton>
    </div>
  );
}
