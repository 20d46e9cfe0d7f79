/*
 * Draws an order inside a conversation and offers its reader what can be done next. The card takes
 * only an id and reads the order from the signal that orderOf gives, so it redraws when that order
 * changes; tapping the picture and text opens the detail page, and paying goes there too. NextStep
 * gets its content from stepOf, which decides by an open refund first, then by order state and by
 * which side is reading. The other presses are carried out by the functions from orderSteps.
 */
import type { ComponentChildren } from 'preact';
import { openPage } from '#core/pages';
import { lookupMessage, type PlainMessageKey } from '#l10n';
import { OrderState } from '#proto/gameaccompany/order_pb';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { TapGuard } from '#ui/press/TapGuard';
import { Rating } from '../skills/Stars';
import { promisesWin, SkillPicture, SkillPriceText, WinMark } from '../skills/skillFacts';
import { type CompanionOrder, isBuyer, isRefundOpen, orderOf } from './order';
import { accept, agreeToRefund, complete, refuseRefund, reject } from './orderSteps';

/** An order between the messages of the two whom it concerns, with the next step for whoever reads it. */
export function OrderCard({ orderId }: { orderId: string }) {
  // Undefined while the order is unknown: the frame and the picture's place are drawn all the
  // same, the texts and the step are left out, and the tap area is named after the detail page
  // since no skill name can label it.
  const order = orderOf(orderId).value;
  const open = () => void openPage('orderDetail', { orderId });
  const skill = order?.skillSnapshot;
  return (
    <div class="relative mx-4 my-3 overflow-hidden rounded-card-small bg-surface shadow-float">
      <div class="h-18 bg-linear-to-r from-link/60 to-violet/60 rtl:bg-linear-to-l" />
      <div class="flex min-h-20 items-center gap-2 px-3 py-2">
        <TapGuard
          label={skill ? undefined : lookupMessage('order_detail_title')}
          class="flex min-w-0 flex-1 items-start gap-3 after:absolute after:inset-x-0 after:top-0 after:h-18"
          onTap={open}
        >
          <SkillPicture collectionId={skill?.collectionId} class="-mt-10 size-16 rounded-card shadow-float" />
          {order && skill && (
            <span class="flex min-w-0 flex-col gap-0.5">
              <span class="flex flex-wrap items-center gap-1">
                <span class="line-clamp-2 font-bold text-xs">{skill.skillLocalizedName}</span>
                {promisesWin(skill) && <WinMark />}
              </span>
              <Rating skill={skill} />
              <span class="flex flex-wrap items-center gap-x-1 text-xs">
                <SkillPriceText price={skill.price} />
                {lookupMessage('ladder_qty', { count: order.times })}
              </span>
            </span>
          )}
        </TapGuard>
        {order && <NextStep order={order} onPay={open} />}
      </div>
    </div>
  );
}

/** What the reader can do with an order now, or waits for */
export function NextStep({ order, onPay }: { order: CompanionOrder; onPay: () => void }) {
  const step = stepOf(order, onPay);
  // With no step the column is left out altogether, so the description gets the full width.
  return step ? <div class="flex w-25 shrink-0 flex-col items-center gap-3">{step}</div> : null;
}

/**
 * The message key doubles as the element key, which the arrays from stepOf need; two buttons in
 * one array must therefore use different messages.
 */
const button = (key: PlainMessageKey, onPress: () => unknown, look: 'accent' | 'outline' = 'accent') => (
  <CapsuleButton key={key} size="small" look={look} class="min-w-16" onPress={onPress}>
    {lookupMessage(key)}
  </CapsuleButton>
);
const wait = (key: PlainMessageKey) => <p class="text-center font-medium text-ink-quiet text-xs">{lookupMessage(key)}</p>;

function stepOf(order: CompanionOrder, onPay: () => void): ComponentChildren {
  const buyer = isBuyer(order);
  // An open refund comes before the order state, so while it lasts none of the buttons of the
  // switch appear. The customer only waits; the companion agrees or refuses.
  if (isRefundOpen(order)) {
    if (buyer) return wait('order_detail_finished_user_refund_btn_started');
    return [
      button('order_detail_finished_user_refund', () => agreeToRefund(order)),
      button('ladder_player_refuse_the_order', () => refuseRefund(order), 'outline'),
    ];
  }
  switch (order.orderState) {
    case OrderState.NEED_PAY:
      return buyer ? button('ladder_player_pay_the_order', onPay) : wait('ladder_player_need_pay');
    case OrderState.NEED_ACCEPT:
      if (buyer) return wait('ladder_player_need_accept');
      return [
        button('ladder_player_accept_the_order', () => accept(order)),
        button('ladder_player_refuse_the_order', () => void reject(order), 'outline'),
      ];
    case OrderState.TRANSACTION:
      // Both sides get this button, whereas in NEED_CONFIRM just the customer does.
      return button('ladder_player_completed', () => void complete(order));
    case OrderState.NEED_CONFIRM:
      return buyer ? button('confirm', () => void complete(order)) : wait('ladder_player_need_confirm_desc');
    default:
      return null;
  }
}
