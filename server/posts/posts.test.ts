/*
 * Drives the service through its rpc clients and checks what each person gets to see of posts,
 * topics, comments, likes and news. The tests share one service, so the feed for everybody may
 * hold what another test wrote. Each test therefore signs in people of its own, and exact counts
 * rest on topics and posts that it made itself. Records and tags, which the tests need only as a
 * starting point, are saved directly instead of through an rpc.
 */
import { ConnectError } from '@connectrpc/connect';
import { expect, test } from 'vitest';
import { mentionTag } from '#core/mentions';
import { MsgType } from '#proto/core/enums_pb';
import { Friendship } from '#proto/friendship/friendship_pb';
import { SortType } from '#proto/ugc/comments_pb';
import { Attitude, PostLabel } from '#proto/ugc/enums_pb';
import { Feeds, InteractType, ReadStatus, Sort } from '#proto/ugc/feeds/feeds_pb';
import { Ugc } from '#proto/ugc/ugc_pb';
import { refusalText } from '#server/base/refusal';
import { saveRecord } from '#server/profile/gameRecords';
import { saveTags } from '#server/profile/tags';
import { callAs, signedInPerson, useService } from '#server/testing';

const service = await useService();
const signIn = () => callAs(service, Ugc, signedInPerson(service).token);
/**
 * Three clients under one sign-in, for tests that also read feeds or follow and block; `signIn` is
 * enough where posts alone matter.
 */
const newPerson = () => signedInPerson(service, {}, { posts: Ugc, feeds: Feeds, friends: Friendship });

test('what stands behind a mentioned name does not count as text', async () => {
  const { createPost } = signIn();
  // The limit of 2000 applies to the text with each tag reduced to its plain name, so sixty
  // mentions fit, while 2001 bare letters are one too many.
  const names = Array.from({ length: 60 }, (_, index) => mentionTag(BigInt(index), 'Mia')).join(' ');
  expect((await createPost({ content: names })).postInfo?.content).toBe(names);
  await expect(createPost({ content: 'a'.repeat(2001) })).rejects.toThrow('at most');
});

test('whoever writes too much reads so in their own language', async () => {
  const { createPost, createComment } = signIn();
  const postId = (await createPost({ content: 'Tea?' })).postInfo!.id;
  // Posts take 2000 letters and comments 200, so each text is one letter over its own limit. The
  // `catch` turns the rejection into a value, from which the refusal is then put into Spanish.
  for (const tooLong of [createPost({ content: 'a'.repeat(2001) }), createComment({ postId, content: 'a'.repeat(201) })])
    expect(refusalText(ConnectError.from(await tooLong.catch((error) => error)), 'es')).toContain('como máximo');
});

test('a post tells where it was written, as long as that can be a place', async () => {
  const { createPost, getPostById } = signIn();
  const { postInfo } = await createPost({ content: 'Hot here', placemark: [{ cityName: 'Jakarta' }] });
  expect((await getPostById({ id: postInfo!.id })).post?.placemark?.cityName).toBe('Jakarta');
  // The place is measured as it is encoded, with all its fields: 2000 letters of street go beyond
  // the 1000 bytes allowed.
  await expect(createPost({ content: 'Hot here', placemark: [{ thoroughfare: 'x'.repeat(2000) }] })).rejects.toThrow('no place');
});

test('who writes finds their own post among those of the people whom they follow', async () => {
  const [ana, ben, mia] = [newPerson(), newPerson(), newPerson()];
  await ana.friends.follow({ toUid: ben.uid });
  // Written one after the other, so that the order is certain: Ana's post is the newest and comes
  // first, then Ben's. Mia's lies between them in time and must be missing, because Ana doesn't
  // follow her.
  for (const writer of [ben, mia, ana]) await writer.posts.createPost({ content: `By ${writer.uid}` });
  const { feeds } = await ana.feeds.getUserFollowing({});
  const written = feeds.map(({ content }) => content.case === 'post' && content.value.post?.content);
  expect(written).toEqual([`By ${ana.uid}`, `By ${ben.uid}`]);
});

test('only who has proven their power can post it as such', async () => {
  const ana = newPerson();
  const post = async () => (await ana.posts.createPost({ content: '2000!', postLabel: PostLabel.POST_LABEL_POWERED })).postInfo?.postLabel;
  // Without a record the post is still accepted; only the label is left off.
  expect(await post()).toBe(PostLabel.POST_LABEL_UNDEFINED);
  saveTags(service, ana.uid, 'mobile_legends', { rank: ['rank_epic'] });
  // The cast lets the record consist of its power alone, which is the one value that decides about
  // the label.
  saveRecord(service, ana.uid, 'mobile_legends', { power: 2000 } as Parameters<typeof saveRecord>[3]);
  expect(await post()).toBe(PostLabel.POST_LABEL_POWERED);
});

test('topics come with who has to do with them, and their best post', async () => {
  const [ana, ben] = [signIn(), signIn()];
  const write = (content: string) => ana.createPost({ content, topic: { case: 'topicName', value: 'Tea' } });
  // Both posts are written in turn, but only the first is kept. "Green" is thus the older one, and
  // needs the like to come before "Black".
  const [best] = [(await write('Green')).postInfo!, await write('Black')];
  await ben.expressAttitude({ object: { target: { case: 'postId', value: best.id } }, attitude: Attitude.LIKE });
  await ben.createComment({ postId: best.id, content: 'Yes' });
  const { topics } = await ben.getTopicCollection({});
  // Ben has liked and commented, yet counts as one person: the count is of people, not of what
  // they did.
  expect(topics.find(({ name }) => name === 'Tea')).toMatchObject({
    postCount: 2n,
    topicDetail: { reactUserCount: 1n },
    post: { content: 'Green' },
  });
  const tea = async () => {
    const topic = (await ben.getTopicCollection({})).topics.find(({ name }) => name === 'Tea')!;
    return [topic.postCount, topic.topicDetail!.reactUserCount, topic.post?.content];
  };
  // Ben's two reactions become one, so he still counts. Neither post has a like any more, and
  // between equals the later one, "Black", is shown.
  await ben.unsetAttitude({ object: { target: { case: 'postId', value: best.id } } });
  expect(await tea()).toEqual([2n, 1n, 'Black']); // there is still the comment
  // The comment goes with its post, which takes away Ben's last reaction in this topic: one post
  // and nobody who reacted are left.
  await ana.deletePost({ postId: best.id });
  expect(await tea()).toEqual([1n, 0n, 'Black']);
});

// Both names are found on the prototype of an ordinary object. A lookup of topics by name in such
// an object would hit something inherited, where a topic that nobody has described must get an
// empty banner.
test.each(['constructor', '__proto__'])('a topic may be called "%s"', async (name) => {
  await signIn().createPost({ content: 'Mine', topic: { case: 'topicName', value: name } });
  const { topics } = await signIn().getTopicCollection({});
  expect(topics.find((topic) => topic.name === name)).toMatchObject({ bannerContent: '' });
});

test('a topic tells how lively it is, and shows its posts by likes or by age, page by page', async () => {
  const [ana, ben] = [newPerson(), newPerson()];
  const ids: bigint[] = [];
  // One at a time, so that ids and age follow the order of the list.
  for (const content of ['Green', 'Black', 'White'])
    ids.push((await ana.posts.createPost({ content, topic: { case: 'topicName', value: 'Leaves' } })).postInfo!.id);
  await ben.posts.expressAttitude({ object: { target: { case: 'postId', value: ids[1]! } }, attitude: Attitude.LIKE });
  const topicId = (await ben.posts.getPostById({ id: ids[0]! })).post!.topicInfo!.id;
  // An id without a topic is passed over rather than refused: two are asked for, and the list has
  // exactly one entry.
  expect((await ben.posts.getTopicDetails({ topicIdList: [topicId, 404n] })).topicInfoList).toMatchObject([
    { name: 'Leaves', postCount: 3n, topicDetail: { reactUserCount: 1n } },
  ]);
  // Reads the whole timeline in pages of one post, the smallest there can be, so that each step
  // has to go on correctly from the token of the page before. It ends when an answer brings no
  // `nextLoadMore`.
  async function read(sortBy: Sort) {
    const texts: string[] = [];
    let loadMore: { token: Uint8Array; count: number } | undefined = { token: new Uint8Array(), count: 1 };
    while (loadMore) {
      const { feeds, nextLoadMore } = await ben.feeds.getTopicTimeLine({ topicId, sortBy, loadMore });
      texts.push(...feeds.flatMap(({ content }) => (content.case === 'post' ? content.value.post!.content : [])));
      loadMore = nextLoadMore;
    }
    return texts;
  }
  // "Black" has the only like. The other two are equal with none, so the newer "White" precedes
  // "Green".
  expect(await read(Sort.SORT_POPULAR)).toEqual(['Black', 'White', 'Green']);
  expect(await read(Sort.SORT_LATEST)).toEqual(['White', 'Black', 'Green']);
});

test('only its writer can delete a post', async () => {
  const writer = signIn();
  const { postInfo } = await writer.createPost({ content: 'Mine' });
  // The refusal must name the right reason: the post exists but belongs to somebody else. Once it
  // is gone, even its writer is told that it was deleted.
  await expect(signIn().deletePost({ postId: postInfo!.id })).rejects.toThrow('Only its writer');
  await writer.deletePost({ postId: postInfo!.id });
  await expect(writer.getPostById({ id: postInfo!.id })).rejects.toThrow('deleted');
  await expect(writer.deletePost({ postId: postInfo!.id })).rejects.toThrow('was deleted');
});

test('who has blocked another, and who was blocked, read nothing of each other', async () => {
  const [ana, ben, cleo] = [newPerson(), newPerson(), newPerson()];
  const postId = (await ana.posts.createPost({ content: 'Hello' })).postInfo!.id;
  const ofBen = (await ben.posts.createPost({ content: 'Good evening' })).postInfo!.id;
  const parentId = (await ben.posts.createComment({ postId, content: 'Hi Ana' })).commentInfo!.id;
  // Cleo has no block with anybody, but this answer stands under Ben's comment and therefore
  // shares its fate for Ana.
  await cleo.posts.createComment({ postId, parentId, replyToId: parentId, content: 'Hi Ben' });
  await cleo.posts.createComment({ postId, content: 'Hi all' });
  // What one person sees: the ids of the posts recommended to them, and the number of comments
  // under Ana's post. The number is undefined when the post itself is refused.
  const seenBy = async ({ feeds, posts }: typeof ana) => ({
    posts: (await feeds.getRecommend({})).feeds.flatMap(({ content }) => (content.case === 'post' ? content.value.post!.id : [])),
    comments: (await posts.getPostById({ id: postId }).catch(() => undefined))?.post?.statistics?.commentCount,
  });
  expect(await seenBy(ben)).toMatchObject({ comments: 3 });

  await ana.friends.block({ uid: ben.uid });
  // The feed may hold other posts too, so the checks ask only whether these two are in it. For
  // Cleo nothing changes.
  expect((await seenBy(cleo)).posts).toEqual(expect.arrayContaining([postId, ofBen]));
  // Of three comments Ana keeps one: Ben's is hidden, and so is Cleo's answer beneath it. Only "Hi
  // all" remains.
  expect(await seenBy(ana)).toEqual({ posts: expect.not.arrayContaining([ofBen]), comments: 1 });
  // Ana did the blocking, but it works in both directions: Ben loses her post from his feed and
  // can't open it either.
  expect(await seenBy(ben)).toEqual({ posts: expect.not.arrayContaining([postId]), comments: undefined });
  expect((await ana.posts.batchGetCommentByPostId({ postId })).comments).toMatchObject([{ content: 'Hi all' }]);
  await expect(ben.posts.createComment({ postId, content: 'Why?' })).rejects.toThrow('see this post');
  // The comment is Ben's own, but it stands under a post that he may no longer see, and the post
  // decides.
  await expect(ben.posts.getCommentAndSecondLevelCommentByCommentId({ commentId: parentId })).rejects.toThrow('see this post');

  // Nor do they answer each other under somebody else's.
  const ofCleo = (await cleo.posts.createPost({ content: 'Tea?' })).postInfo!.id;
  const replyToId = (await ana.posts.createComment({ postId: ofCleo, content: 'Yes' })).commentInfo!.id;
  // Cleo's post is open to both, so here the refusal has to come from the person answered, not
  // from the post.
  const answer = { postId: ofCleo, parentId: replyToId, replyToId, content: 'Why?' };
  await expect(ben.posts.createComment(answer)).rejects.toThrow('take messages from you');
});

test('likes, comments and mentions reach those whom they concern, each once', async () => {
  const [ana, ben, cleo] = [newPerson(), newPerson(), newPerson()];
  const postId = (await ana.posts.createPost({ content: 'Hello' })).postInfo!.id;
  const liked = { object: { target: { case: 'postId', value: postId } }, attitude: Attitude.LIKE } as const;
  await ben.posts.expressAttitude(liked);
  // A mention of somebody who doesn't exist neither stops the comment nor brings any news.
  await ben.posts.createComment({ postId, content: `Look, ${mentionTag(cleo.uid, 'Cleo')} and ${mentionTag(404n, 'Nobody')}` });
  // All news of one person unless a single kind is asked for, reduced to the messages themselves.
  const newsOf = async ({ feeds }: typeof ana, msgType = MsgType.NEW_ALL_V2) =>
    (await feeds.getInteractiveMsg({ msgType })).feeds.flatMap(({ content }) => (content.case === 'interactiveMsg' ? content.value : []));

  expect(await newsOf(cleo)).toMatchObject([{ readStatus: ReadStatus.UNREAD, interaction: { value: { type: InteractType.AT } } }]);
  // The newest comes first, so the comment precedes the like given before it.
  const [comment, like] = await newsOf(ana);
  expect(comment).toMatchObject({ userInfo: { uid: ben.uid }, interaction: { case: 'comment', value: { type: InteractType.NORMAL } } });
  expect(like).toMatchObject({ interaction: { case: 'post', value: { type: InteractType.LIKE, post: { id: postId } } } });
  expect((await ana.posts.getInteractiveInfo({})).info).toMatchObject({ newAttitudeCount: 1, newCommentCount: 1, newAtCount: 0 });

  // Marks only comments as read. The count of likes falls to 0 for another reason, the like being
  // taken back, and that also removes its entry: the comment alone is left, now read.
  await ana.posts.markRead({ msgType: MsgType.NEW_COMMENT, lastReadId: comment!.id });
  await ben.posts.unsetAttitude(liked);
  expect((await ana.posts.getInteractiveInfo({})).info).toMatchObject({ newAttitudeCount: 0, newCommentCount: 0 });
  expect(await newsOf(ana)).toMatchObject([{ readStatus: ReadStatus.READED }]);
  await ana.posts.deletePost({ postId });
  // Ana's own news about the post vanishes with it, while Cleo keeps her mention, marked as
  // deleted.
  expect(await newsOf(ana)).toEqual([]);
  expect(await newsOf(cleo)).toMatchObject([{ interaction: { value: { isDelete: true } } }]);
});

test('each comment comes with its first two answers', async () => {
  const [ana, ben] = [newPerson(), newPerson()];
  const postId = (await ana.posts.createPost({ content: 'Tea?' })).postInfo!.id;
  const write = async (content: string, parentId?: bigint) =>
    (await ben.posts.createComment({ postId, content, parentId })).commentInfo!.id;
  const [yes, no] = [await write('Yes'), await write('No')];
  // Three answers under "Yes", one more than come along with a comment.
  for (const content of ['Green', 'Black', 'White']) await write(content, yes);
  await write('Why?', no);
  const { comments } = await ana.posts.batchGetCommentByPostId({ postId, loadMore: { count: 2 } });
  // Comments run from newest to oldest, but the answers below each from oldest to newest. The page
  // size of 2 counts comments alone, so five entries arrive; "White" is left out, though the count
  // of 3 includes it.
  expect(comments.map(({ content }) => content)).toEqual(['No', 'Yes', 'Green', 'Black', 'Why?']);
  expect(comments[1]?.statistics?.commentCount).toBe(3);
});

test('who reads the liveliest comments page by page misses none that comes up meanwhile', async () => {
  const [ana, ben] = [newPerson(), newPerson()];
  const postId = (await ana.posts.createPost({ content: 'Tea?' })).postInfo!.id;
  for (const content of ['Green', 'Black', 'White']) await ben.posts.createComment({ postId, content });
  const read = (loadMore: { token?: Uint8Array; count: number }) =>
    ana.posts.batchGetCommentByPostId({ postId, sortType: SortType.HOT, loadMore });
  const first = await read({ count: 1 });
  // Needed only to learn the id of "Green"; reading goes on from the token of the first page.
  const all = await read({ count: 5 });
  const commentId = all.comments.find(({ content }) => content === 'Green')!.id;
  await ben.posts.expressAttitude({ object: { target: { case: 'commentId', value: commentId } }, attitude: Attitude.LIKE });
  // "White" was on the first page, and the like has since put "Green" in front of it. Skipping one
  // entry of the new order would show "White" again and lose "Green"; the token must leave out
  // what was shown.
  const rest = await read({ ...first.loadMore!, count: 5 });
  expect([...first.comments, ...rest.comments].map(({ content }) => content)).toEqual(['White', 'Green', 'Black']);
});

test('who likes a comment tells its writer, and a share counts once for each person', async () => {
  const [ana, ben, cleo] = [newPerson(), newPerson(), newPerson()];
  const postId = (await ana.posts.createPost({ content: 'Tea?' })).postInfo!.id;
  const commentId = (await ben.posts.createComment({ postId, content: 'Yes' })).commentInfo!.id;
  const object = { target: { case: 'commentId', value: commentId } } as const;
  await cleo.posts.expressAttitude({ object, attitude: Attitude.LIKE });
  expect((await cleo.posts.batchGetCommentByPostId({ postId })).comments[0]?.statistics).toMatchObject({
    attitudeCount: 1,
    attitude: Attitude.LIKE,
  });
  // The news goes to Ben, who wrote the comment, not to Ana, under whose post it stands. Taking
  // the like back withdraws it.
  expect((await ben.posts.getInteractiveInfo({})).info).toMatchObject({ newAttitudeCount: 1 });
  await cleo.posts.unsetAttitude({ object });
  expect((await ben.posts.getInteractiveInfo({})).info).toMatchObject({ newAttitudeCount: 0 });
  // Sharing again is no error, but Ben remains one person, so three calls make one share.
  for (let time = 0; time < 3; time++) await ben.posts.incPostShareCount({ id: postId });
  expect((await ana.posts.getPostById({ id: postId })).post?.statistics?.shareCount).toBe(1);
});

test('Trend shows every post once, and what somebody cares about sooner', async () => {
  const [ana, ben, cleo, dora] = [newPerson(), newPerson(), newPerson(), newPerson()];
  const write = async ({ posts }: typeof ana, content: string) => (await posts.createPost({ content })).postInfo!.id;
  // "A" is the oldest post of this test, older than "B", so by age alone it would come after it.
  const ofAna = await write(ana, 'A');
  const ofBen = await write(ben, 'B');
  for (let number = 0; number < 40; number++) await write(ben, `Post ${number}`);
  const ofDora = await write(dora, 'D');
  for (let number = 0; number < 30; number++) await write(ben, `Later post ${number}`);
  // Cleo turns to Ana's post again and again; this is what has to lift "A" above "B".
  for (let time = 0; time < 9; time++) await cleo.posts.reportDataCenter({ postId: ofAna });
  const read: bigint[] = [];
  let loadMore: { token: Uint8Array; count: number } | undefined = { token: new Uint8Array(), count: 25 };
  while (loadMore) {
    const { feeds, nextLoadMore } = await cleo.feeds.getRecommend({ loadMore });
    read.push(...feeds.flatMap(({ content }) => (content.case === 'post' ? content.value.post!.id : [])));
    loadMore = nextLoadMore;
    // Right after the first page Cleo's interest shifts to Dora. The order changes in the middle
    // of reading, and the rest must still neither repeat a post nor lose "D" or "B".
    if (read.length === 25) for (let time = 0; time < 9; time++) await cleo.posts.reportDataCenter({ postId: ofDora });
  }
  expect(new Set(read).size).toBe(read.length);
  expect(read).toEqual(expect.arrayContaining([ofBen, ofDora]));
  expect(read.indexOf(ofAna)).toBeLessThan(read.indexOf(ofBen));
});
