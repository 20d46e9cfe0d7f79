import type { MessageInitShape } from '@bufbuild/protobuf';
import { Code } from '@connectrpc/connect';
import { mentionPlainText } from '#core/mentions';
import { PushType } from '#proto/offline_push/offline_push_pb';
import { SortType } from '#proto/ugc/comments_pb';
import { CommentType } from '#proto/ugc/enums_pb';
import type { CommentInfoSchema, InteractiveObject, LoadMore } from '#proto/ugc/post_pb';
import { Ugc } from '#proto/ugc/ugc_pb';
import { callerOf } from '#server/caller';
import { blocks } from '#server/contacts/follows';
import { notify } from '#server/notices';
import { LATEST, page, startOf } from '#server/paging';
import { peopleByUid } from '#server/profile/people';
import { refusal } from '#server/refusal';
import type { Router, Service } from '#server/service';

const COMMENTS_PER_PAGE = 20;
const LONGEST_COMMENT = 500;

interface Comment {
  id: bigint;
  post_id: bigint;
  parent_id: bigint | null;
  uid: bigint;
  reply_to_uid: bigint | null;
  content: string;
  created_at: bigint;
  answers: bigint;
}

export function routes(router: Router, service: Service) {
  const { database } = service;
  const columns = 'comment.*, (SELECT count(*) FROM comment AS answer WHERE answer.parent_id = comment.id) AS answers';

  function commentInfosOf(rows: readonly Comment[]): MessageInitShape<typeof CommentInfoSchema>[] {
    const uids = rows.flatMap((row) => [row.uid, row.reply_to_uid ?? row.uid]);
    const people = peopleByUid(service, uids, (uid) => uid);
    return rows.map((row) => ({
      id: row.id,
      postId: row.post_id,
      parentId: row.parent_id ?? 0n,
      content: row.content,
      creator: people.get(row.uid),
      replyToUser: row.reply_to_uid ? people.get(row.reply_to_uid) : undefined,
      createAt: row.created_at,
      type: row.parent_id ? CommentType.COMMENT_TYPE_SECOND_LEVEL_COMMENT : CommentType.COMMENT_TYPE_FIRST_LEVEL_COMMENT,
      statistics: { commentCount: Number(row.answers) },
    }));
  }

  const pageOf = (rows: Comment[], size: number, position: (row: Comment) => bigint) => {
    const { rows: shown, loadMore: token } = page(rows, size, position);
    return { comments: commentInfosOf(shown), loadMore: token.length ? { token, count: size } : undefined };
  };
  const sizeOf = (loadMore?: LoadMore) => Math.min(loadMore?.count || COMMENTS_PER_PAGE, 100);
  const cursorOf = (loadMore?: LoadMore) => loadMore?.token ?? new Uint8Array();

  function needPost(postId: bigint, uid: bigint) {
    const post = database.get<{ uid: bigint }>('SELECT uid FROM post WHERE id = ?', [postId]);
    if (!post) throw refusal(Code.NotFound, 'POST_NOT_FOUND', 'This post was deleted');
    if (blocks(service, post.uid, uid)) throw refusal(Code.PermissionDenied, 'NO_PERMISSION', 'You can’t answer this post');
    return post;
  }

  router.rpc(Ugc.method.createComment, ({ content, postId, parentId, replyToUid }, context) => {
    const uid = callerOf(context);
    const text = content.trim();
    if (!text) throw refusal(Code.InvalidArgument, 'EMPTY_COMMENT', 'There is nothing to post');
    if (text.length > LONGEST_COMMENT) {
      throw refusal(Code.InvalidArgument, 'COMMENT_TOO_LONG', `A comment has at most ${LONGEST_COMMENT} letters`);
    }
    const post = needPost(postId, uid);
    const parent = parentId
      ? database.get<{ post_id: bigint; uid: bigint }>('SELECT post_id, uid FROM comment WHERE id = ?', [parentId])
      : undefined;
    if (parentId && (!parent || parent.post_id !== postId)) {
      throw refusal(Code.NotFound, 'COMMENT_NOT_FOUND', 'This comment was deleted');
    }
    const stored = database.get<Comment>(
      `INSERT INTO comment (post_id, parent_id, uid, reply_to_uid, content, created_at) VALUES (?, ?, ?, ?, ?, ?) RETURNING *, 0 AS answers`,
      [postId, parentId || null, uid, replyToUid || null, text, service.now()],
    )!;
    const notice = { type: PushType.PUSH_TYPE_INTERACTIVE_COMMENT, by: uid, text: () => `💬 ${mentionPlainText(text)}` };
    const answered = replyToUid || parent?.uid;
    for (const other of new Set([post.uid, answered ?? post.uid]))
      notify(service, other, { ...notice, link: `ombrel://ugcPost?postId=${postId}` });
    return { commentInfo: commentInfosOf([stored])[0] };
  });

  router.rpc(Ugc.method.deleteComment, ({ commentId }, context) => {
    const mine = 'uid = ?2 OR post_id IN (SELECT id FROM post WHERE uid = ?2)';
    if (!database.run(`DELETE FROM comment WHERE id = ?1 AND (${mine})`, [commentId, callerOf(context)])) {
      throw refusal(Code.PermissionDenied, 'NO_PERMISSION', 'Only its writer can delete a comment');
    }
    return {};
  });

  router.rpc(Ugc.method.batchGetCommentByPostId, ({ postId, loadMore, sortType }, context) => {
    callerOf(context);
    const size = sizeOf(loadMore);
    const first = 'post_id = ? AND parent_id IS NULL';
    if (sortType === SortType.HOT) {
      const skipped = startOf(cursorOf(loadMore), 0n);
      const rows = database.all<Comment>(`SELECT ${columns} FROM comment WHERE ${first} ORDER BY answers DESC, id DESC LIMIT ? OFFSET ?`, [
        postId,
        size + 1,
        skipped,
      ]);
      return pageOf(rows, size, () => skipped + BigInt(size));
    }
    const rows = database.all<Comment>(`SELECT ${columns} FROM comment WHERE ${first} AND id < ? ORDER BY id DESC LIMIT ?`, [
      postId,
      startOf(cursorOf(loadMore), LATEST),
      size + 1,
    ]);
    return pageOf(rows, size, ({ id }) => id);
  });

  router.rpc(Ugc.method.getCommentAndSecondLevelCommentByCommentId, ({ commentId, loadMore }, context) => {
    callerOf(context);
    const size = sizeOf(loadMore);
    const rows = database.all<Comment>(
      `SELECT ${columns} FROM comment WHERE (id = ?1 OR parent_id = ?1) AND id > ?2 ORDER BY id LIMIT ?3`,
      [commentId, startOf(cursorOf(loadMore), 0n), size + 1],
    );
    return pageOf(rows, size, ({ id }) => id);
  });

  const likedPost = (object: InteractiveObject | undefined) => {
    if (object?.target.case !== 'postId') throw refusal(Code.InvalidArgument, 'POST_NOT_FOUND', 'Only posts can be liked');
    return object.target.value;
  };
  router.rpc(Ugc.method.expressAttitude, ({ object }, context) => {
    const uid = callerOf(context);
    const postId = likedPost(object);
    needPost(postId, uid);
    database.run('INSERT INTO post_like (post_id, uid, at) VALUES (?, ?, ?) ON CONFLICT DO NOTHING', [postId, uid, service.now()]);
    return {};
  });
  router.rpc(Ugc.method.unsetAttitude, ({ object }, context) => {
    database.run('DELETE FROM post_like WHERE post_id = ? AND uid = ?', [likedPost(object), callerOf(context)]);
    return {};
  });

  router.rpc(Ugc.method.incPostShareCount, ({ id }, context) => {
    callerOf(context);
    database.run('UPDATE post SET shares = shares + 1 WHERE id = ?', [id]);
    return {};
  });
}
