/*
 * Opens an action sheet with a single entry for a post: its writer can delete it after confirming,
 * everybody else can report it.
 */
import { openPage } from '#core/pages';
import { currentUserId } from '#core/session';
import { lookupMessage } from '#l10n';
import { showActionSheet, showRequestError, showTwoButtonDialog } from '#ui/overlay';
import { deletePost, type Post } from './post';

/** One can delete what one wrote, and report what others did. */
export async function offerPostActions(post: Post): Promise<void> {
  const { id, creator } = post.peek();
  async function remove() {
    const sure = await showTwoButtonDialog({ message: lookupMessage('ugc_alert_delete_post'), danger: true });
    // The error is shown and ends here, so a failed deletion doesn't reject the sheet's action.
    if (sure) await deletePost(post).catch(showRequestError);
  }
  // A post without a creator doesn't match the signed-in person's id and so gets the report entry.
  const isMine = creator?.uid === currentUserId.peek();
  await showActionSheet([
    isMine
      ? { label: lookupMessage('ugc_post_delete'), action: remove, danger: true }
      : { label: lookupMessage('my_report'), action: () => void openPage('myReport', { targetId: id, reportType: 'post' }) },
  ]);
}
