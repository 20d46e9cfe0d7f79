/*
 * Shows a ban message in a two-button dialog and, if the person asks for help, fetches a customer
 * service entrance and opens it in a web page. The uid goes unchanged from the caller into that
 * anonymous request.
 */
import { openPage } from '#core/pages';
import { unaryCall } from '#core/rpc';
import { serviceUrl } from '#core/rpc/serviceUrl';
import { lookupMessage } from '#l10n';
import { deviceId } from '#platform/device';
import { GetOnlineCustomerServiceInfoReqInfo, Profile } from '#proto/profile/profile_pb';
import { runWithLoading, showTwoButtonDialog } from '#ui/overlay';

/** Tells a banned person so, with the reason that the service gave and a way to ask about it. */
export async function showAccountBannedDialog(message: string, uid = 0n): Promise<void> {
  const wantsHelp = await showTwoButtonDialog({
    message,
    confirmLabel: lookupMessage('contact_customer_service'),
    cancelLabel: lookupMessage('account_banned_dialog_button_left'),
    stacked: true,
  });
  if (wantsHelp) await runWithLoading(() => contactCustomerService(uid));
}

async function contactCustomerService(uid: bigint) {
  const { entrance } = await unaryCall(Profile.method.getOnlineCustomerServiceInfo, {
    info: GetOnlineCustomerServiceInfoReqInfo.INFO_ANONYMOUS,
    anonymousUid: uid,
    anonymousDevice: deviceId(),
  });
  // Another kind of entrance opens nothing. A relative address is resolved against the service's
  // root, while an absolute one keeps its own host.
  if (entrance.case === 'client') void openPage('webview', { url: new URL(entrance.value.url, serviceUrl('/')).href });
}
