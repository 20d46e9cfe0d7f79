/*
 * Loads, writes, likes and deletes comments through calls to `Ugc`. Comments have two levels: they
 * arrive as flat lists, and `parentId` tells which answers belong to which comment. Writing and
 * deleting change the count in the shared post signal, but only after the call, so an error that
 * is passed on leaves it alone. A like changes nothing in place and returns a new comment for the
 * caller to use.
 */
import { create } from '@bufbuild/protobuf';
import { mentionedPeople, mentionPlainText } from '#core/mentions';
import { errorCodeText, unaryCall } from '#core/rpc';
import type { GetCommentAndSecondLevelCommentByCommentIdResponse as Page, SortType } from '#proto/ugc/comments_pb';
import { Attitude, CommentType } from '#proto/ugc/enums_pb';
import { type CommentInfo, type LoadMore, LoadMoreSchema } from '#proto/ugc/post_pb';
import { StatisticsSchema } from '#proto/ugc/statistics_pb';
import { Ugc } from '#proto/ugc/ugc_pb';
import { createPagedList } from '#ui/lists/pagedList';
import { aboutPost, Behavior, changeStatistics, type Post, tellInterest } from '../post';

/** A comment with those of its answers that are known */
export interface Thread {
  readonly comment: CommentInfo;
  readonly answers: readonly CommentInfo[];
}

/** The comments under a post in one order, each with its first answers. The one that somebody came for stands first, with all. */
export const createComments = (post: Post, sortType: SortType, soughtId = 0n) =>
  createPagedList<Thread, LoadMore>({
    async load(loadMore) {
      // The two requests run side by side. The sought thread is asked for only with the first
      // page, when there is no `loadMore`, and a `soughtId` of 0 means that nobody came for a
      // particular comment.
      const [{ comments, loadMore: next }, sought] = await Promise.all([
        unaryCall(Ugc.method.batchGetCommentByPostId, { postId: post.peek().id, loadMore, sortType }),
        soughtId && !loadMore ? loadThread(soughtId) : undefined,
      ]);
      // An entry without `parentId` is a comment of the first level, and its answers are picked
      // from the same page. The sought one is left out of every page, since it would otherwise
      // appear twice under the same key.
      const threads = comments
        .filter(({ id, parentId }) => !parentId && id !== soughtId)
        .map((comment) => ({ comment, answers: comments.filter(({ parentId }) => parentId === comment.id) }));
      return { items: sought ? [sought, ...threads] : threads, next };
    },
    keyOf: ({ comment }) => comment.id,
  });

export async function writeComment(post: Post, content: string, replyTo?: CommentInfo): Promise<CommentInfo | undefined> {
  const postId = post.peek().id;
  // An answer to an answer goes under the same first-level comment, so threads never get deeper
  // than two levels. Answering comment 5, which has no parent, sends parent 5; answering 8, whose
  // parent is 5, sends parent 5 and `replyToId` 8. A comment of the first level names the post as
  // its parent.
  const comment = {
    postId,
    content,
    displayContent: mentionPlainText(content),
    atUids: mentionedPeople(content),
    commentType: replyTo ? CommentType.COMMENT_TYPE_SECOND_LEVEL_COMMENT : CommentType.COMMENT_TYPE_FIRST_LEVEL_COMMENT,
    parentId: replyTo ? replyTo.parentId || replyTo.id : postId,
    replyToId: replyTo?.id,
    replyToUid: replyTo?.creator?.uid,
  };
  const { commentInfo } = await aboutPost(postId, unaryCall(Ugc.method.createComment, comment, { once: true }));
  changeStatistics(post, ({ commentCount }) => ({ commentCount: commentCount + 1 }));
  tellInterest(post, Behavior.COMMENT, commentInfo?.id);
  return commentInfo;
}

/** Likes a comment or takes that back, and gives the comment as it is then. */
export async function toggleCommentLike(comment: CommentInfo): Promise<CommentInfo> {
  // A comment that came without statistics starts from the defaults, with a count of 0.
  const statistics = comment.statistics ?? create(StatisticsSchema);
  const likes = statistics.attitude !== Attitude.LIKE;
  const object = { target: { case: 'commentId', value: comment.id } } as const;
  await (likes
    ? unaryCall(Ugc.method.expressAttitude, { object, attitude: Attitude.LIKE })
    : unaryCall(Ugc.method.unsetAttitude, { object }));
  // A count of 3 becomes 4 or 2. The lower bound matters when the count is already 0 and a like is
  // taken back.
  const attitudeCount = Math.max(0, statistics.attitudeCount + (likes ? 1 : -1));
  return { ...comment, statistics: { ...statistics, attitudeCount, attitude: likes ? Attitude.LIKE : Attitude.ATTITUDE_UNDEFINED } };
}

/** One that the post's writer, or another device, has deleted before is gone all the same. */
export async function deleteComment(post: Post, comment: CommentInfo): Promise<void> {
  await unaryCall(Ugc.method.deleteComment, { commentId: comment.id }).catch((error) => {
    if (errorCodeText(error) !== 'COMMENT_NOT_FOUND') throw error;
  });
  // The answers go with their comment: one with 3 answers takes a post from 10 to 6.
  const gone = 1 + (comment.statistics?.commentCount ?? 0);
  changeStatistics(post, ({ commentCount }) => ({ commentCount: Math.max(0, commentCount - gone) }));
}

/** A comment with all answers to it; nothing once it is deleted. */
export async function loadThread(commentId: bigint): Promise<Thread | undefined> {
  const found: CommentInfo[] = [];
  // Each round asks with the `loadMore` of the round before, and an answer without one ends the
  // loop.
  let next: LoadMore | undefined = create(LoadMoreSchema, { count: 100 });
  while (next) {
    const { comments, loadMore }: Page = await unaryCall(Ugc.method.getCommentAndSecondLevelCommentByCommentId, {
      commentId,
      loadMore: next,
    });
    found.push(...comments);
    next = loadMore;
  }
  const [comment, ...answers] = found;
  // The comment is expected first, before its answers. An empty list, or one that starts with
  // another entry, gives undefined, so answers are never shown under the wrong comment.
  return comment?.id === commentId ? { comment, answers } : undefined;
}
