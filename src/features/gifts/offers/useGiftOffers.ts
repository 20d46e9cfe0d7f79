import { useComputed, useSignal, useSignalEffect } from '@preact/signals';
import { openPages } from '#core/pages';
import { isNewUser } from '#features/account';
import type { Room } from '#features/room/room';
import { showFirstGiftDialog } from './FirstGiftDialog';
import { firstReceiver, takeFirstGift } from './firstGift';
import { showRebateDialog } from './RebateDialog';

/** Who comes back to the room sees it first. */
const SETTLE_MS = 2000;

/** Asks for gifts while nothing lies over the room, one after the other. */
export function useGiftOffers(room: Room): void {
  const { rebates } = room.gifts;
  const isInView = useComputed(() => openPages.value.at(-1)?.name === 'channel_live');
  const isSettled = useSignal(false);
  const isAsking = useSignal(false);
  useSignalEffect(() => {
    isSettled.value = false;
    if (!isInView.value) return undefined;
    const timer = setTimeout(() => {
      isSettled.value = true;
    }, SETTLE_MS);
    return () => clearTimeout(timer);
  });
  useSignalEffect(() => {
    if (!isSettled.value || isAsking.value) return;
    const receiver = firstReceiver(isNewUser.value, room.seats.all.value);
    if (!receiver && !rebates.waiting.value.length) return;
    isAsking.value = true;
    void (receiver ? offerFirstGift(room, receiver) : offerRebate(room)).finally(() => {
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
