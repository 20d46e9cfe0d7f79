/*
 * Runs the real feeds against a service for tests, with two ways of causing change: writing
 * straight to the service, as if somebody else had acted, and posting the app's own events, as if
 * this person had. Each test signs in fresh people and starts a session before it loads anything.
 * Results that arrive by push, by event or by an unawaited write are polled with until, while
 * those that follow an awaited refresh or a posted event are checked at once.
 */
import { expect, test } from 'vitest';
import { postEvent } from '#core/events';
import { keepPersonalPush } from '#core/push/pushStream';
import { unaryCall } from '#core/rpc';
import { interceptors } from '#core/rpc/interceptors';
import { appScope, sessionScope, startSession } from '#core/session';
import { Relation, relationChanged } from '#features/contacts';
import { Ugc } from '#proto/ugc/ugc_pb';
import { setFollow } from '#server/contacts/follows';
import { createPost } from '#server/posts/posts';
import { signedInPerson } from '#server/testing';
import { connectToService, until } from '#testing';
import { postCreated } from '../post';
import { createFollowFeed, createTimeline, loadTopics } from './feeds';
import { isFollowedNew, keepFollowedNews } from './followedNews';
import { hidePost } from './hiddenPosts';

const service = await connectToService();

test('whom one begins to follow is there among those one follows', async () => {
  const [me, ben] = [signedInPerson(service), signedInPerson(service)];
  startSession(me.uid, me.token);
  createPost(service, { uid: ben.uid, content: 'Good morning' });
  const feed = createFollowFeed(appScope);
  await feed.refresh();
  expect(feed.items.value).toEqual([]);
  setFollow(service, me.uid, ben.uid);
  postEvent(relationChanged, { uid: ben.uid, before: Relation.RELATION_UNDEFINED, relation: Relation.FOLLOWING });
  await until(() => expect(feed.items.value).toHaveLength(1));
  // The same post is announced again although it is in the list already. The feed takes out the
  // old entry before it puts the new one on top, so the length stays 1.
  postEvent(postCreated, feed.items.value[0]!.value);
  expect(feed.items.value).toHaveLength(1);
});

test('a post of somebody whom one follows is new until one has looked', async () => {
  const [me, ben] = [signedInPerson(service), signedInPerson(service)];
  setFollow(service, me.uid, ben.uid);
  createPost(service, { uid: ben.uid, content: 'Good morning' });
  startSession(me.uid, me.token);
  keepPersonalPush(sessionScope());
  keepFollowedNews(sessionScope());
  await until(() => expect(isFollowedNew.value).toBe(true));
  // Loading the first page marks what it holds as seen, which turns the sign off again.
  await createFollowFeed(sessionScope()).refresh();
  expect(isFollowedNew.value).toBe(false);
  createPost(service, { uid: ben.uid, content: 'Good night' });
  await until(() => expect(isFollowedNew.value).toBe(true));
});

test('what is written while a list of posts loads stands in it', async () => {
  const { uid, token } = signedInPerson(service);
  startSession(uid, token);
  const feed = createTimeline(uid, appScope);
  // Creates the post after the service has answered but before the feed gets that answer, so the
  // first answer can't hold it. The interceptor takes itself out first, or the getPostById call
  // inside would run into it again.
  interceptors.unshift(async (_call, next) => {
    interceptors.shift();
    const answer = await next();
    const { post } = await unaryCall(Ugc.method.getPostById, { id: createPost(service, { uid, content: 'Just now' }) });
    postEvent(postCreated, post!);
    return answer;
  });
  await feed.refresh();
  expect(feed.items.value.map((written) => written.value.content)).toEqual(['Just now']);
});

test('a post that somebody has hidden is not the best of its topic for them', async () => {
  const { uid, token } = signedInPerson(service);
  startSession(uid, token);
  const id = createPost(service, { uid, content: 'Green', topic: 'Tea' });
  const best = async () => (await loadTopics(0n)).find(({ name }) => name === 'Tea')?.post?.id;
  expect(await best()).toBe(id);
  hidePost(id);
  // hidePost doesn't wait for its write to the store, so the first look may still find the post.
  await until(async () => expect(await best()).toBeUndefined());
});
