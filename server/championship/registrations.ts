import type { Service } from '#server/base/service';
import { moveCoins } from '#server/wallet/wallet';

/** Somebody who has signed up for a game without a team */
export interface Registration {
  uid: bigint;
  game_id: string;
  begins_at: bigint;
  fee: bigint;
  registered_at: bigint;
}

export const registrationOf = ({ database }: Service, uid: bigint): Registration | undefined =>
  database.get<Registration>('SELECT * FROM champion_alone WHERE uid = ?', [uid]);

/** They don't wait for a team any more, and get back what they have paid. */
export function endRegistration(service: Service, uid: bigint): boolean {
  const registration = service.database.get<Registration>('DELETE FROM champion_alone WHERE uid = ? RETURNING *', [uid]);
  if (registration?.fee) {
    const reason = `championship ${registration.game_id} back`;
    const requestId = `${reason} ${uid} ${registration.registered_at}`;
    moveCoins(service, { requestId, to: uid, amount: Number(registration.fee), currency: 'amethyst', reason });
  }
  return registration !== undefined;
}
