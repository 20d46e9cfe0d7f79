import { logWarn } from '#core/log';
import { subscribePush } from '#core/push';
import type { Scope } from '#core/scope';
import { currentUserId } from '#core/session';
import { toChatByUid } from '#features/chat';
import { lookupMessage } from '#l10n';
import { OrderState, OrderStatusEventSchema } from '#proto/gameaccompany/order_pb';
import { CapsuleButton } from '#ui/CapsuleButton';
import { showAppDialog, showInTurn } from '#ui/overlay';
import { AvatarImage } from '#ui/pictures/AvatarImage';
import { Amount } from '../skills/skillFacts';
import { type CompanionOrder, refreshOrder } from './order';
import { accept, reject } from './orderSteps';

/** Tells a companion of each new order, wherever they are in the app. */
export function announceNewOrders(scope: Scope): void {
  subscribePush(
    OrderStatusEventSchema,
    ({ orderId, state }) => {
      if (state === OrderState.NEED_ACCEPT) announce(orderId).catch((error) => logWarn('order', 'a new order is not announced', error));
    },
    scope,
  );
}

async function announce(orderId: string): Promise<void> {
  const order = await refreshOrder(orderId);
  if (order.companionUid !== currentUserId.peek() || order.orderState !== OrderState.NEED_ACCEPT) return;
  const label = lookupMessage('ladder_order_has_new_order');
  const show = () => showAppDialog((dialog) => <NewOrder order={order} close={dialog.close} />, { name: 'new_order', label });
  await showInTurn(show, { kind: 'request' });
}

function NewOrder({ order, close }: { order: CompanionOrder; close: () => void }) {
  const { uid, customerName: name, skillSnapshot, times, blueDiamond } = order;
  async function take() {
    if (!(await accept(order))) return;
    close();
    void toChatByUid(uid, { name });
  }
  async function refuse() {
    if (await reject(order)) close();
  }
  return (
    <div class="mx-10 flex flex-col items-center gap-3 rounded-sheet bg-surface px-6 pt-8 pb-6 text-center">
      <AvatarImage uid={uid} size={64} />
      <h2 class="font-semibold text-base">{lookupMessage('ladder_order_has_new_order')}</h2>
      <p class="text-sm">{lookupMessage('ladder_under_the_order')}</p>
      <p class="text-ink-quiet text-sm">
        <bdi>{name}</bdi> · {skillSnapshot?.skillLocalizedName} · x{times}
      </p>
      <p class="flex items-center gap-1 text-sm">
        {lookupMessage('ladder_expected_income')} <Amount value={blueDiamond} income class="text-base" />
      </p>
      <div class="flex w-full gap-4 pt-4 *:flex-1">
        <CapsuleButton look="quiet" class="px-2!" onPress={() => void refuse()}>
          {lookupMessage('ladder_player_refuse_the_order')}
        </CapsuleButton>
        <CapsuleButton class="px-2!" onPress={take}>
          {lookupMessage('ladder_player_accept_the_order')}
        </CapsuleButton>
      </div>
    </div>
  );
}
