import { topPage } from '#core/pages';
import { unaryCall } from '#core/rpc';
import { takeTurn } from '#core/store/howOften';
import { userSettingSet } from '#core/store/userSettings';
import { track } from '#core/tracking/track';
import { maySell } from '#features/people/maySell';
import { FirstTopUp, GetFirstTopUpAlertScene, type Package } from '#proto/firsttopup/firsttopup_pb';
import { Pay } from '#proto/pay/pay_pb';
import { showInTurn } from '#ui/overlay';
import type { PayResult } from './payment';
import { payments } from './payments';

export type Scene = 'home' | 'wallet';

/** Each place counts for itself: when it last asked, and how often in a window of a day. */
const scenes = {
  home: { key: 'one_level', scene: GetFirstTopUpAlertScene.FIRST_LEVEL_PAGE },
  wallet: { key: 'wallet', scene: GetFirstTopUpAlertScene.WALLET_PAGE },
} as const;
const PAUSE_MS = 5 * 60_000;
const PER_DAY = 10;

const lastKey = (scene: Scene) => `${scenes[scene].key}_first_top_up_alert`;
let isAsking = false;

/** Counts one more time that the offer is asked for; false when it was asked for too often or just now. */
function countOffer(scene: Scene): boolean {
  const { key } = scenes[scene];
  const [dayKey, countKey] = [`${key}_daily_top_up_start`, `${key}_daily_top_up_count`];
  return takeTurn({ key: lastKey(scene), every: PAUSE_MS, perDay: PER_DAY, countKey, dayKey });
}

/** Offers the cheaper packages to whoever has never bought coins, now and then. */
export async function offerFirstTopUp(scene: Scene): Promise<void> {
  if (isAsking || !maySell() || !countOffer(scene)) return;
  isAsking = true;
  const page = topPage.peek();
  try {
    const { shouldShow, packages } = await unaryCall(
      FirstTopUp.method.getFirstTopUpAlert,
      { scene: scenes[scene].scene },
      { silent: true },
    );
    if (!shouldShow || !packages.length) return;
    const { showFirstTopUp } = await import('./FirstTopUpDialog');
    const show = async () => {
      await showFirstTopUp(packages, scene);
      userSettingSet(lastKey(scene), Date.now());
    };
    // Nobody wants it over what they have gone on to.
    await showInTurn(show, { as: 'firstTopUp', when: () => topPage.peek() === page });
  } finally {
    isAsking = false;
  }
}

/** Orders and buys a package, and tells how it ended. */
export async function payFirstTopUpPackage({ topUp, displayPrice }: Package): Promise<PayResult> {
  track('click_first_top_up_alert', { type: displayPrice });
  const { productId = '', payChannel, productTitle, actionLogFrom, actionLogType, actionLogSubType } = topUp ?? {};
  const log = { actionLogFrom, actionLogType, actionLogSubType };
  const { orderInfo } = await unaryCall(Pay.method.createPayOrder, { productId, payChannel, productTitle, osType: 'android', ...log });
  return new Promise((resolve) => {
    void payments.startPay(productId, orderInfo?.orderId ?? '', resolve);
  });
}
