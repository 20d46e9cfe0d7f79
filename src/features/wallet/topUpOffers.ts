import { signal } from '@preact/signals';
import { logWarn } from '#core/log';
import { unaryCall } from '#core/rpc';
import { PackageStatus } from '#proto/limitedtopup/limitedtopup_pb';
import { type GetActivePackagesResp, Pay } from '#proto/pay/pay_pb';

type Offers = Pick<GetActivePackagesResp, 'firstTopUp' | 'limitedTopUp'> & {
  /** When the limited offer ends, in milliseconds since 1970 */
  until: number;
};

/** What the person would get on top of coins bought now. */
export const topUpOffers = signal<Offers>({ until: 0 });

export async function refreshTopUpOffers(): Promise<void> {
  try {
    const { firstTopUp, limitedTopUp } = await unaryCall(Pay.method.getActivePackages, {}, { silent: true });
    const isFirst = firstTopUp?.userQualification?.isQualified === true;
    const isRunning = limitedTopUp?.package?.status === PackageStatus.PACKAGE_STATUS_EFFECTIVE;
    const seconds = (isRunning && limitedTopUp.package?.timeInfo?.expireIn?.seconds) || 0n;
    topUpOffers.value = {
      ...(isFirst && { firstTopUp }),
      ...(isRunning && { limitedTopUp }),
      until: seconds ? Date.now() + Number(seconds) * 1000 : 0,
    };
  } catch (error) {
    logWarn('wallet_manager', 'the offers are not known', error);
  }
}
