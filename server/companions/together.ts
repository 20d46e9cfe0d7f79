import { OrderState } from '#proto/gameaccompany/order_pb';
import type { Service } from '#server/base/service';
import type { OrderRow } from './orders';

/** For queries: who is hired just now, and stays with their customer */
export const HIRED = `SELECT companion_uid FROM companion_order WHERE state = ${OrderState.TRANSACTION}`;

/** Notes when the two of an order meet in a room, and when they part. */
export function noteMeetings({ database, now }: Service): void {
  const areTogether = `EXISTS (SELECT 1 FROM presence JOIN presence AS other USING (room_id)
    WHERE presence.uid = companion_order.uid AND other.uid = companion_uid)`;
  const isPlayed = `state = ${OrderState.TRANSACTION}`;
  database.run(`UPDATE companion_order SET together_since = ? WHERE ${isPlayed} AND together_since IS NULL AND ${areTogether}`, [now()]);
  database.run(
    `UPDATE companion_order SET together = together + ? - together_since, together_since = NULL
     WHERE together_since IS NOT NULL AND NOT (${isPlayed} AND ${areTogether})`,
    [now()],
  );
}

/** How long the two were in one room for this order, in milliseconds. */
export const timeTogether = ({ now }: Service, { together, together_since }: OrderRow): number =>
  Number(together) + (together_since === null ? 0 : now() - Number(together_since));

/**
 * Whether the companion has done anything for the order: met the customer in a room or on the phone, or written to them. What
 * they play outside of Vemo nobody can see here, but nobody plays together without a word.
 */
export const hasAttended = (service: Service, order: OrderRow): boolean =>
  timeTogether(service, order) > 0 ||
  service.database.get(
    `SELECT 1 FROM message WHERE sender = ?1 AND receiver = ?2 AND client_id > 0 AND sent_at >= ?3
     UNION ALL SELECT 1 FROM call WHERE answered_at >= ?3 AND ((caller = ?1 AND callee = ?2) OR (caller = ?2 AND callee = ?1)) LIMIT 1`,
    [order.companion_uid, order.uid, order.accepted_at ?? 0n],
  ) !== undefined;
