import { useSignal, useSignalEffect } from '@preact/signals';
import type { ComponentType } from 'preact';
import { currentRoomId } from '#features/room/currentRoom';

/** Where the way back into a minimised room floats. Its code comes with the first room. */
export function RoomBallPlace() {
  const loaded = useSignal<{ Ball: ComponentType } | undefined>(undefined);
  useSignalEffect(() => {
    if (!currentRoomId.value || loaded.peek()) return;
    void import('#features/room/FloatBall').then(({ FloatBall }) => {
      loaded.value = { Ball: FloatBall };
    });
  });
  const { Ball } = loaded.value ?? {};
  return Ball ? <Ball /> : null;
}
