import { computed, type ReadonlySignal, useSignal, useSignalEffect } from '@preact/signals';
import type { ComponentType } from 'preact';
import { untilArrived } from '#core/code/fetchCode';
import { currentCall } from '#features/calls/currentCall';
import { waitingOrderIds } from '#features/companions/orders/waitingOrderIds';
import { currentRoomId } from '#features/room/currentRoom';
import { whenIdle } from '#platform/idle';

const hasWaitingOrders = computed(() => waitingOrderIds.value.length > 0);

/** Something that floats over all pages. Its code comes when it is first wanted. */
const createPlace = (wanted: ReadonlySignal<unknown>, load: () => Promise<ComponentType>) =>
  function Place() {
    const loaded = useSignal<{ View: ComponentType } | undefined>(undefined);
    useSignalEffect(() => {
      if (!wanted.value || loaded.peek()) return;
      // The page that comes with it goes first.
      void whenIdle()
        .then(() => untilArrived(load)) // a call that rings must not be out of reach
        .then((View) => {
          loaded.value = { View };
        });
    });
    const { View } = loaded.value ?? {};
    return View ? <View /> : null;
  };

/** The way back into a minimised room. */
export const RoomBallPlace = createPlace(currentRoomId, async () => (await import('#features/room/FloatBall')).FloatBall);
/** Orders that wait for their companion. */
export const OrderBubblePlace = createPlace(
  hasWaitingOrders,
  async () => (await import('#features/companions/orders/OrderBubble')).OrderBubble,
);
/** A call that rings, or goes on. */
export const CallPlace = createPlace(currentCall, async () => (await import('#features/calls/CallFloats')).CallFloats);
