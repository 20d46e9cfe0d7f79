import { useSignal } from '@preact/signals';
import { useEffect } from 'preact/hooks';
import { openPage } from '#core/pages';
import { currentUserId } from '#core/session';
import { UserAvatar } from '#features/people/UserAvatar';
import { lookupMessage } from '#l10n';
import type { CommentInfo } from '#proto/ugc/post_pb';
import { showActionSheet, showRequestError, showTwoButtonDialog } from '#ui/overlay';
import { NamesInText } from '../NamesInText';
import type { Post } from '../post';
import { writtenText } from '../timeText';
import { commentOnPost } from './commentInput';
import { deleteComment, loadThread } from './comments';

interface CommentRowProps {
  post: Post;
  comment: CommentInfo;
  /** Shows the answers from the start. */
  isSought: boolean;
  /** Told how many answers there are now, and nothing once the comment is deleted */
  onChange: (answers?: number) => void;
}

/** A comment; its answers come when they are asked for. */
export function CommentRow({ post, comment, isSought, onChange }: CommentRowProps) {
  const answers = useSignal<readonly CommentInfo[] | undefined>(undefined);
  const count = comment.statistics?.commentCount ?? 0;
  const me = currentUserId.value;

  async function showAnswers() {
    const [, ...found] = await loadThread(comment.id);
    answers.value = found;
    if (found.length !== count) onChange(found.length);
  }
  useEffect(() => {
    if (isSought && count) showAnswers().catch(showRequestError);
  }, []);

  async function reply(to: CommentInfo) {
    if (await commentOnPost(post, to)) await showAnswers().catch(showRequestError);
  }
  async function remove(one: CommentInfo) {
    if (!(await showTwoButtonDialog({ message: lookupMessage('ugc_alert_delete_comment'), danger: true }))) return;
    try {
      await deleteComment(post, one);
    } catch (error) {
      return showRequestError(error);
    }
    if (one.id === comment.id) return onChange();
    answers.value = answers.peek()?.filter(({ id }) => id !== one.id);
    onChange(count - 1);
  }
  const offer = (one: CommentInfo) => {
    const isMine = one.creator?.uid === me;
    void showActionSheet([
      { label: lookupMessage('ugc_post_comment_reply_to'), action: () => reply(one) },
      ...(isMine
        ? []
        : [{ label: lookupMessage('my_report'), action: () => void openPage('myReport', { targetId: one.id, reportType: 'comment' }) }]),
      ...(isMine || post.value.creator?.uid === me
        ? [{ label: lookupMessage('ugc_comment_delete'), action: () => remove(one), danger: true }]
        : []),
    ]);
  };

  return (
    <div class="px-4 py-3">
      <CommentText comment={comment} onTap={() => offer(comment)} />
      <div class="ms-11">
        {answers.value?.map((answer) => (
          <CommentText key={answer.id} comment={answer} onTap={() => offer(answer)} />
        ))}
        {!answers.value && count > 0 && (
          <button type="button" class="touch-target font-semibold text-link text-xs" onClick={() => showAnswers().catch(showRequestError)}>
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
          <NamesInText text={content} />
        </span>
      </button>
    </div>
  );
}
