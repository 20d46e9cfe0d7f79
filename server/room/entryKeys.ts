import { DAY_MS } from '#core/clock';
import type { Service } from '#server/base/service';

const ENTRY_KEY_MS = DAY_MS;

/** Opens a room for whoever holds it, also a locked one: for somebody's invitations. */
export function entryKey({ seal, now }: Service, roomId: bigint, by: bigint): string {
  const text = `${roomId}.${now() + ENTRY_KEY_MS}.${by}`;
  return `${text}.${seal.sign(`enter ${text}`)}`;
}

/** Whether the key is one for this room, made after that moment by somebody who may invite. */
export function opensRoom({ seal, now }: Service, roomId: bigint, key: string, after: number, mayInvite: (by: bigint) => boolean): boolean {
  const [id, until, by = '', signature = ''] = key.split('.');
  const isInTime = Number(until) > now() && Number(until) - ENTRY_KEY_MS > after;
  return id === String(roomId) && isInTime && seal.holds(`enter ${id}.${until}.${by}`, signature) && mayInvite(BigInt(by));
}
