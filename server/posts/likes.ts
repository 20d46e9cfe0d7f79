/*
 * Adds and removes likes of posts and comments. A like is stored after the checks, and then the
 * writer is told; taking one back only sends the writer new counts.
 */
import { Code } from '@connectrpc/connect';
import type { InteractiveObject } from '#proto/ugc/post_pb';
import { Ugc } from '#proto/ugc/ugc_pb';
import { callerOf } from '#server/base/caller';
import { refusal } from '#server/base/refusal';
import type { Router, Service } from '#server/base/service';
import { needNoBlock } from '#server/contacts/follows';
import { tellCounts, tellLiked } from './interactions';
import { needPost } from './sight';

export function like(service: Service, uid: bigint, postId: bigint): void {
  const writer = needPost(service, postId, uid);
  // A repeated like changes nothing and keeps the time of the first.
  service.database.run('INSERT INTO post_like (post_id, uid, at) VALUES (?, ?, ?) ON CONFLICT DO NOTHING', [postId, uid, service.now()]);
  tellLiked(service, writer, { actor: uid, postId });
}

/**
 * The comment's writer may be somebody other than the post's, so both the post and a block between
 * these two are checked.
 */
export function likeComment(service: Service, uid: bigint, commentId: bigint): void {
  const comment = service.database.get<{ uid: bigint; post_id: bigint; parent_id: bigint | null }>(
    'SELECT uid, post_id, parent_id FROM comment WHERE id = ?',
    [commentId],
  );
  if (!comment) throw refusal(Code.NotFound, 'COMMENT_NOT_FOUND', 'This comment was deleted');
  needPost(service, comment.post_id, uid);
  needNoBlock(service, uid, comment.uid);
  service.database.run('INSERT INTO comment_like VALUES (?, ?, ?) ON CONFLICT DO NOTHING', [commentId, uid, service.now()]);
  // Null must become undefined here, or tell wouldn't fall back to the comment itself as the place
  // its link leads to.
  tellLiked(service, comment.uid, { actor: uid, postId: comment.post_id, commentId, threadId: comment.parent_id ?? undefined });
}

export function routes(router: Router, service: Service) {
  const { database } = service;

  // A request without an object ends in the refusal below instead of failing here.
  router.rpc(Ugc.method.expressAttitude, ({ object: { target } = {} as InteractiveObject }, context) => {
    const uid = callerOf(context);
    if (target?.case === 'postId') like(service, uid, target.value);
    else if (target?.case === 'commentId') likeComment(service, uid, target.value);
    else throw refusal(Code.InvalidArgument, 'POST_NOT_FOUND', 'Only posts and comments can be liked');
    return {};
  });

  router.rpc(Ugc.method.unsetAttitude, ({ object }, context) => {
    const { case: kind, value: id } = object?.target ?? {};
    if (!kind) return {};
    // Table and column names can't be bound as parameters, so they come from these two fixed sets.
    const [table, column, likes] = kind === 'postId' ? ['post', 'post_id', 'post_like'] : ['comment', 'comment_id', 'comment_like'];
    database.run(`DELETE FROM ${likes} WHERE ${column} = ? AND uid = ?`, [id, callerOf(context)]);
    const written = database.get<{ uid: bigint }>(`SELECT uid FROM ${table} WHERE id = ?`, [id]);
    // The notice of the like stays stored, but stillConcerns no longer counts it once the like is
    // gone. So the like must be deleted before the counts are sent.
    if (written) tellCounts(service, written.uid);
    return {};
  });
}
