import type { Service } from '#server/service';

const ENTRY_KEY_MS = 24 * 3600_000;

/** Opens a room for whoever holds it, also a locked one: for invitations. */
export function entryKey({ seal, now }: Service, roomId: bigint): string {
  const text = `${roomId}.${now() + ENTRY_KEY_MS}`;
  return `${text}.${seal.sign(`enter ${text}`)}`;
}

/** Whether the key is one for this room, made after that moment. */
export function opensRoom({ seal, now }: Service, roomId: bigint, key: string, after: number): boolean {
  const [id, until, signature = ''] = key.split('.');
  const isInTime = Number(until) > now() && Number(until) - ENTRY_KEY_MS > after;
  return id === String(roomId) && isInTime && seal.holds(`enter ${id}.${until}`, signature);
}
