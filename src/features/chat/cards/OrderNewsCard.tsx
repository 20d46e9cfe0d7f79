/*
 * Draws news of a companion order in one of two forms, chosen by the status in the message.
 * Without a status the whole order card is shown by its id; with one, `orderTexts` supplies a
 * title and a description.
 */
import { openPage } from '#core/pages';
import { currentUserId } from '#core/session';
import { OrderCard, orderOf } from '#features/companions';
import { lookupMessage } from '#l10n';
import { OrderState } from '#proto/gameaccompany/order_pb';
import type { AccompanyOrderSystemMessage } from '#proto/messenger/notices_pb';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { orderTexts } from '../store/orderTexts';

const finished: readonly number[] = [OrderState.FINISHED_BY_USER, OrderState.FINISHED_BY_COMPANION];

/** An order as it was placed, with what can be done next; later what has become of it. */
export function OrderNewsCard({ value }: { value: AccompanyOrderSystemMessage }) {
  const { orderId, companionUid, accompanyOrderStatus: state } = value;
  if (!state) return <OrderCard orderId={orderId} />;
  const { title, description } = orderTexts(value);
  // The companion never gets the button, and others only in the two finished states. While the
  // order itself isn't known, `evaluationAt` is undefined and the button shows; it goes once an
  // evaluation time is there.
  const mayReview = companionUid !== currentUserId.value && finished.includes(state) && !orderOf(orderId).value?.evaluationAt;
  return (
    <section class="mx-4 my-3 flex flex-col gap-2 rounded-card-small bg-surface px-4 py-3 shadow-float">
      <div class="flex items-center justify-between gap-2">
        <h3 class="font-semibold text-sm">{title}</h3>
        {mayReview && (
          <CapsuleButton size="small" onPress={() => void openPage('orderDetail', { orderId })}>
            {lookupMessage('ladder_player_evaluate')}
          </CapsuleButton>
        )}
      </div>
      <p class="text-ink-quiet text-xs">{description}</p>
    </section>
  );
}
