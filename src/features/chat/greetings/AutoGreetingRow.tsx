/*
 * Draws the switch for automatic greetings and runs the dialogs behind it. Turning it off is a
 * single call, while turning it on first fetches the greetings and then lets the person choose
 * one, or offers to write one if there are none. The switch shows what the shared greetingEntrance
 * signal says, so leaving a dialog early needs no undoing here. The offer to write is exported for
 * other places that find no greeting to send.
 */
import { useSignal } from '@preact/signals';
import { openPage } from '#core/pages';
import { lookupMessage } from '#l10n';
import type { SayHiContentConfig } from '#proto/messenger/say_hi_pb';
import { SwitchRow } from '#ui/lists/rows';
import { showAppDialog, showLocalizedToast, showTwoButtonDialog } from '#ui/overlay';
import { Picture } from '#ui/pictures/Picture';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { fetchGreetings, greetingEntrance, greetingText, isVoice, setAutoGreeting } from './greetings';

/** Lets a greeting go out to every newcomer by itself. */
export function AutoGreetingRow() {
  // The row keeps no state of its own. Returning turnOn's promise lets the caller wait for the
  // whole way through, not just for the tap.
  async function toggle(on: boolean) {
    if (on) return turnOn();
    // Called without an id, this turns automatic greeting off; with an id, as in GreetingChoice,
    // it turns it on with that greeting.
    await setAutoGreeting();
    showLocalizedToast('am_fix_translation_106');
  }
  return (
    <SwitchRow title={lookupMessage('am_fix_translation_105')} checked={greetingEntrance.value?.autoSend ?? false} onChange={toggle} />
  );
}

/**
 * Even a single greeting goes through the choice, so nothing is switched on without a
 * confirmation. An empty list leads to the offer.
 */
async function turnOn() {
  const ready = await fetchGreetings(true);
  return ready.length ? chooseGreeting(ready) : offerToWriteGreeting();
}

/** Nobody is greeted without a greeting. Completes when the person is back. */
export async function offerToWriteGreeting(): Promise<void> {
  const wantsToWrite = await showTwoButtonDialog({
    title: lookupMessage('am_fix_translation_107'),
    message: lookupMessage('am_fix_translation_108'),
    confirmLabel: lookupMessage('am_fix_translation_109'),
    cancelLabel: lookupMessage('am_fix_translation_110'),
  });
  // Declining completes at once without opening the page. Writing a greeting does not turn the
  // switch on; the person has to do that afterwards.
  if (wantsToWrite) await openPage('sayhi_edit_page');
}

const chooseGreeting = (greetings: readonly SayHiContentConfig[]) =>
  showAppDialog((dialog) => <GreetingChoice greetings={greetings} onDone={dialog.close} />, {
    name: 'chat_auto_say_hi_config',
    label: lookupMessage('am_fix_translation_127'),
  });

function GreetingChoice({ greetings, onDone }: { greetings: readonly SayHiContentConfig[]; onDone: () => void }) {
  // 0n stands for nothing chosen yet. It is falsy, so confirm can test the value directly, which
  // relies on real greetings having a configId other than 0n.
  const chosen = useSignal(0n);
  async function confirm() {
    // Returns before onDone, so the dialog stays open and the person can still choose.
    if (!chosen.value) return showLocalizedToast('am_fix_translation_129');
    // The dialog closes after the setting has gone through. If the call rejects, the success toast
    // and onDone are skipped, and the choice stays on screen.
    await setAutoGreeting(chosen.value);
    showLocalizedToast('am_fix_translation_130');
    onDone();
  }
  return (
    <div class="flex w-80 max-w-[calc(100cqw-64px)] flex-col gap-4 rounded-sheet bg-surface p-6">
      <h2 class="text-balance text-center font-semibold text-base">{lookupMessage('am_fix_translation_127')}</h2>
      <p class="text-balance text-center text-ink-quiet text-sm">{lookupMessage('greeting_auto_explained')}</p>
      <ul class="flex flex-col gap-2">
        {greetings.map((greeting) => {
          // Compared by id, so one greeting at a time is marked, and a tap on another moves the
          // mark.
          const isChosen = chosen.value === greeting.configId;
          return (
            <li key={greeting.configId}>
              <button
                type="button"
                aria-pressed={isChosen}
                class="pressable flex min-h-11 w-full items-center gap-2 rounded-full border border-ink/30 px-3 text-start font-semibold text-xs"
                onClick={() => {
                  chosen.value = greeting.configId;
                }}
              >
                <Picture name={isVoice(greeting) ? 'assets/im/icon_say_hi_voice.webp' : 'assets/im/icon_say_hi_pic.webp'} class="size-4" />
                <span dir="auto" class="min-w-0 flex-1 truncate">
                  {greetingText(greeting)}
                </span>
                <Picture name={isChosen ? 'assets/channel/ic_choose_on.webp' : 'assets/channel/ic_choose_off.webp'} class="size-5" />
              </button>
            </li>
          );
        })}
      </ul>
      <div class="flex gap-4 *:flex-1">
        <CapsuleButton look="quiet" onPress={() => onDone()}>
          {lookupMessage('cancel')}
        </CapsuleButton>
        <CapsuleButton look="dark" onPress={confirm}>
          {lookupMessage('confirm')}
        </CapsuleButton>
      </div>
    </div>
  );
}
