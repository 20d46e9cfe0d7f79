import { logWarn } from '#core/log';
import { showLocalizedToast } from '#ui/overlay';

export async function copyToClipboard(text: string): Promise<void> {
  try {
    await navigator.clipboard.writeText(text);
    showLocalizedToast('channel_msg_clip_toast');
  } catch (error) {
    logWarn('clipboard', 'nothing was copied', error);
  }
}
