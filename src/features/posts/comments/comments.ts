import { mentionedPeople, mentionPlainText } from '#core/mentions';
import { unaryCall } from '#core/rpc';
import type { SortType } from '#proto/ugc/comments_pb';
import type { CommentInfo, LoadMore } from '#proto/ugc/post_pb';
import { Ugc } from '#proto/ugc/ugc_pb';
import { createPagedList } from '#ui/pagedList';
import { changeStatistics, type Post } from '../post';

/** The comments under a post in one order. */
export const createComments = (post: Post, sortType: SortType) =>
  createPagedList<CommentInfo, LoadMore>({
    async load(loadMore) {
      const answer = await unaryCall(Ugc.method.batchGetCommentByPostId, { postId: post.peek().id, loadMore, sortType });
      return { items: answer.comments, next: answer.loadMore };
    },
    keyOf: (comment) => comment.id,
  });
export async function writeComment(post: Post, content: string, replyTo?: CommentInfo): Promise<CommentInfo | undefined> {
  const { commentInfo } = await unaryCall(Ugc.method.createComment, {
    postId: post.peek().id,
    content,
    displayContent: mentionPlainText(content),
    atUids: mentionedPeople(content),
    parentId: replyTo?.parentId || replyTo?.id,
    replyToId: replyTo?.id,
    replyToUid: replyTo?.creator?.uid,
  });
  changeStatistics(post, ({ commentCount }) => ({ commentCount: commentCount + 1 }));
  return commentInfo;
}

export async function deleteComment(post: Post, comment: CommentInfo): Promise<void> {
  await unaryCall(Ugc.method.deleteComment, { commentId: comment.id });
  const gone = 1 + (comment.statistics?.commentCount ?? 0);
  changeStatistics(post, ({ commentCount }) => ({ commentCount: Math.max(0, commentCount - gone) }));
}

export async function loadAnswers(commentId: bigint): Promise<readonly CommentInfo[]> {
  const { comments } = await unaryCall(Ugc.method.getCommentAndSecondLevelCommentByCommentId, { commentId, loadMore: { count: 100 } });
  return comments.filter(({ id }) => id !== commentId);
}
