/*
 * Draws one order of the list as a tile that opens the detail page, and adds below it what the
 * viewer's side needs. The order's state, refund state and end are turned into a triple of
 * messages and a colour; isBuyer then picks which of the two descriptions and which sum to show. A
 * customer gets buttons to pay, review, ask for a refund or order again, while a companion sees
 * the review once there is a score. The countdown for an unpaid order sits on top, for the
 * customer alone.
 */
import { clockText } from '#core/clock';
import { openPage } from '#core/pages';
import { lookupMessage, type PlainMessageKey } from '#l10n';
import { OrderState, RefundState } from '#proto/gameaccompany/order_pb';
import { AvatarImage } from '#ui/pictures/AvatarImage';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { TapGuard } from '#ui/press/TapGuard';
import { useSecondsLeft } from '#ui/tell/secondsLeft';
import { CommentChips, Judgement, judgedIn } from '../skills/SkillReviews';
import { Stars } from '../skills/Stars';
import { Amount } from '../skills/skillFacts';
import { type CompanionOrder, canAskForRefund, canReview, endOf, isBuyer, isRefundOpen, momentText, otherSide } from './order';
import { askForRefund, orderAgain, pay } from './orderSteps';
import { review } from './review';

/**
 * Read by position, so the order counts: first the state itself, then the words for the customer,
 * then those for the companion.
 */
type Texts = readonly [state: PlainMessageKey, forCustomer: PlainMessageKey, forCompanion: PlainMessageKey];

/** What is said of an order in each state, and of the coins beside it */
const texts: { readonly [State in OrderState]?: Texts } = {
  [OrderState.NEED_PAY]: ['order_list_need_pay_status', 'order_list_need_pay_user_desc', 'order_list_need_pay_companion_desc'],
  [OrderState.NEED_ACCEPT]: ['order_list_need_accept_status', 'order_list_need_accept_user_desc', 'order_list_need_accept_companion_desc'],
  [OrderState.TRANSACTION]: ['order_list_transaction_status', 'order_list_transaction_user_desc', 'order_list_transaction_companion_desc'],
  [OrderState.NEED_CONFIRM]: [
    'order_list_need_confirm_status',
    'order_list_need_confirm_user_desc',
    'order_list_need_confirm_companion_desc',
  ],
};
/**
 * The endings stand outside the table because they are chosen by the refund state and by endOf,
 * not by looking up the order state.
 */
const finished: Texts = ['order_list_finished_status', 'order_list_finished_user_desc', 'order_list_finished_companion_desc'];
const refunded: Texts = ['order_list_refund_status', 'order_list_refund_user_desc', 'order_list_refund_companion_desc'];
/**
 * Also the fallback for a state that has no entry in the table, such as INVALID_COMPANION when
 * endOf does not call it finished.
 */
const closed: Texts = ['order_list_invalid_status', 'order_list_invalid_user_desc', 'order_list_invalid_companion_desc'];

/** How an order stands, and what its sum is for the customer and for the companion */
export function textsOf(order: CompanionOrder): Texts {
  // Has to come first: an order whose refund was accepted reads as refunded even if endOf would
  // call it finished.
  if (order.refundState === RefundState.ACCEPT) return refunded;
  return endOf(order) === 'finished' ? finished : (texts[order.orderState] ?? closed);
}

/** What waits for somebody stands out, and so does what goes on now; what came to nothing fades. */
function colourOf(order: CompanionOrder): string {
  // Empty while the order still goes on, which leaves the choice to the state below.
  const end = endOf(order);
  if (end) return end === 'finished' ? 'text-ink' : 'text-ink-quiet';
  // Reached only by orders without an end. NEED_PAY, NEED_ACCEPT and NEED_CONFIRM all wait for one
  // of the two sides and so share the striking colour.
  return order.orderState === OrderState.TRANSACTION ? 'text-link' : 'text-danger';
}

/** An order in the list: with whom, what for, how far it is, and what the customer can do about it right here. */
export function OrderTile({ order }: { order: CompanionOrder }) {
  // Decides three things below: the description, the sum, and whether steps or a review stand at
  // the bottom.
  const buyer = isBuyer(order);
  const { uid, name } = otherSide(order);
  const [state, forCustomer, forCompanion] = textsOf(order);
  // The snapshot may be absent; the price per unit is then drawn as 0 and the name and unit stay
  // blank.
  const price = order.skillSnapshot?.price;
  // The customer's sum is totalPrice and the companion's is blueDiamond, marked as income; a
  // closed order shows neither. The steps stand outside the TapGuard, so pressing one is not also
  // a tap that opens the detail page. In the review, the two scores are added and divided by 4, so
  // 8 and 10 give 4.5 stars.
  return (
    <article class="mx-4 mb-4 overflow-hidden rounded-card bg-surface">
      {buyer && order.orderState === OrderState.NEED_PAY && <PayWithin until={order.until} />}
      <TapGuard class="flex w-full flex-col gap-2 p-4 text-start" onTap={() => void openPage('orderDetail', { orderId: order.orderId })}>
        <span class="flex w-full items-center gap-3 border-divider border-b pb-3">
          <AvatarImage uid={uid} size={40} />
          <span class="flex min-w-0 flex-1 flex-col">
            <span class="truncate font-semibold text-sm">
              <bdi class="own-end">{name}</bdi>
            </span>
            <span dir="ltr" class="self-start text-2xs text-ink-quiet">
              {order.orderId}
            </span>
          </span>
          <span class={`font-semibold text-xs ${colourOf(order)}`}>{lookupMessage(state)}</span>
        </span>
        <span class="flex w-full items-end justify-between gap-3">
          <span class="flex min-w-0 flex-col gap-1 text-ink-quiet text-xs">
            <span class="truncate font-semibold text-ink text-sm">{order.skillSnapshot?.skillLocalizedName}</span>
            <span class="flex flex-wrap items-center gap-x-1">
              <Amount value={price?.discountedPrice ?? 0} class="text-ink text-xs" />/{price?.unit} x{order.times}
            </span>
            <span dir="ltr">{momentText(order.createAt)}</span>
          </span>
          {endOf(order) !== 'closed' && (
            <span class="flex shrink-0 flex-col items-end">
              <Amount value={buyer ? order.totalPrice : order.blueDiamond} income={!buyer} class="text-xl" />
              <span class="text-ink-quiet text-xs">{lookupMessage(buyer ? forCustomer : forCompanion)}</span>
            </span>
          )}
        </span>
      </TapGuard>
      {buyer ? <Steps order={order} /> : order.scoreSkill > 0 && <CustomerReview order={order} />}
    </article>
  );
}

/** What the customer has said of it */
const CustomerReview = ({ order: { skillSnapshot, scoreSkill, scoreAttitude, comments, evaluation } }: { order: CompanionOrder }) => (
  <div class="mx-4 mb-4 flex flex-col items-start gap-1 rounded-card-small bg-fill px-3 py-2 text-xs">
    <Stars score={(scoreSkill + scoreAttitude) / 4} />
    <Judgement judged={judgedIn(skillSnapshot?.collectionId)} scoreSkill={scoreSkill} scoreAttitude={scoreAttitude} />
    <CommentChips comments={comments} />
    {evaluation && (
      <p dir="auto" class="select-text">
        “{evaluation}”
      </p>
    )}
  </div>
);

/**
 * A component of its own for two reasons: the hook may not be called conditionally inside the
 * tile, and the ticking redraws just this strip instead of the whole tile.
 */
const PayWithin = ({ until }: { until: number }) => (
  <p class="bg-danger/10 px-4 py-2 text-center font-semibold text-danger text-xs">
    {lookupMessage('order_list_need_paid_in', { time: clockText(useSecondsLeft(until)) })}
  </p>
);

/**
 * Returns nothing for orders that are under way, so the customer reaches their steps, such as
 * cancelling, through the detail page.
 */
function Steps({ order }: { order: CompanionOrder }) {
  const button = (key: PlainMessageKey, onPress: () => unknown, look: 'accent' | 'quiet' | 'outline' | 'dark') => (
    <CapsuleButton size="small" look={look} class="touch-target min-h-7 min-w-16" onPress={onPress}>
      {lookupMessage(key)}
    </CapsuleButton>
  );
  const isPayable = order.orderState === OrderState.NEED_PAY;
  // Lets through two kinds of order, unpaid and finished. An order in NEED_ACCEPT or one that was
  // closed gets no row at all, not an empty one with padding.
  if (!isPayable && endOf(order) !== 'finished') return null;
  // An unpaid order has paying as its single button. A finished one can offer a refund, or say
  // that one is open, then the review, whose label depends on whether a rating was already given,
  // and last the button to order again.
  return (
    <div class="flex flex-wrap justify-end gap-2.5 px-4 pb-4">
      {isPayable ? (
        button('order_confirm_pay', () => void pay(order, 'orderList'), 'accent')
      ) : (
        <>
          {canAskForRefund(order) && button('order_detail_finished_user_refund', () => askForRefund(order), 'quiet')}
          {isRefundOpen(order) && (
            <span class="self-center text-ink-quiet text-xs">{lookupMessage('order_detail_finished_user_refund_btn_started')}</span>
          )}
          {canReview(order) && button(order.evaluationAt ? 'order_list_my_rating' : 'order_list_rate', () => void review(order), 'outline')}
          {button('order_list_buy_it_again', () => void orderAgain(order, 'orders_oncemore'), 'dark')}
        </>
      )}
    </div>
  );
}
