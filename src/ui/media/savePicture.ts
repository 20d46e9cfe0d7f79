import { logError } from '#core/log';
import { lookupMessage } from '#l10n';
import { withWatermark } from '#platform/pictureFiles';
import { saveFile } from '#platform/saveFile';
import { getFile } from '#platform/transfer';
import { runWithLoading, showLocalizedToast, showToast } from '../overlay';

/** Saves a picture among the person's own, with the app's mark on it; one that moves as it is. */
export async function savePicture(address: string): Promise<void> {
  try {
    const save = async () => {
      const picture = await getFile(address);
      const moves = picture.type === 'image/gif';
      saveFile(moves ? picture : await withWatermark(picture), `vemo-${Math.floor(Date.now() / 1000)}.${moves ? 'gif' : 'png'}`);
    };
    await runWithLoading(save, lookupMessage('image_saving'));
    showLocalizedToast('save_image_toast');
  } catch (error) {
    logError('image_msg_item', 'saveWithWatermark failed', error);
    showToast(lookupMessage('control_load_failed'));
  }
}
