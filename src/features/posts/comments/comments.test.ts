/*
 * Runs the comment functions against a connected service, with a person signed in and a new post
 * in each test. Posts and answers are made by direct calls, so that only the functions under test
 * touch the post's signal.
 */
import { signal } from '@preact/signals';
import { expect, test } from 'vitest';
import { startSession } from '#core/session';
import { Ugc } from '#proto/ugc/ugc_pb';
import { signedInPerson } from '#server/testing';
import { connectToService } from '#testing';
import { deleteComment, loadThread, writeComment } from './comments';

const service = await connectToService();

test('all answers to a comment can be read, however many there are', async () => {
  const { uid, token, calls } = signedInPerson(service, {}, { calls: Ugc });
  startSession(uid, token);
  const { postInfo } = await calls.createPost({ content: 'Tea or coffee?' });
  const commentInfo = await writeComment(signal(postInfo!), 'Tea');
  const answer = { postId: postInfo!.id, parentId: commentInfo!.id, replyToId: commentInfo!.id };
  // With the comment itself these are 121 entries, more than the 100 that `loadThread` asks for at
  // a time, so it has to follow `loadMore` to reach the answer `119`.
  for (let n = 0; n < 120; n++) await calls.createComment({ ...answer, content: `${n}` });
  const { comment, answers } = (await loadThread(commentInfo!.id))!;
  expect([comment.content, answers.length, answers.at(-1)?.content]).toEqual(['Tea', 120, '119']);
  expect(await loadThread(999_999n)).toBeUndefined();
});

test('who deletes a comment that somebody else has deleted first finds it gone', async () => {
  const { uid, token, calls } = signedInPerson(service, {}, { calls: Ugc });
  startSession(uid, token);
  const post = signal((await calls.createPost({ content: 'Tea or coffee?' })).postInfo!);
  const comment = (await writeComment(post, 'Tea'))!;
  // This goes past the post's signal, whose count still includes the comment. The second deletion
  // then fails with the error that `deleteComment` lets pass, and the count must sink all the
  // same.
  await calls.deleteComment({ commentId: comment.id });
  await deleteComment(post, comment);
  expect(post.value.statistics?.commentCount).toBe(0);
});
