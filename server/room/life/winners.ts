import type { Service } from '#server/base/service';

const winners = new WeakMap<Service['database'], Map<bigint, bigint>>();

/** Who has won the latest match in a room: the world's people talk about it. */
export const winnerIn = ({ database }: Service, roomId: bigint): bigint | undefined => winners.get(database)?.get(roomId);

export function rememberWinner({ database }: Service, roomId: bigint, uid: bigint): void {
  winners.set(database, (winners.get(database) ?? new Map()).set(roomId, uid));
}
