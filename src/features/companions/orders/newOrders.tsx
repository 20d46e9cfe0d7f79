/*
 * Shows a companion a dialog for an order that waits to be accepted, fed by two sources: a push
 * for a fresh order, and a query for waiting ones once the push connection stands. Both end in the
 * same function, which loads the order, drops what isn't theirs or was shown before, and queues
 * the dialog. The dialog draws on two views of the order: the copy it was opened with, and the
 * live signal, which closes it as soon as the order stops waiting. Answers go through the shared
 * order steps, which refresh that same signal.
 */
import { untracked } from '@preact/signals';
import { useEffect } from 'preact/hooks';
import { logWarn } from '#core/log';
import { isPushConnected, subscribePush } from '#core/push';
import { unaryCall } from '#core/rpc';
import { type Scope, watch } from '#core/scope';
import { currentUserId, sessionScope } from '#core/session';
import { myUserInfo } from '#features/account';
import { isReading, toChatByUid, userPeer } from '#features/chat';
import { lookupMessage, type PlainMessageKey } from '#l10n';
import { IdentityTagType } from '#proto/core/user_pb';
import { Order, OrderState, OrderStatusEventSchema } from '#proto/gameaccompany/order_pb';
import { CapsuleButton } from '#ui/CapsuleButton';
import { showAppDialog, showInTurn, showLocalizedToast } from '#ui/overlay';
import { AvatarImage } from '#ui/pictures/AvatarImage';
import { Amount } from '../skills/skillFacts';
import { type CompanionOrder, orderOf, refreshOrder } from './order';
import { accept, reject } from './orderSteps';

/** Tells a companion of each new order, wherever they are in the app, and of those that came while they were away. */
export function announceNewOrders(scope: Scope): void {
  subscribePush(
    OrderStatusEventSchema,
    ({ orderId, state }) => {
      if (state === OrderState.NEED_ACCEPT) announce(orderId).catch((error) => logWarn('order', 'a new order is not announced', error));
    },
    scope,
  );
  // Runs again when the user info or the connection changes, so a reconnect also finds orders
  // whose push was missed. Repeats do no harm, because announce skips ids it has handled. The call
  // is untracked so that signals read before its first await don't become further triggers.
  watch(scope, () => {
    const isCompanion = myUserInfo.value?.identityTags.some(({ type }) => type === IdentityTagType.GAME_PROS);
    if (isCompanion && isPushConnected.value)
      untracked(() => void announceWaiting().catch((error) => logWarn('order', 'what waits is not known', error)));
  });
}

async function announceWaiting(): Promise<void> {
  const request = { isCompanion: true, orderStateList: [OrderState.NEED_ACCEPT] };
  const { gameAccompanyOrderInfoList } = await unaryCall(Order.method.getInfoList, request, { silent: true });
  // One order that fails to load rejects the whole, which is logged once; the other announcements
  // carry on regardless.
  await Promise.all(gameAccompanyOrderInfoList.map(({ order }) => announce(order!.orderId)));
}

/**
 * Ids already announced in this session. An order that is in here isn't offered a second time,
 * even if its dialog was closed without an answer.
 */
const announced = new Set<string>();

async function announce(orderId: string): Promise<void> {
  // The refresh comes first because it fills the signal that orderOf returns; the peeks with "!"
  // below rely on that. It also tells whose order it is, which the pushed event isn't asked for
  // here.
  const { companionUid } = await refreshOrder(orderId);
  // There is no await between this check and the add, so when a push and the query bring the same
  // id at once, only the first to get here goes on.
  if (companionUid !== currentUserId.peek() || announced.has(orderId)) return;
  announced.add(orderId);
  sessionScope().own(() => void announced.delete(orderId));
  const order = orderOf(orderId);
  // In the conversation with the customer it stands above all messages.
  const isWaiting = () => order.peek()?.orderState === OrderState.NEED_ACCEPT && !isReading(userPeer(order.peek()!.uid));
  // Kept in step until its turn comes: the customer may take it back.
  const leave = order.subscribe(() => {});
  const label = lookupMessage('ladder_order_has_new_order');
  const show = () => showAppDialog((dialog) => <NewOrder order={order.peek()!} close={dialog.close} />, { name: 'new_order', label });
  // The subscription is dropped however the turn ends, also by an error; otherwise the order would
  // be kept in step for the rest of the session.
  await showInTurn(show, { kind: 'request', when: isWaiting }).finally(leave);
}

/** How an order can end while its companion looks at it */
const withdrawn: { readonly [State in OrderState]?: PlainMessageKey } = {
  [OrderState.INVALID_CANCELLED]: 'order_detail_desc_invalid_cancelled_companion',
  [OrderState.INVALID_TIMEOUT]: 'order_detail_desc_invalid_no_accept_companion',
};

function NewOrder({ order, close }: { order: CompanionOrder; close: () => void }) {
  const { uid, customerName: name, skillSnapshot, times, blueDiamond } = order;
  const now = orderOf(order.orderId).value;
  // It was taken back, came too late, or has been answered on another device.
  useEffect(() => {
    // Each refresh stores a new object, so this effect also runs when the state is unchanged, and
    // then stops here. Any other state closes the dialog, but only the two in withdrawn bring a
    // toast: an order accepted elsewhere closes silently.
    if (now?.orderState === OrderState.NEED_ACCEPT) return;
    const reason = now && withdrawn[now.orderState];
    if (reason) showLocalizedToast(reason);
    close();
  }, [now]);
  async function take() {
    // On false the dialog stays open, unless the refreshed state makes the effect above close it.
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
