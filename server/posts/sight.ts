import { Code } from '@connectrpc/connect';
import { refusal } from '#server/base/refusal';
import type { Service } from '#server/base/service';
import { blocks } from '#server/contacts/follows';

// What two people write is not for each other once one has blocked the other. In these conditions the reader is ?1.

export const isReadable = 'post.uid NOT IN (SELECT other FROM apart WHERE uid = ?1)';

/** Neither by nor under somebody between whom and the reader there is a block. */
export const isCommentReadable = `comment.uid NOT IN (SELECT other FROM apart WHERE uid = ?1)
  AND coalesce((SELECT parent.uid FROM comment AS parent WHERE parent.id = comment.parent_id), 0) NOT IN (SELECT other FROM apart WHERE uid = ?1)`;

/** The writer of a post that somebody may read and answer. */
export function needPost(service: Service, postId: bigint, reader: bigint): bigint {
  const post = service.database.get<{ uid: bigint }>('SELECT uid FROM post WHERE id = ?', [postId]);
  if (!post) throw refusal(Code.NotFound, 'POST_NOT_FOUND', 'This post was deleted');
  if (blocks(service, post.uid, reader)) throw refusal(Code.PermissionDenied, 'NO_PERMISSION', 'You can’t see this post');
  if (blocks(service, reader, post.uid)) throw refusal(Code.FailedPrecondition, 'BLOCK', 'You have blocked this person');
  return post.uid;
}
