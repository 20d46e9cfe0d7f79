import { logWarn } from '#core/log';
import type { Scope } from '#core/scope';
import { currentUserId } from '#core/session';
import { createPayments } from './payment';
import { shop } from './shop';

export const payments = createPayments(shop);

/** Brings purchases to an end that were left unfinished, at each sign-in. */
export function followPurchases(scope: Scope): void {
  const resume = (uid: bigint) => {
    if (uid) payments.resumePurchases().catch((error) => logWarn('PayManager', 'purchases are not followed up', error));
  };
  scope.own(currentUserId.subscribe(resume));
}
