import type { Room } from '../room';

/** Shows who somebody in the room is, and what can be done with them. */
export async function openUserCard(room: Room, uid: bigint): Promise<void> {
  if (!uid) return;
  const { showUserCard } = await import('./UserCard');
  await showUserCard(room, uid);
}
