import { expect, test } from 'vitest';
import { startSession } from '#core/session';
import { createPost } from '#server/posts/posts';
import { signedInPerson } from '#server/testing';
import { connectToService, until } from '#testing';
import { loadTopics } from './feeds';
import { hidePost } from './hiddenPosts';

const service = await connectToService();

test('a post that somebody has hidden is not the best of its topic for them', async () => {
  const { uid, token } = signedInPerson(service);
  startSession(uid, token);
  const id = createPost(service, { uid, content: 'Green', topic: 'Tea' });
  const best = async () => (await loadTopics()).find(({ name }) => name === 'Tea')?.post?.id;
  expect(await best()).toBe(id);
  hidePost(id);
  await until(async () => expect(await best()).toBeUndefined());
});
