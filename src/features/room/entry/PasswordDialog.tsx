/*
 * Runs the caller's enter function with each completed code and keeps the dialog open while
 * another code may still help. Three signals carry the state between submit and the input: the
 * text, whether the last try failed, and whether one is under way. The dialog's result is true
 * after a successful entry and undefined when it closes otherwise.
 */
import { useSignal } from '@preact/signals';
import type { OpenPage } from '#core/pages';
import { isAnswerLost, ServiceError } from '#core/rpc';
import { lookupMessage } from '#l10n';
import { showAppDialog, showRequestError } from '#ui/overlay';
import { Picture } from '#ui/pictures/Picture';
import { CompactIconButton } from '#ui/press/CompactIconButton';
import { CodeInput } from '#ui/write/CodeInput';

const DIGITS = 4;

/** Asks for a locked room's password until one opens it. True once the person is inside. */
export const askPassword = (enter: (password: string) => Promise<unknown>): Promise<boolean | undefined> =>
  showAppDialog<boolean>((dialog) => <PasswordDialog dialog={dialog} enter={enter} />, {
    name: 'channel_password',
    label: lookupMessage('channel_channel_has_pwd_dialog_title'),
  });

function PasswordDialog({ dialog, enter }: { dialog: OpenPage<boolean>; enter: (password: string) => Promise<unknown> }) {
  const password = useSignal('');
  const failed = useSignal(false);
  const busy = useSignal(false);

  // There is no confirm button: the input calls this by itself once the code is complete. What
  // enter resolves to is ignored, so it has to reject when the room stays shut.
  async function submit(entered: string) {
    busy.value = true;
    failed.value = false;
    try {
      await enter(entered);
      dialog.close(true);
    } catch (error) {
      failed.value = true;
      // Emptied so that the next code starts afresh. After CHANNEL_LOCKED or a lost answer the
      // dialog stays open for it; another refusal by the service closes the dialog.
      password.value = '';
      showRequestError(error);
      // Another password wouldn't help.
      if (error instanceof ServiceError && !isAnswerLost(error) && error.reason !== 'CHANNEL_LOCKED') dialog.close();
    } finally {
      // Runs after success and failure alike; without it the input would stay disabled after a
      // wrong code.
      busy.value = false;
    }
  }

  return (
    <div class="relative flex w-[calc(100cqw-80px)] flex-col gap-6 rounded-sheet bg-surface px-6 pt-8 pb-10 text-center">
      <CompactIconButton label={lookupMessage('cancel')} class="absolute! inset-e-4 top-4 text-ink-quiet" onPress={() => dialog.close()}>
        <Picture name="assets/channel/general_close.webp" class="size-5" />
      </CompactIconButton>
      <div class="flex flex-col gap-2">
        <h2 class="font-semibold text-base">{lookupMessage('channel_channel_has_pwd_dialog_title')}</h2>
        <p class="text-ink-quiet text-sm">{lookupMessage('channel_channel_has_pwd_dialog_hint')}</p>
      </div>
      <CodeInput
        value={password}
        label={lookupMessage('home_create_tab_password')}
        length={DIGITS}
        failed={failed.value}
        disabled={busy.value}
        onComplete={submit}
        autoFocus
      />
    </div>
  );
}
