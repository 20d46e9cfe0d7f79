/*
 * Builds the action sheet for a post and carries out what is chosen there. Sharing comes first if
 * the caller allows it; then the writer gets deletion, and others get reporting and hiding. Each
 * action works through the post's id or its signal, so lists learn of a change from the shared
 * post state or from the `onHidden` callback.
 */
import { openPage } from '#core/pages';
import { currentUserId } from '#core/session';
import { openShareSheet } from '#features/share';
import { lookupMessage } from '#l10n';
import { type SheetAction, showActionSheet, showTwoButtonDialog } from '#ui/overlay';
import { Picture } from '#ui/pictures/Picture';
import { hidePost } from './feed/hiddenPosts';
import { countShare, deletePost, type Post } from './post';

export async function sharePost(post: Post): Promise<void> {
  // Counts the share only if the sheet reports one; closing it without sharing leaves the number
  // alone.
  if (await openShareSheet({ kind: 'post', post: post.peek() })) countShare(post);
}

/** What one can do about something that another wrote. */
export const actionsAgainst = (id: bigint, onHidden = () => {}): SheetAction[] => [
  {
    label: lookupMessage('my_report'),
    icon: <Picture name="assets/ugc/ic_discover_report.webp" class="size-6" />,
    // The same id goes in twice, as the target and as the id to display.
    action: () => openPage('myReport', { targetId: id, targetDisplayID: id, reportType: 'post' }),
  },
  {
    label: lookupMessage('ugc_post_dislike'),
    icon: <Picture name="assets/ugc/ic_discover_dislike.webp" class="size-6" />,
    action() {
      // The caller hears of it first, while the post isn't yet marked as hidden.
      onHidden();
      hidePost(id);
    },
  },
];

/** One can delete what one wrote, and report or hide what others did. */
export async function offerPostActions(post: Post, { mayShare = false, onHidden = () => {} } = {}): Promise<void> {
  const { id, creator } = post.peek();
  // Deletion hangs on the dialog's confirm callback, so dismissing the dialog does nothing.
  const remove = () => showTwoButtonDialog({ message: lookupMessage('ugc_alert_delete_post'), onConfirm: () => deletePost(post) });
  await showActionSheet(
    [
      ...(mayShare
        ? [
            {
              label: lookupMessage('share_dialog_title'),
              icon: <Picture name="assets/ugc/post_discover_share.webp" class="size-6" />,
              action: () => sharePost(post),
            },
          ]
        : []),
      ...(creator?.uid === currentUserId.peek()
        ? [{ label: lookupMessage('ugc_post_delete'), action: remove }]
        : actionsAgainst(id, onHidden)),
    ],
    { label: 'more' },
  );
}
