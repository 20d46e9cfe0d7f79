/*
 * Draws a comment with its answers and turns taps on them into likes, replies and deletions. The
 * row doesn't hold the thread as state: each change goes up through onChange, and the parent
 * renders it again with the new one. Replying and asking for more load the thread anew, while a
 * like or a deletion first alters the one at hand. Those two wait for something before they do so,
 * which is why they build on latest.current and not on the thread of the tap.
 */
import { useRef } from 'preact/hooks';
import { openPage } from '#core/pages';
import { currentUserId } from '#core/session';
import { UserAvatar } from '#features/people/UserAvatar';
import { lookupMessage } from '#l10n';
import { Attitude } from '#proto/ugc/enums_pb';
import type { CommentInfo } from '#proto/ugc/post_pb';
import { showActionSheet, showRequestError, showTwoButtonDialog } from '#ui/overlay';
import { Picture } from '#ui/pictures/Picture';
import { usePress } from '#ui/press/press';
import { TapGuard } from '#ui/press/TapGuard';
import { formatFeedCount } from '#ui/tell/compactNumber';
import { GameChip } from '../GameChips';
import { NamesInText } from '../NamesInText';
import type { Post } from '../post';
import { writtenText } from '../timeText';
import { commentOnPost } from './commentInput';
import { deleteComment, loadThread, type Thread, toggleCommentLike } from './comments';

interface CommentRowProps {
  post: Post;
  thread: Thread;
  /** Told what the thread is like now, and nothing once it is deleted */
  onChange: (thread?: Thread) => void;
}

/** A comment with its first answers; all others come when they are asked for. */
export function CommentRow({ post, thread, onChange }: CommentRowProps) {
  const { comment, answers } = thread;
  // Written at each render, so that a function still waiting from an earlier render reads the
  // newest thread here. Its own closure would give it the old one.
  const latest = useRef(thread);
  latest.current = thread;
  // With 2 answers at hand and a count of 5, the link to more is shown. Missing statistics give 0
  // and no link.
  const count = comment.statistics?.commentCount ?? 0;
  const me = currentUserId.value;

  // Replaces the comment and its answers together. A failure is left to whoever calls it.
  const showAnswers = async () => onChange(await loadThread(comment.id));

  // What was liked may be the comment or one of its answers, so swap goes over both and exchanges
  // the one with the same id.
  async function like(one: CommentInfo) {
    const next = await toggleCommentLike(one);
    const swap = (each: CommentInfo) => (each.id === one.id ? next : each);
    // Another may have been liked, or answers have come, since the tap.
    onChange({ comment: swap(latest.current.comment), answers: latest.current.answers.map(swap) });
  }

  // Loads only if a comment was really made. An error in loading is shown, but the reply has been
  // sent by then.
  async function reply(to: CommentInfo) {
    if (await commentOnPost(post, to)) await showAnswers().catch(showRequestError);
  }

  // The deletion itself runs as the dialog's onConfirm; what follows here only brings the screen
  // up to date. Without its first comment the whole thread goes, told by onChange with no
  // argument. An answer is taken out at once, and the loading after it renews the count and the
  // other answers.
  async function remove(one: CommentInfo) {
    const question = { message: lookupMessage('ugc_alert_delete_comment'), danger: true, onConfirm: () => deleteComment(post, one) };
    if (!(await showTwoButtonDialog(question))) return;
    if (one.id === comment.id) return onChange();
    onChange({ ...latest.current, answers: latest.current.answers.filter(({ id }) => id !== one.id) });
    await showAnswers().catch(() => {}); // it is deleted all the same
  }

  // Replying is offered to everybody. One's own comment adds deleting, somebody else's adds
  // reporting, and somebody else's below one's own post adds both.
  const offer = (one: CommentInfo) => {
    const isMine = one.creator?.uid === me;
    void showActionSheet(
      [
        { label: lookupMessage('ugc_post_comment_reply_to'), action: () => reply(one) },
        ...(isMine
          ? []
          : [{ label: lookupMessage('my_report'), action: () => void openPage('myReport', { targetId: one.id, reportType: 'comment' }) }]),
        ...(isMine || post.value.creator?.uid === me
          ? [{ label: lookupMessage('ugc_comment_delete'), action: () => remove(one), danger: true }]
          : []),
      ],
      { label: 'post_comment' },
    );
  };

  return (
    <div class="border-divider border-b px-4 py-3">
      <CommentText comment={comment} onTap={() => offer(comment)} onLike={() => like(comment)} />
      <div class="ms-11">
        {answers.map((answer) => (
          <CommentText key={answer.id} comment={answer} onTap={() => offer(answer)} onLike={() => like(answer)} />
        ))}
        {answers.length < count && (
          <TapGuard class="touch-target font-semibold text-link text-xs" onTap={showAnswers}>
            {lookupMessage('ugc_post_comment_more', { count })}
          </TapGuard>
        )}
      </div>
    </div>
  );
}

interface CommentTextProps {
  comment: CommentInfo;
  onTap: () => void;
  onLike: () => Promise<void>;
}

function CommentText({ comment: { creator, tag, replyToUser, content, createAt, statistics }, onTap, onLike }: CommentTextProps) {
  // Stands before the early return, because hooks have to run in the same order at each render.
  const { press: like } = usePress(onLike);
  if (!creator) return null;
  const isLiked = statistics?.attitude === Attitude.LIKE;
  const likes = formatFeedCount(statistics?.attitudeCount ?? 0);
  // The button with the text spreads over the whole relative box through its before: layer, so a
  // tap beside the words or on the name counts too. The chip lies above that layer by z-1 to keep
  // its own taps, and isolate keeps this stacking inside the box.
  return (
    <div class="flex gap-3 py-1">
      <button type="button" class="self-start" aria-label={creator.nickname} onClick={() => void openPage('myHome', { uid: creator.uid })}>
        <UserAvatar uid={creator.uid} size={32} />
      </button>
      <div class="relative isolate min-w-0 flex-1">
        <span class="flex items-center gap-2 text-ink-quiet text-xs">
          <bdi class="truncate">{creator.nickname}</bdi>
          {tag && (
            <span class="relative z-1">
              <GameChip card={tag} uid={creator.uid} />
            </span>
          )}
        </span>
        <button type="button" class="block w-full text-start before:absolute before:inset-0" onClick={onTap}>
          <span dir="auto" class="block w-fit whitespace-pre-wrap break-words text-sm">
            {replyToUser && <span class="text-link">@{replyToUser.nickname} </span>}
            <NamesInText text={content} />
          </span>
          <span class="text-2xs text-ink-quiet">{writtenText(Number(createAt))}</span>
        </button>
      </div>
      <button
        type="button"
        aria-label={`${lookupMessage('post_like')} ${likes}`.trim()}
        aria-pressed={isLiked}
        class="pressable flex min-h-11 min-w-9 items-center justify-end gap-1 self-start text-ink-quiet text-xs tabular-nums"
        onClick={like}
      >
        {likes}
        <Picture name={isLiked ? 'assets/ugc/ic_24_post_like.webp' : 'assets/ugc/like_normal.webp'} class="size-4.5" />
      </button>
    </div>
  );
}
