/*
 * Shows what is lost with an account and lets the person delete it once a reading time of ten
 * seconds is over. The button then leads through a confirmation to the service's cancellation, and
 * only after that to the local sign-out.
 */
import { useState } from 'preact/hooks';
import { ServiceError, StatusCode, unaryCall } from '#core/rpc';
import { lookupMessage, requestErrorText } from '#l10n';
import { Auth } from '#proto/auth/auth_pb';
import { showToast, showTwoButtonDialog } from '#ui/overlay';
import { ThemedTopBar } from '#ui/pages/ThemedTopBar';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { useSecondsLeft } from '#ui/tell/secondsLeft';
import { logout } from './login';

/** So long one has to read what goes with the account. */
const READING_MS = 10_000;

async function deleteAccount() {
  const title = lookupMessage('cancellation_dialog_title');
  // Declining ends here, with the account and the sign-in untouched.
  if (!(await showTwoButtonDialog({ title, message: lookupMessage('cancellation_dialog_content'), danger: true }))) return;
  try {
    await unaryCall(Auth.method.cancelAccount, {}, { timeoutMs: 15_000 });
  } catch (error) {
    // Only errors of the service are told in a toast, which leaves the person signed in so that
    // they can try again; others are thrown on.
    if (!(error instanceof ServiceError)) throw error;
    // The answer got lost, and who asks again has no account any more.
    if (error.code !== StatusCode.unauthenticated) return showToast(requestErrorText(error));
  }
  // With the cancellation option logout skips the goodbye to the service, but still erases what is
  // stored here about the person.
  await logout({ cancellation: true });
}

/** Says what goes with an account before somebody deletes theirs. */
export default function DeleteAccountPage() {
  // The end of the reading time is fixed when the page first draws. Computed on each draw, it
  // would move along with the clock and the button would stay disabled.
  const [readAt] = useState(() => Date.now() + READING_MS);
  const seconds = useSecondsLeft(readAt);
  return (
    <div class="flex size-full flex-col">
      <ThemedTopBar title={lookupMessage('cancellation_cell_title')} />
      <div class="flex min-h-0 flex-1 flex-col gap-4 overflow-y-auto px-8 pt-4 text-sm">
        <h2 class="font-bold text-base">{lookupMessage('cancellation_tips_title')}</h2>
        <p>{lookupMessage('cancellation_tips_content')}</p>
        <p class="text-ink-quiet">{lookupMessage('cancellation_tips_light')}</p>
      </div>
      <div class="px-8 pt-2 pb-[calc(env(safe-area-inset-bottom)+24px)]">
        <CapsuleButton look="danger" wide disabled={seconds > 0} onPress={deleteAccount}>
          {lookupMessage('cancellation_btn_title')}
          {seconds > 0 && ` (${lookupMessage('share_dialog_button_cd', { cd: seconds })})`}
        </CapsuleButton>
      </div>
    </div>
  );
}
