/*
 * Fetches a picture, marks it unless it is a GIF and hands it over for saving, while a banner
 * follows the progress through a signal.
 */
import { signal } from '@preact/signals';
import { logError } from '#core/log';
import { lookupMessage } from '#l10n';
import { withWatermark } from '#platform/pictureFiles';
import { saveFile } from '#platform/saveFile';
import { getFile } from '#platform/transfer';
import { showToast } from '../overlay';
import { showBanner } from '../overlay/banner';
import { ImageSaveBadge } from './ImageSaveBadge';

const SAVED_MS = 1500;
let isSaving = false;

/** Saves a picture among the person's own, with the app's mark on it; one that moves as it is. */
export async function savePicture(address: string): Promise<void> {
  // One at a time: a second press is dropped, even for another picture.
  if (isSaving) return;
  isSaving = true;
  const isSaved = signal(false);
  const hide = showBanner(() => <ImageSaveBadge key={address} isSaved={isSaved.value} />);
  try {
    const picture = await getFile(address);
    const moves = picture.type === 'image/gif';
    saveFile(moves ? picture : await withWatermark(picture), `vemo-${Math.floor(Date.now() / 1000)}.${moves ? 'gif' : 'png'}`);
    isSaved.value = true;
    // Not awaited, so the next save may begin while this banner still stands.
    setTimeout(hide, SAVED_MS);
  } catch (error) {
    // Goes at once, since the toast tells the rest.
    hide();
    logError('image_msg_item', 'saveWithWatermark failed', error);
    showToast(lookupMessage('control_load_failed'));
  } finally {
    // Runs after a failure too; otherwise nothing could be saved any more.
    isSaving = false;
  }
}
