/*
 * Writes text to the clipboard and confirms with a toast; a failure is only logged, so callers are
 * not told.
 */
import { logWarn } from '#core/log';
import type { PlainMessageKey } from '#l10n';
import { showLocalizedToast } from '#ui/overlay';

/** Copies a text, and says so. */
export async function copyToClipboard(text: string, done: PlainMessageKey = 'channel_msg_clip_toast'): Promise<void> {
  try {
    await navigator.clipboard.writeText(text);
    showLocalizedToast(done);
  } catch (error) {
    logWarn('clipboard', 'nothing was copied', error);
  }
}
