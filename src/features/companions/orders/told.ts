import { isAnswerLost, ServiceError } from '#core/rpc';
import { runWithLoading, showLocalizedToast, showRequestError } from '#ui/overlay';
import { refreshOrder } from './order';

/**
 * Does something with an order, and tells whether it worked. What went wrong is told to the person, and the order is read
 * anew: the other one was faster, or the time for it is over.
 */
export async function told(orderId: string, work: () => Promise<unknown>): Promise<boolean> {
  try {
    await runWithLoading(work);
    return true;
  } catch (error) {
    showRequestError(error);
    const isLost = error instanceof ServiceError && isAnswerLost(error);
    if (!isLost) await refreshOrder(orderId).catch(() => showLocalizedToast('order_refresh_failed'));
    return false;
  }
}
