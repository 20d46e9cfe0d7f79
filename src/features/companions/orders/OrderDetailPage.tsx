/*
 * Shows one order from the side of whoever reads it and lets them go on to the next step. The page
 * reads the order from the signal of orderOf, while refresh, run on opening, on pulling and on
 * retry, asks refreshOrder for it and keeps only the failure. Steps, Description, Service and
 * Facts each take that same order; what differs between customer and companion is settled by
 * isBuyer and otherSide. The cards and the footer appear once the order has a state.
 */
import { useSignal } from '@preact/signals';
import { useEffect } from 'preact/hooks';
import type { PageProps } from '#core/pages';
import { toChatByUid } from '#features/chat';
import { askForHelp } from '#features/profile/help/customerService';
import { currentLanguage, lookupMessage, type PlainMessageKey } from '#l10n';
import { OrderState, RefundState } from '#proto/gameaccompany/order_pb';
import { PullRefresh } from '#ui/lists/PullRefresh';
import { NetworkErrorView } from '#ui/lists/StatePlaceholder';
import { leaveInPeaceWhile } from '#ui/overlay';
import { ThemedTopBar } from '#ui/pages/ThemedTopBar';
import { AvatarImage } from '#ui/pictures/AvatarImage';
import { Picture } from '#ui/pictures/Picture';
import { CompactIconButton } from '#ui/press/CompactIconButton';
import { useSecondsLeft } from '#ui/tell/secondsLeft';
import { Amount, percentOff, SkillPicture } from '../skills/skillFacts';
import { OrderNextStep } from './OrderNextStep';
import { textsOf } from './OrderTile';
import { type CompanionOrder, endOf, isBuyer, isGoingOn, momentText, orderOf, otherSide, reachedSteps, refreshOrder } from './order';

/** One order, for the customer and for the companion: how far it is, and what comes next. */
export default function OrderDetailPage({ parameters: { orderId = '' }, scope }: PageProps<'orderDetail'>) {
  const order = orderOf(orderId).value;
  const failure = useSignal<unknown>(undefined);
  // Turns a rejection into failure.value and the returned boolean, so a caller has nothing to
  // catch: true means that the refresh went through. The old failure has to be cleared first, or a
  // successful retry would still report false.
  async function refresh() {
    failure.value = undefined;
    await refreshOrder(orderId).catch((error) => {
      failure.value = error;
    });
    return !failure.value;
  }
  // Runs once on opening. The condition is a function, so it judges the order as it stands
  // whenever it is asked, not as it was on opening, when it may still be unknown; peek reads it
  // without subscribing the asker.
  useEffect(() => {
    void refresh();
    leaveInPeaceWhile(() => isGoingOn(orderOf(orderId).peek()), scope, ['offer']);
  }, []);
  // A state of 0 counts as no order yet. Once there is a state, a failed refresh does not take the
  // place of the cards. Without one, a failure or an order that came without a state gives the
  // error view with its retry, and the blank picture stands there until either arrives.
  return (
    <div class="flex size-full flex-col">
      <ThemedTopBar
        title={lookupMessage('order_detail_title')}
        actions={
          <CompactIconButton label={lookupMessage('champion_menu_customer')} class="size-10" onPress={askForHelp}>
            <Picture name="assets/ladder_players/ic_brinzel_customer.webp" class="size-6" />
          </CompactIconButton>
        }
      />
      <PullRefresh onRefresh={refresh} class="min-h-0 flex-1 bg-fill">
        {order?.orderState ? (
          <div class="flex flex-col gap-2.5 px-4 py-2.5">
            <Steps order={order} />
            <Description order={order} />
            <Service order={order} />
            <Facts order={order} />
          </div>
        ) : failure.value || order ? (
          <NetworkErrorView error={failure.value} otherwise={lookupMessage('order_refresh_failed')} onRetry={refresh} class="pt-20" />
        ) : (
          <Picture name="assets/order/im_orderdetail_blank.webp" class="h-117 w-full px-4 py-2.5" />
        )}
      </PullRefresh>
      {order?.orderState ? <OrderNextStep order={order} /> : null}
    </div>
  );
}

const box = 'rounded-card bg-surface px-4';
/**
 * In the order in which they are passed; reachedSteps counts along this list, so adding or moving
 * a name means looking at that function as well.
 */
const stepNames: readonly PlainMessageKey[] = [
  'order_nodes_name_need_pay',
  'order_nodes_name_need_accept',
  'order_nodes_name_transaction',
  'order_nodes_name_end',
];

function Steps({ order }: { order: CompanionOrder }) {
  // A count, not an index: 2 lights the first two circles and marks index 1 as the current step.
  // With 0 nothing is lit or current.
  const reached = reachedSteps(order);
  return (
    <ol class={`flex py-6 ${box}`}>
      {stepNames.map((name, index) => {
        // The bar before a circle shares its colour, so the line lights up with the step it leads
        // to.
        const ground = index < reached ? 'bg-linear-to-r from-[#BAFA55] to-[#2FFFCB] rtl:bg-linear-to-l' : 'bg-ink/5';
        return (
          <li
            key={name}
            aria-current={index === reached - 1 ? 'step' : undefined}
            class="relative flex flex-1 flex-col items-center gap-2 px-0.5 text-center text-2xs"
          >
            {index > 0 && <span class={`absolute inset-e-[calc(50%+16px)] top-2.5 h-1 w-[calc(100%-32px)] rounded-full ${ground}`} />}
            <span class={`grid size-6 place-items-center rounded-full font-bold ${ground}`}>{index + 1}</span>
            <span class={index < reached ? 'font-semibold' : 'text-ink-quiet'}>{lookupMessage(name)}</span>
          </li>
        );
      })}
    </ol>
  );
}

/**
 * States without an entry get no closing text, and then Description draws nothing. The place in
 * the pair matters: 0 is read for the customer, 1 for the companion.
 */
const closedTexts: { readonly [State in OrderState]?: readonly [customer: PlainMessageKey, companion: PlainMessageKey] } = {
  [OrderState.INVALID_UNPAID]: ['order_detail_desc_invalid_unpaid_user', 'order_detail_desc_invalid_unpaid_companion'],
  [OrderState.INVALID_REFUSED]: ['order_detail_desc_invalid_refused_user', 'order_detail_desc_invalid_refused_companion'],
  [OrderState.INVALID_CANCELLED]: ['order_detail_desc_invalid_cancelled_user', 'order_detail_desc_invalid_cancelled_companion'],
  [OrderState.INVALID_TIMEOUT]: ['order_detail_desc_invalid_no_accept_user', 'order_detail_desc_invalid_no_accept_companion'],
  [OrderState.FINISHED_TIMEOUT]: ['order_detail_desc_invalid_time_out_user', 'order_detail_desc_invalid_time_out_companion'],
  [OrderState.INVALID_COMPANION]: [
    'order_detail_desc_invalid_skill_or_person_user',
    'order_detail_desc_invalid_skill_or_person_companiton',
  ],
};

/** How it stands with the customer's wish for their coins. */
function refundText(state: RefundState, buyer: boolean): string {
  // Whatever is neither accepted nor refused counts as still open. Description calls this only
  // with a state other than 0.
  if (state === RefundState.ACCEPT) return lookupMessage('order_detail_finished_user_refund_finished');
  if (state === RefundState.REJECT) return lookupMessage('order_refund_refused');
  return lookupMessage(buyer ? 'order_refund_waits' : 'order_refund_question');
}

/** How long the next step may take, or why there is none. */
function Description({ order }: { order: CompanionOrder }) {
  // A hook, so it has to run on every draw, before the branches, even though just the first two
  // use the time.
  const seconds = useSecondsLeft(order.until);
  const buyer = isBuyer(order);
  // 754 seconds become 12 minutes and 34 seconds.
  const time = lookupMessage('order_left_time_left_minutes', { minutes: Math.floor(seconds / 60), seconds: seconds % 60 });
  // The first match wins, so the order matters: a wish for a refund hides the time at which the
  // order confirms itself, and that time hides a closing text. Text that stays empty draws no box.
  let text = '';
  if (order.orderState === OrderState.NEED_PAY) {
    text = lookupMessage(buyer ? 'order_detail_desc_need_pay_user' : 'order_detail_desc_need_pay_companion', { time });
  } else if (order.orderState === OrderState.NEED_ACCEPT) {
    text = lookupMessage(buyer ? 'order_detail_desc_need_accept_user' : 'order_detail_desc_need_accept_companion', { time });
  } else if (order.refundState) {
    text = refundText(order.refundState, buyer);
  } else if (order.lastConfirmAt) {
    // lastConfirmAt is in seconds and Date wants milliseconds; 0n is falsy and has already passed
    // on to the closed texts.
    const format = new Intl.DateTimeFormat(currentLanguage.value, { weekday: 'long', hour: 'numeric', minute: 'numeric' });
    text = lookupMessage('order_confirms_itself', { time: format.format(new Date(Number(order.lastConfirmAt) * 1000)) });
  } else {
    const closed = closedTexts[order.orderState]?.[buyer ? 0 : 1];
    if (closed) text = lookupMessage(closed);
  }
  return text ? <p class={`py-3 text-center text-ink-quiet text-xs ${box}`}>{text}</p> : null;
}

function Service({ order }: { order: CompanionOrder }) {
  const buyer = isBuyer(order);
  const { uid, name } = otherSide(order);
  const paid = order.paidAt > 0n;
  const skill = order.skillSnapshot;
  const off = percentOff(skill?.price?.discount);
  // Coins count as given back after an accepted refund, or when an order closed after it was paid.
  // One that closed before payment had none to return, hence the check of paid.
  const isGivenBack = order.refundState === RefundState.ACCEPT || (paid && endOf(order) === 'closed');
  const givenBack = buyer ? 'order_list_refund_user_desc' : 'order_list_refund_companion_desc';
  const price = paid ? 'order_skill_pay_price_desc_user_paid' : 'order_skill_pay_price_desc_user_need_pay';
  // Only the third text is for this card, and only a companion whose order was not given back sees
  // it. The amount differs too: totalPrice for the customer, blueDiamond as income for the
  // companion.
  const [, , forCompanion] = textsOf(order);
  return (
    <section class={`py-3 ${box}`}>
      <div class="flex items-center gap-2 border-divider border-b-2 pb-3">
        <AvatarImage uid={uid} size={36} />
        <span class="min-w-0 flex-1 truncate font-semibold text-sm">
          <bdi class="own-end">{name}</bdi>
        </span>
        <button
          type="button"
          class="pressable touch-target flex min-h-7 items-center gap-1 rounded-full border-2 border-ink px-3 font-semibold text-xs"
          onClick={() => void toChatByUid(uid, { name, from_function: 'orderDetailPage' })}
        >
          <Picture name="assets/order/ico_other_chat.webp" class="size-4" />
          {lookupMessage('order_detail_go_to_chat_btn')}
        </button>
      </div>
      <div class="flex items-center gap-3 py-3">
        <SkillPicture collectionId={skill?.collectionId} class="size-16" />
        <div class="min-w-0">
          <h2 class="font-semibold text-sm">{skill?.skillLocalizedName}</h2>
          <p class="mt-1 flex flex-wrap items-center gap-x-1 text-ink-quiet text-xs">
            <Amount value={skill?.price?.discountedPrice ?? 0} class="text-ink text-xs" />
            <span>/{skill?.price?.unit}</span>
            <span>x{order.times}</span>
            {off > 0 && (
              <span class="rounded-chip bg-danger px-1.75 py-px font-semibold text-2xs text-white">
                {lookupMessage('play_mate_discounted_price', { n: off })}
              </span>
            )}
          </p>
        </div>
      </div>
      <p class="flex items-center justify-end gap-1 font-semibold text-sm">
        {lookupMessage(isGivenBack ? givenBack : buyer ? price : forCompanion)}
        <Amount value={buyer ? order.totalPrice : order.blueDiamond} income={!buyer} class="text-xl" />
      </p>
    </section>
  );
}

function Facts({ order }: { order: CompanionOrder }) {
  // A confirmation by the customer goes before one by the system, as 0n falls through `||`. Rows
  // with an empty value are dropped below, so a moment without text leaves no gap.
  const facts: readonly (readonly [PlainMessageKey, string])[] = [
    ['order_detail_order_id_name', order.orderId],
    ['order_detail_time_name', momentText(order.createAt)],
    ['order_detail_accepted_time_name', momentText(order.companionAcceptAt)],
    ['order_detail_finished_time_name', momentText(order.userConfirmAt || order.systemConfirmAt)],
  ];
  return (
    <dl class={`divide-y-2 divide-divider py-2 text-sm ${box}`}>
      {facts
        .filter(([, value]) => value)
        .map(([label, value]) => (
          <div key={label} class="flex min-h-12 items-center justify-between gap-4">
            <dt class="text-ink-quiet">{lookupMessage(label)}</dt>
            <dd dir="ltr" class="select-text font-semibold">
              {value}
            </dd>
          </div>
        ))}
    </dl>
  );
}
