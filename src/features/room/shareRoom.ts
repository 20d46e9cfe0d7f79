import { openShareSheet } from '#features/share';
import { showLocalizedToast } from '#ui/overlay/toast';
import type { Room } from './room';

/** Lets the person invite others into the room. */
export async function shareRoom({ id, info }: Room): Promise<void> {
  if (await openShareSheet({ kind: 'room', id, name: info.name.peek() })) showLocalizedToast('float_waiting_enter_room');
}
