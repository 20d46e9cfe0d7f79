/*
 * Turns a failed gift call into a status for the caller and into a dialog or toast for the person.
 * explainFailure is the way in: it logs the error, tries an offer of membership first, and
 * otherwise sorts the error with statusOf to choose between reloading the gifts, asking for a
 * recharge and a toast. The dialogs run on by themselves, so the status is returned without
 * waiting for an answer.
 */
import { anyUnpack } from '@bufbuild/protobuf/wkt';
import { logError } from '#core/log';
import { pushRouteLink } from '#core/pages';
import { errorDetail, ServiceError, StatusCode } from '#core/rpc';
import { serviceUrl } from '#core/rpc/serviceUrl';
import { openWallet } from '#features/wallet/openWallet';
import { lookupMessage, type PlainMessageKey, requestErrorText } from '#l10n';
import { PremiumGiftPopUpSchema, SVIPGiftPopUpSchema } from '#proto/gift/gift_pb';
import { PopUpTopUpDashboardSchema } from '#proto/pay/pay_pb';
import { showToast, showTwoButtonDialog } from '#ui/overlay';

export type GiftSendStatus = 'success' | 'fail' | 'need_recharge' | 'price_error' | 'network_error' | 'amethyst_insufficient';
export type GiftSendFailure = Exclude<GiftSendStatus, 'success'>;

const failedPrecondition = 9;
const networkFailures: readonly number[] = [StatusCode.deadlineExceeded, StatusCode.unavailable, StatusCode.dataLoss];

function statusOf({ code, reason, message }: ServiceError): GiftSendFailure {
  if (reason === 'GIFT_PRICE_ERROR') return 'price_error';
  if (reason === 'AMETHYST_INSUFFICIENT_BALANCE') return 'amethyst_insufficient';
  const isShort = reason === 'INSUFFICIENT_BALANCE' || reason === 'BALANCE_NOT_ENOUGH';
  // The text of the message counts only together with this code; a reason that names a short
  // balance is enough by itself.
  if (isShort || (code === failedPrecondition && /balance not enough|餘額不足/.test(message))) return 'need_recharge';
  return networkFailures.includes(code) ? 'network_error' : 'fail';
}

interface Offer {
  content: string;
  link: string;
  label: PlainMessageKey;
}

/** What the service says one has to become for some gifts: the first that it names. */
function membershipOf({ details }: ServiceError): Offer | undefined {
  // anyUnpack gives undefined for a detail of another type, so each detail is tried as both kinds
  // before the next one, and the order of the details decides which offer wins.
  for (const detail of details) {
    const svip = anyUnpack(detail, SVIPGiftPopUpSchema);
    if (svip) return { content: svip.content?.value ?? '', link: svip.refUrl, label: 'present_send_gift_fail_dialog_svip_positive_button' };
    const premium = anyUnpack(detail, PremiumGiftPopUpSchema);
    const link = serviceUrl('/omcCommonality/wapp/noble-level/?fullScreen=2&source=gift');
    if (premium) return { content: premium.content?.value ?? '', link, label: 'present_send_gift_fail_dialog_noble_positive_button' };
  }
  return undefined;
}

function offerMembership(error: ServiceError): boolean {
  const offer = membershipOf(error);
  if (!offer) return false;
  // Not awaited: true means that an offer is being shown, not that it was accepted. The link opens
  // later, and only if the person agrees.
  void showTwoButtonDialog({
    name: 'SendGiftErrDialog',
    title: lookupMessage('present_send_gift_fail_dialog_title'),
    message: offer.content,
    confirmLabel: lookupMessage(offer.label),
    stacked: true,
  }).then((wanted) => wanted && pushRouteLink(offer.link));
  return true;
}

/** Tells the person why a gift was not given, and the caller what kind of failure it was. */
export function explainFailure(error: unknown, reloadGifts: () => unknown): GiftSendFailure {
  logError('gifts', 'a gift was not given', error);
  // Other errors are logged above and end here, without toast or dialog.
  if (!(error instanceof ServiceError)) return 'fail';
  // Has to come before the sorting below, or the person would get a toast on top of the offer.
  if (offerMembership(error)) return 'network_error';
  const status = statusOf(error);
  // Reloading doesn't replace the message: a price error still reaches the last branch below and
  // shows its text unless the error is muted.
  if (status === 'price_error' || error.reason === 'GIFT_NOT_EXISTS') void reloadGifts();
  if (status === 'need_recharge') {
    // With this detail the wallet is open already.
    if (!errorDetail(error, PopUpTopUpDashboardSchema)) void askToRecharge();
  } else if (status === 'network_error') showToast(lookupMessage('present_send_network_error'));
  else if (!error.muted) showToast(requestErrorText(error));
  return status;
}

export async function askToRecharge(): Promise<void> {
  const wanted = await showTwoButtonDialog({
    name: 'present_recharge',
    message: lookupMessage('present_send_need_recharge_desc'),
    confirmLabel: lookupMessage('present_recharge'),
  });
  if (wanted) await openWallet({ currency: 'goldCoin', from: 'me_goldcoin' });
}
