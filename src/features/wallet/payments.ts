import { whenHeard } from '#core/push';
import type { Scope } from '#core/scope';
import { createPayments } from './payment';
import { shop } from './shop';

export const payments = createPayments(shop);

/** Brings purchases to an end that were left unfinished: at each sign-in, and when the service is back. */
export function followPurchases(scope: Scope): void {
  whenHeard(payments.resumePurchases, scope);
}
