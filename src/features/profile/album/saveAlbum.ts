import { lookupMessage } from '#l10n';
import { showLocalizedToast, showRequestError, showTwoButtonDialog } from '#ui/overlay';
import type { Album } from './album';

/** Saves the photos and tells how it went. False when something is still to be saved. */
export async function saveAlbum(album: Album): Promise<boolean> {
  const hasNew = album.added.peek().length > 0;
  try {
    await album.save();
    showLocalizedToast(hasNew ? 'check_content_healthy_uploaded_toast' : 'ladder_players_save_success');
  } catch (error) {
    showRequestError(error);
  }
  return !album.hasChanges.peek();
}

/** Before somebody leaves: asks whether to save what has changed. True when they may go. */
export async function settleAlbum(album: Album): Promise<boolean> {
  if (!album.hasChanges.peek()) return true;
  const wanted = await showTwoButtonDialog({
    message: lookupMessage('my_album_modify_unsaved'),
    confirmLabel: lookupMessage('my_save'),
    cancelLabel: lookupMessage('ladder_players_skill_edit_alert_no'),
  });
  if (wanted === false) album.reset();
  return wanted === undefined ? false : !wanted || saveAlbum(album);
}
