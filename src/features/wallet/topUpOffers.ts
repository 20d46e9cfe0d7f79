/*
 * Asks the service for the packages on offer and keeps the latest answer in one signal, together
 * with the person it was fetched for. What others read is derived from that signal and turns empty
 * once the current user is another. Nothing loads by itself: refreshTopUpOffers has to be called.
 */
import { computed, signal } from '@preact/signals';
import { logWarn } from '#core/log';
import { unaryCall } from '#core/rpc';
import { currentUserId } from '#core/session';
import { PackageStatus } from '#proto/limitedtopup/limitedtopup_pb';
import { type GetActivePackagesResp, Pay } from '#proto/pay/pay_pb';

interface Offers {
  /** For whom they are */
  uid: bigint;
  /** For who has never bought coins */
  firstTopUp?: GetActivePackagesResp['firstTopUp'];
  limitedTopUp?: GetActivePackagesResp['limitedTopUp'];
  /** When the limited offer ends, in milliseconds since 1970 */
  until: number;
}

const latest = signal<Offers>({ uid: 0n, until: 0 });

/** What the person would get on top of coins bought now. */
export const topUpOffers = computed<Omit<Offers, 'uid'>>(() => (latest.value.uid === currentUserId.value ? latest.value : { until: 0 }));

export async function refreshTopUpOffers(): Promise<void> {
  // Read before the request: if the account changes meanwhile, the answer stays marked with the
  // earlier user and isn't shown to the new one.
  const uid = currentUserId.peek();
  try {
    const { firstTopUp, limitedTopUp } = await unaryCall(Pay.method.getActivePackages, {}, { silent: true });
    const isFirst = firstTopUp?.userQualification?.isQualified === true;
    const isRunning = limitedTopUp?.package?.status === PackageStatus.PACKAGE_STATUS_EFFECTIVE;
    // With 90n seconds left, until becomes now plus 90000 ms; without a running offer or a time it
    // is 0.
    const seconds = (isRunning && limitedTopUp.package?.timeInfo?.expireIn?.seconds) || 0n;
    latest.value = {
      uid,
      ...(isFirst && { firstTopUp }),
      ...(isRunning && { limitedTopUp }),
      until: seconds ? Date.now() + Number(seconds) * 1000 : 0,
    };
  } catch (error) {
    // The signal isn't touched here, so earlier offers stay.
    logWarn('wallet_manager', 'the offers are not known', error);
  }
}
