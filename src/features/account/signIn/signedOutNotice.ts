import { lookupMessage } from '#l10n';
import { showTwoButtonDialog } from '#ui/overlay';

/** Tells why somebody is no longer signed in: for this reason, or because their account is gone as they wished. */
export function tellWhySignedOut(reason: string | undefined): void {
  void showTwoButtonDialog({
    title: reason ? undefined : lookupMessage('cancellation_dialog_success_title'),
    message: reason || lookupMessage('cancellation_dialog_success_content'),
    single: true,
  });
}
