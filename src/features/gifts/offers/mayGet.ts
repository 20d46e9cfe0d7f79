import type { Ground } from '#features/room/ground/ground';

/** Nobody is asked to give something to who has left, or whom the room has put out or banned. */
export function createMayGet({ on }: Pick<Ground, 'on'>): (uid: bigint) => boolean {
  const gone = new Set<bigint>();
  const banned = new Set<bigint>();
  on('channelOnlineEvent', ({ event }) => {
    if (event.case === 'leave' || event.case === 'kick') gone.add(event.value.uid);
    // Who comes back at once is in the list of listeners again, but isn't announced.
    if (event.case === 'audience' && event.value.change.case === 'join') gone.delete(event.value.change.value.audience?.member?.uid ?? 0n);
  });
  on('channelForbidUser', ({ operation }) => {
    for (const uid of operation.value?.targetUids ?? []) {
      if (operation.case === 'forbidUser') banned.add(uid);
      else banned.delete(uid);
    }
  });
  return (uid) => !gone.has(uid) && !banned.has(uid);
}
