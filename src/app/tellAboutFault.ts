/*
 * Turns a posted fault into feedback for the service, sent under the loading overlay, and tells
 * the person how that went.
 */
import { subscribeEvent } from '#core/events';
import type { Scope } from '#core/scope';
import { sendFeedback } from '#features/profile/report/report';
import { faultReported } from '#ui/lists/SafePart';
import { runWithLoading, showLocalizedToast, showRequestError } from '#ui/overlay';

/** Sends what went wrong, and what the app has noted until then. */
export async function tellAboutFault(error: unknown): Promise<void> {
  // A stack is preferred to the bare error; what is no `Error` becomes text as it is.
  const description = `ui has error: ${error instanceof Error ? `${error.stack ?? error}` : error}`;
  try {
    await sendFeedback({ topic: '', description, occurredAt: new Date(), files: [], contact: '' });
    showLocalizedToast('my_feedback_success');
  } catch (failure) {
    showRequestError(failure);
    // Callers learn of the failure too; the subscription below drops it, as it has been shown.
    throw failure;
  }
}

export const answerFaultReports = (scope: Scope): unknown =>
  subscribeEvent(faultReported, (error) => void runWithLoading(() => tellAboutFault(error)).catch(() => {}), scope);
