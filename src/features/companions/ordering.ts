import { signal } from '@preact/signals';
import { logInfo } from '#core/log';
import { unaryCall } from '#core/rpc';
import type { Scope } from '#core/scope';
import { balances, refreshCoinsQuietly } from '#features/wallet/balances';
import { openWallet } from '#features/wallet/openWallet';
import { lookupMessage } from '#l10n';
import { GameAccompany } from '#proto/game_accompany/game_accompany_pb';
import type { SkillDetail } from '#proto/game_accompany/skills_pb';
import { type GetPriceResponse, Order } from '#proto/gameaccompany/order_pb';
import { runWithLoading, showRequestError, showTwoButtonDialog } from '#ui/overlay';
import { keepOrder, payOrder } from './order';

export const MOST_TIMES = 99;

interface Wish {
  companionUid: bigint;
  collectionId: string;
  /** Which place of the app led there */
  from: string;
  /** The quick order that the companion has answered */
  flashOrderId?: string | undefined;
}

/** What somebody is about to order: the companion, how many games, and what that costs. */
export function createOrdering({ companionUid, collectionId, from, flashOrderId = '' }: Wish, scope: Scope) {
  const skill = signal<SkillDetail | undefined>(undefined);
  const times = signal(1);
  const price = signal<GetPriceResponse | undefined>(undefined);
  const failed = signal(false);

  const skillId = () => skill.peek()?.currentSkillIntroduction?.skillId ?? '';

  /** The service counts the price. */
  async function reprice(wanted: number) {
    const fresh = await unaryCall(Order.method.getPrice, { skillId: skillId(), companionUid, times: wanted }, { signal: scope.signal });
    if (times.peek() === wanted) price.value = fresh;
  }

  async function load() {
    failed.value = false;
    try {
      const { skillDetail } = await unaryCall(GameAccompany.method.getSkillDetailInfo, { uid: companionUid, collectionId });
      skill.value = skillDetail;
      await reprice(times.peek());
    } catch (error) {
      failed.value = true;
      showRequestError(error);
    }
  }

  /** Resolves when the price fits the number that was chosen last. */
  let pricing = Promise.resolve();

  function setTimes(wanted: number): Promise<void> {
    const before = times.peek();
    if (wanted < 1 || wanted > MOST_TIMES || wanted === before) return pricing;
    times.value = wanted;
    pricing = reprice(wanted).catch((error) => {
      if (times.peek() === wanted) times.value = before;
      showRequestError(error);
    });
    return pricing;
  }

  /** Somebody who is playing already may take long: the customer decides. */
  async function isWillingToWait(): Promise<boolean> {
    const { isBusy } = await unaryCall(Order.method.getCompanionOrderStatus, { targetUid: companionUid }, { silent: true }).catch(() => ({
      isBusy: false,
    }));
    if (!isBusy) return true;
    const sure = await showTwoButtonDialog({
      title: lookupMessage('order_playmate_busy_dialog_title'),
      message: lookupMessage('order_playmate_busy_dialog_content'),
      confirmLabel: lookupMessage('order_playmate_busy_dialog_confirm'),
      cancelLabel: lookupMessage('order_playmate_busy_dialog_cancel'),
    });
    return sure === true;
  }

  /** Places the order, pays it and gives its id. One that could not be paid waits on its page. */
  async function order(): Promise<string | undefined> {
    const seen = price.peek()?.discountedTotalPrice;
    await pricing;
    const total = price.peek()?.discountedTotalPrice;
    // Nobody pays a price that came after their tap.
    if (total === undefined || total !== seen) return undefined;
    if (balances.peek().coins < total) {
      await openWallet({ from, currency: 'goldCoin' });
      return undefined;
    }
    if (!(await isWillingToWait())) return undefined;
    const amount = times.peek();
    logInfo('order_confirm_page', `companionUID: ${companionUid}, amount:${amount}, skillID:${skillId()}, discountedTotalPrice:${total}`);
    try {
      return await runWithLoading(async () => {
        const request = { companionUid, times: amount, skillId: skillId(), totalPrice: total, flashorderId: flashOrderId };
        const { gameAccompanyOrderInfo } = await unaryCall(Order.method.create, request);
        const placed = keepOrder(gameAccompanyOrderInfo!);
        await payOrder(placed).catch(showRequestError);
        await refreshCoinsQuietly();
        return placed.orderId;
      });
    } catch (error) {
      showRequestError(error);
      await reprice(amount).catch(() => {});
      return undefined;
    }
  }

  return { skill, times, price, failed, load, setTimes, order };
}
