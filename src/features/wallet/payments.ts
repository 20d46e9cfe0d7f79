import { untracked } from '@preact/signals';
import { logWarn } from '#core/log';
import { isPushConnected } from '#core/push';
import { type Scope, watch } from '#core/scope';
import { createPayments } from './payment';
import { shop } from './shop';

export const payments = createPayments(shop);

/** Brings purchases to an end that were left unfinished: at each sign-in, and when the service is back. */
export function followPurchases(scope: Scope): void {
  const resume = () => payments.resumePurchases().catch((error) => logWarn('PayManager', 'purchases are not followed up', error));
  watch(scope, () => {
    if (isPushConnected.value) untracked(() => void resume());
  });
}
