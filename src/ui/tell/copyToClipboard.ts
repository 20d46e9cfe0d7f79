import { logWarn } from '#core/log';
import type { PlainMessageKey } from '#l10n';
import { writeClipboard } from '#platform/clipboard';
import { showLocalizedToast } from '#ui/overlay';

/** Copies a text, and says so. False when that was not possible, which the person reads too. */
export async function copyToClipboard(text: string, done: PlainMessageKey = 'channel_msg_clip_toast'): Promise<boolean> {
  try {
    await writeClipboard(text);
    showLocalizedToast(done);
    return true;
  } catch (error) {
    logWarn('clipboard', 'nothing was copied', error);
    showLocalizedToast('common_copy_failed');
    return false;
  }
}
