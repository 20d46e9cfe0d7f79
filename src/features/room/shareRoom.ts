import { openShareSheet } from '#features/share';
import type { Room } from './room';

/** Lets the person invite others into the room. */
export const shareRoom = ({ id, info }: Room): Promise<boolean> => openShareSheet({ kind: 'room', id, name: info.name.peek() });
