import { useSignal } from '@preact/signals';
import { openPage } from '#core/pages';
import { currentUserId } from '#core/session';
import { UserAvatar } from '#features/people/UserAvatar';
import { lookupMessage } from '#l10n';
import type { CommentInfo } from '#proto/ugc/post_pb';
import { showActionSheet, showRequestError, showTwoButtonDialog } from '#ui/overlay';
import type { Post } from '../post';
import { writtenText } from '../timeText';
import { deleteComment, loadAnswers } from './comments';

interface CommentRowProps {
  post: Post;
  comment: CommentInfo;
  onReply: (comment: CommentInfo) => void;
  onDeleted: () => void;
}

/** A comment; its answers come when they are asked for. */
export function CommentRow({ post, comment, onReply, onDeleted }: CommentRowProps) {
  const answers = useSignal<readonly CommentInfo[]>([]);
  const count = comment.statistics?.commentCount ?? 0;
  const me = currentUserId.value;
  const mayDelete = comment.creator?.uid === me || post.value.creator?.uid === me;

  async function remove() {
    if (!(await showTwoButtonDialog({ message: lookupMessage('ugc_alert_delete_comment'), danger: true }))) return;
    await deleteComment(post, comment).then(onDeleted, showRequestError);
  }
  const offer = () =>
    void showActionSheet([
      { label: lookupMessage('ugc_post_comment_reply_to'), action: () => onReply(comment) },
      ...(comment.creator?.uid === me
        ? []
        : [
            { label: lookupMessage('my_report'), action: () => void openPage('myReport', { targetId: comment.id, reportType: 'comment' }) },
          ]),
      ...(mayDelete ? [{ label: lookupMessage('ugc_comment_delete'), action: remove, danger: true }] : []),
    ]);

  return (
    <div class="px-4 py-3">
      <CommentText comment={comment} onTap={offer} />
      <div class="ms-11">
        {answers.value.map((answer) => (
          <CommentText key={answer.id} comment={answer} onTap={() => onReply(answer)} />
        ))}
        {count > answers.value.length && (
          <button
            type="button"
            class="touch-target font-semibold text-link text-xs"
            onClick={() =>
              void loadAnswers(comment.id).then((found) => {
                answers.value = found;
              }, showRequestError)
            }
          >
            {lookupMessage('ugc_post_comment_more', { count })}
          </button>
        )}
      </div>
    </div>
  );
}

function CommentText({ comment: { creator, replyToUser, content, createAt }, onTap }: { comment: CommentInfo; onTap: () => void }) {
  if (!creator) return null;
  return (
    <div class="flex gap-3 py-1">
      <button type="button" class="self-start" aria-label={creator.nickname} onClick={() => void openPage('myHome', { uid: creator.uid })}>
        <UserAvatar uid={creator.uid} size={32} />
      </button>
      <button type="button" class="min-w-0 flex-1 text-start" onClick={onTap}>
        <span class="flex justify-between gap-2 text-ink-quiet text-xs">
          <bdi class="truncate">{creator.nickname}</bdi>
          <span class="shrink-0">{writtenText(Number(createAt))}</span>
        </span>
        <span dir="auto" class="block w-fit whitespace-pre-wrap break-words text-sm">
          {replyToUser && <span class="text-link">@{replyToUser.nickname} </span>}
          {content}
        </span>
      </button>
    </div>
  );
}
