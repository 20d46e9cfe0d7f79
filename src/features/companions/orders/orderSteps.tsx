import { type Signal, useSignal } from '@preact/signals';
import { useEffect, useMemo } from 'preact/hooks';
import { clockText } from '#core/clock';
import { logWarn } from '#core/log';
import { openPage } from '#core/pages';
import { isAnswerLost, ServiceError, unaryCall } from '#core/rpc';
import { loadComplaints, loadPhrases, type Phrase } from '#features/people/phrases';
import { canPay, coins, refreshCoinsQuietly } from '#features/wallet/balances';
import { openWallet } from '#features/wallet/openWallet';
import { lookupMessage } from '#l10n';
import { EvaluationType } from '#proto/gameaccompany/enums_pb';
import { Order, RefundState } from '#proto/gameaccompany/order_pb';
import { useFetched } from '#ui/lists/useFetched';
import { runWithLoading, showLocalizedToast, showRequestError, showSheet, showTwoButtonDialog } from '#ui/overlay';
import { Picture } from '#ui/pictures/Picture';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { CompactIconButton } from '#ui/press/CompactIconButton';
import { Chip } from '#ui/press/chips';
import { formatCoins } from '#ui/tell/compactNumber';
import { useSecondsLeft } from '#ui/tell/secondsLeft';
import { TextField } from '#ui/write/TextField';
import { showValueEditSheet } from '#ui/write/ValueEditSheet';
import { CommentChips, judgedIn } from '../skills/SkillReviews';
import { StarPicker, Stars } from '../skills/Stars';
import { acceptOrder, type CompanionOrder, cancelOrder, confirmOrder, isBuyer, orderOf, payOrder, refreshOrder } from './order';
import { askCustomer } from './survey';

/**
 * What the two can do with an order, wherever it is shown. What goes wrong is told here, and the order is read anew: the
 * other one was faster, or the time for it is over.
 */
const told = async (orderId: string, work: () => Promise<unknown>): Promise<boolean> => {
  try {
    await runWithLoading(work);
    return true;
  } catch (error) {
    showRequestError(error);
    const isLost = error instanceof ServiceError && isAnswerLost(error);
    if (!isLost) await refreshOrder(orderId).catch(() => showLocalizedToast('order_refresh_failed'));
    return false;
  }
};

export const accept = ({ orderId }: CompanionOrder): Promise<boolean> => told(orderId, () => acceptOrder(orderId));
/** The customer may have the coins; a refusal is looked at by the service. */
export const agreeToRefund = accept;
export async function refuseRefund({ orderId }: CompanionOrder): Promise<void> {
  if (!(await told(orderId, () => cancelOrder(orderId)))) return;
  const isGranted = orderOf(orderId).peek()?.refundState === RefundState.ACCEPT;
  showLocalizedToast(isGranted ? 'order_detail_finished_user_refund_finished' : 'order_refund_refused');
}

export async function takeBack({ orderId }: CompanionOrder): Promise<boolean> {
  const sure = await showTwoButtonDialog({
    title: lookupMessage('order_cancel_pop_confirm_title'),
    confirmLabel: lookupMessage('order_cancel_pop_confirm_yes'),
    cancelLabel: lookupMessage('order_reject_pop_confirm_cancel'),
    danger: true,
  });
  return Boolean(sure) && told(orderId, () => cancelOrder(orderId));
}

const LONGEST_REASON = 50;

/** Asks for the coins back, with a reason that the companion reads. */
export async function askForRefund({ orderId }: CompanionOrder): Promise<void> {
  const reason = await showValueEditSheet({
    title: lookupMessage('order_refund_pop_page_title'),
    hint: lookupMessage('order_refund_pop_page_hint_text'),
    value: '',
    kind: 'text',
    lines: 3,
    maxLength: LONGEST_REASON,
  });
  if (!reason) return;
  const asked = await told(orderId, async () => {
    await unaryCall(Order.method.refund, { orderId, reason });
    await refreshOrder(orderId);
  });
  if (asked) showLocalizedToast('order_refund_pop_page_applied_toast');
}

/** Orders the same once more. */
export const orderAgain = ({ companionUid: uid, skillSnapshot }: CompanionOrder, from_function: string, replace = false) =>
  openPage('orderConfirm', { uid, id: skillSnapshot?.collectionId, from_function }, { replace });

export async function reject({ orderId }: CompanionOrder): Promise<boolean> {
  const sure = await showTwoButtonDialog({
    title: lookupMessage('order_reject_pop_confirm_title'),
    confirmLabel: lookupMessage('order_reject_pop_confirm_yes'),
    cancelLabel: lookupMessage('order_reject_pop_confirm_cancel'),
    danger: true,
  });
  return Boolean(sure) && told(orderId, () => cancelOrder(orderId));
}

/** The companion has played, or the customer agrees: that pays for it, so they are asked before, and then how it was. */
export async function complete(order: CompanionOrder): Promise<void> {
  if (isBuyer(order) && !(await showTwoButtonDialog({ message: lookupMessage('order_finished_confirm_end') }))) return;
  if ((await told(order.orderId, () => confirmOrder(order.orderId))) && isBuyer(order)) await review(order);
}

export function pay(order: CompanionOrder, from: 'orderDetail' | 'orderList'): Promise<void> {
  return showSheet((sheet) => <PaySheet order={order} from={from} close={sheet.close} />, {
    name: 'order_confirm_sheet',
    label: 'order_confirm_pay',
  });
}

/** Asks to pay an order from what the person has, as long as there is time. */
function PaySheet({ order, from, close }: { order: CompanionOrder; from: string; close: () => void }) {
  const seconds = useSecondsLeft(order.until);
  useEffect(() => void refreshCoinsQuietly(), []);
  async function confirm() {
    if (!seconds) {
      showLocalizedToast('order_confirm_pop_page_pay_expired');
      return close();
    }
    if (!(await canPay(order.totalPrice))) return showLocalizedToast('order_not_enough_money');
    // What the service refuses is told, and the order's own page offers what comes next. Without an answer one tries again.
    let isLost = false;
    const noteLost = (error: unknown) => {
      isLost = error instanceof ServiceError && isAnswerLost(error);
      throw error;
    };
    await told(order.orderId, () => payOrder(order).catch(noteLost).finally(refreshCoinsQuietly));
    if (!isLost) close();
  }
  return (
    <div class="px-6 pb-6 text-center">
      <div class="flex items-center justify-between">
        <button
          type="button"
          class="pressable touch-target flex min-h-6 items-center gap-1 rounded-full bg-ink/10 ps-1 pe-2 font-semibold text-sm"
          onClick={() => void openWallet({ from })}
        >
          <Picture name="assets/ladder_players/ico_diamond.webp" class="size-4" />
          {formatCoins(Math.floor(coins.value))}
        </button>
        <CompactIconButton label={lookupMessage('cancel')} class="size-10" onPress={close}>
          <Picture name="assets/order/ic_popup_close.webp" class="size-6" />
        </CompactIconButton>
      </div>
      <p class="mt-2 flex items-center justify-center gap-2 font-bold text-5xl">
        <Picture name="assets/ladder_players/ico_diamond.webp" class="size-6" />
        {order.totalPrice}
      </p>
      <p class="mt-2.5 text-sm">{lookupMessage('order_confirm_pop_number_desc', { number: order.orderId })}</p>
      <p class="mt-2.5 text-ink-quiet text-xs">
        {lookupMessage('order_confirm_pop_desc')} <span class="font-semibold text-danger tabular-nums">{clockText(seconds)}</span>
      </p>
      <CapsuleButton wide look={seconds ? 'accent' : 'quiet'} class="mt-8" onPress={confirm}>
        {lookupMessage('confirm')}
      </CapsuleButton>
    </div>
  );
}

/** Says how it was, or shows what was said. */
export function review(order: CompanionOrder): Promise<void> {
  if (order.evaluationAt) return showSheet(() => <MyReview order={order} />, { title: lookupMessage('order_my_rated_pop_title') });
  return showSheet((sheet) => <ReviewSheet order={order} close={sheet.close} />, { title: lookupMessage('order_rate_pop_rate_title') });
}

function MyReview({
  order: { scoreSkill, scoreAttitude, evaluation, evaluationType, comments, skillSnapshot },
}: {
  order: CompanionOrder;
}) {
  const isLate = evaluationType === EvaluationType.EVALUATION_TYPE_SYSTEM;
  const words = isLate ? lookupMessage('accompany_system_default_comment_text') : evaluation;
  return (
    <div class="flex flex-col gap-3 px-5 pt-2 pb-6 text-sm">
      {judgedIn(skillSnapshot?.collectionId).map((label, index) => (
        <p key={label} class="flex items-center justify-between gap-3">
          {lookupMessage(label)}
          <Stars score={(index ? scoreAttitude : scoreSkill) / 2} />
        </p>
      ))}
      <CommentChips comments={comments} />
      {words && (
        <p dir="auto" class="rounded-card-small bg-fill p-3">
          {words}
        </p>
      )}
    </div>
  );
}

const FEW_STARS = 2;
const MOST_COMMENTS = 3;
const SHOWN_COMMENTS = 8;
const LONGEST_REVIEW = 100;

/** Ready-made words: those that were chosen, for who wasn't content what can be wrong, and others by chance. */
function Comments({ chosen, isLow }: { chosen: Signal<readonly string[]>; isLow: boolean }) {
  const praise = useFetched(loadPhrases);
  const complaints = useFetched(loadComplaints);
  const round = useSignal(0);
  const shown = useMemo(() => {
    const byChance = (praise ?? [])
      .map((phrase) => ({ phrase, at: Math.random() }))
      .sort((a, b) => a.at - b.at)
      .map(({ phrase }) => phrase);
    const isPicked = ({ id }: Phrase) => chosen.peek().includes(id);
    const picked = [...(praise ?? []), ...(complaints ?? [])].filter(isPicked);
    return [...picked, ...[...((isLow && complaints) || []), ...byChance].filter((phrase) => !isPicked(phrase))];
  }, [praise, complaints, isLow, round.value]);
  if (!shown.length) return null;
  function toggle(id: string) {
    if (chosen.value.includes(id)) chosen.value = chosen.value.filter((other) => other !== id);
    else if (chosen.value.length >= MOST_COMMENTS) showLocalizedToast('on_mic_comment_comment_toast');
    else chosen.value = [...chosen.value, id];
  }
  return (
    <section class="flex flex-col gap-2">
      <h3 class="font-semibold text-sm">{lookupMessage('accompany_shortcut_comments_text')}</h3>
      <div class="flex flex-wrap gap-2">
        {shown.slice(0, SHOWN_COMMENTS).map(({ id, text }) => (
          <Chip key={id} selected={chosen.value.includes(id)} onPress={() => toggle(id)}>
            {text}
          </Chip>
        ))}
        <button type="button" class="pressable touch-target px-2 text-ink-quiet text-xs" onClick={() => round.value++}>
          {lookupMessage('comment_dialog_refresh')}
        </button>
      </div>
    </section>
  );
}

/** A good review brings a coupon. */
async function showThanks(orderId: string): Promise<void> {
  const { couponList } = await unaryCall(Order.method.getUserAccompanyCoupon, {}, { silent: true });
  const coupon = couponList.find(({ grantOrderId }) => grantOrderId === orderId);
  if (!coupon) return;
  await showTwoButtonDialog({
    title: lookupMessage('ladder_coupon_title'),
    message: (
      <>
        <b class="block pb-1 text-danger text-xl">
          {lookupMessage('play_mate_discounted_price', { n: 100 - (coupon.config?.percent ?? 100) })}
        </b>
        {lookupMessage('ladder_coupon_content')}
      </>
    ),
    single: true,
  });
}

function ReviewSheet({ order: { orderId, skillSnapshot }, close }: { order: CompanionOrder; close: () => void }) {
  const [abilityLabel, attitudeLabel] = judgedIn(skillSnapshot?.collectionId);
  const ability = useSignal(0);
  const attitude = useSignal(0);
  const text = useSignal('');
  const comments = useSignal<readonly string[]>([]);
  const isLow = [ability.value, attitude.value].some((stars) => stars > 0 && stars <= FEW_STARS);
  async function send() {
    if (!ability.value || !attitude.value) return showLocalizedToast('accompany_comments_select_star');
    const review = {
      orderId,
      scoreSkill: ability.value * 2,
      scoreAttitude: attitude.value * 2,
      evaluation: text.value.trim(),
      commentId: [...comments.value],
    };
    if (isLow && !(await showTwoButtonDialog({ message: lookupMessage('order_score_second_content') }))) return;
    const sent = await told(orderId, async () => {
      await unaryCall(Order.method.evaluate, review);
      await refreshOrder(orderId);
    });
    if (!sent) return;
    close();
    if (review.evaluation) await showThanks(orderId).catch((error) => logWarn('order', 'what the review brought is not known', error));
    await askCustomer();
  }
  return (
    <div class="flex flex-col gap-3 px-5 pt-2 pb-6">
      <StarPicker
        label={lookupMessage(abilityLabel)}
        value={ability.value}
        onChange={(stars) => {
          ability.value = stars;
        }}
      />
      <StarPicker
        label={lookupMessage(attitudeLabel)}
        value={attitude.value}
        onChange={(stars) => {
          attitude.value = stars;
        }}
      />
      <Comments chosen={comments} isLow={isLow} />
      <TextField
        value={text}
        label={lookupMessage('accompany_shortcut_comments_text')}
        hint={lookupMessage('order_rate_pop_rate_desc')}
        lines={4}
        maxLength={LONGEST_REVIEW}
        counter
      />
      <CapsuleButton wide onPress={send}>
        {lookupMessage('confirm')}
      </CapsuleButton>
    </div>
  );
}
