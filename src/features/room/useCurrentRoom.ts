import { useEffect } from 'preact/hooks';
import { currentRoom } from './currentRoom';
import type { Room } from './room';

/** The room that the person is in, for a page that belongs to it: the page closes as soon as they leave the room. */
export function useCurrentRoom(page: { close: () => void }): Room | undefined {
  const room = currentRoom.value;
  useEffect(() => {
    if (!room) page.close();
  }, [room]);
  return room;
}
