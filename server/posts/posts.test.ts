import { expect, test } from 'vitest';
import { mentionTag } from '#core/mentions';
import { Attitude } from '#proto/ugc/enums_pb';
import { Ugc } from '#proto/ugc/ugc_pb';
import { callAs, signedInPerson, useService } from '#server/testing';

const service = await useService();
const signIn = () => callAs(service, Ugc, signedInPerson(service).token);

test('what stands behind a mentioned name does not count as text', async () => {
  const { createPost } = signIn();
  const names = Array.from({ length: 60 }, (_, index) => mentionTag(BigInt(index), 'Mia')).join(' ');
  expect((await createPost({ content: names })).postInfo?.content).toBe(names);
  await expect(createPost({ content: 'a'.repeat(2001) })).rejects.toThrow('at most');
});

test('a post tells where it was written, as long as that can be a place', async () => {
  const { createPost, getPostById } = signIn();
  const { postInfo } = await createPost({ content: 'Hot here', placemark: [{ cityName: 'Jakarta' }] });
  expect((await getPostById({ id: postInfo!.id })).post?.placemark?.cityName).toBe('Jakarta');
  await expect(createPost({ content: 'Hot here', placemark: [{ thoroughfare: 'x'.repeat(2000) }] })).rejects.toThrow('no place');
});

test('topics come with who has to do with them, and their best post', async () => {
  const [ana, ben] = [signIn(), signIn()];
  const write = (content: string) => ana.createPost({ content, topic: { case: 'topicName', value: 'Tea' } });
  const [best] = [(await write('Green')).postInfo!, await write('Black')];
  await ben.expressAttitude({ object: { target: { case: 'postId', value: best.id } }, attitude: Attitude.LIKE });
  await ben.createComment({ postId: best.id, content: 'Yes' });
  const { topics } = await ben.getTopicCollection({});
  expect(topics.find(({ name }) => name === 'Tea')).toMatchObject({
    postCount: 2n,
    topicDetail: { reactUserCount: 1n },
    post: { content: 'Green' },
  });
});

test('only its writer can delete a post', async () => {
  const writer = signIn();
  const { postInfo } = await writer.createPost({ content: 'Mine' });
  await expect(signIn().deletePost({ postId: postInfo!.id })).rejects.toThrow('Only its writer');
  await writer.deletePost({ postId: postInfo!.id });
  await expect(writer.getPostById({ id: postInfo!.id })).rejects.toThrow('deleted');
});
