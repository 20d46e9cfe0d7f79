import { useComputed, useSignal, useSignalEffect } from '@preact/signals';
import { openPages } from '#core/pages';
import type { Room } from '#features/room/room';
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
    if (!isSettled.value || isAsking.value || !rebates.waiting.value.length) return;
    isAsking.value = true;
    void rebates
      .next()
      .then((rebate) => rebate && !room.scope.ended && showRebateDialog(room, rebate))
      .finally(() => {
        isAsking.value = false;
      });
  });
}
