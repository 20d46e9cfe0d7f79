import { useComputed, useSignal, useSignalEffect } from '@preact/signals';
import { openPages } from '#core/pages';
import { areOffersOff } from '#core/store/howOften';
import { isNewUser } from '#features/account';
import type { Room } from '#features/room/room';
import { showInTurn } from '#ui/overlay';
import { showFirstGiftDialog } from './FirstGiftDialog';
import { firstReceiver, takeFirstGift } from './firstGift';
import { showRebateDialog } from './RebateDialog';

/** Asks for gifts while nothing lies over the room, one after the other. */
export function useGiftOffers(room: Room): void {
  const { rebates } = room.gifts;
  const isInView = useComputed(() => openPages.value.at(-1)?.name === 'channel_live');
  const isAsking = useSignal(false);
  useSignalEffect(() => {
    if (!isInView.value || isAsking.value || areOffersOff()) return;
    const receiver = firstReceiver(isNewUser.value, room.seats.all.value);
    if (!receiver && !rebates.waiting.value.length) return;
    isAsking.value = true;
    const offer = () => (receiver ? offerFirstGift(room, receiver) : offerRebate(room));
    void showInTurn(offer, { when: () => isInView.peek() && !room.scope.ended }).finally(() => {
      isAsking.value = false;
    });
  });
}

async function offerFirstGift(room: Room, uid: bigint): Promise<void> {
  const gift = await takeFirstGift(room.gifts.shop);
  if (gift && !room.scope.ended) await showFirstGiftDialog({ room, uid, gift });
}

async function offerRebate(room: Room): Promise<void> {
  const rebate = await room.gifts.rebates.next();
  if (rebate && !room.scope.ended) await showRebateDialog(room, rebate);
}
