import { type Signal, signal } from '@preact/signals';
import { defineEvent, postEvent } from '#core/events';
import { ServiceError, StatusCode, unaryCall } from '#core/rpc';
import { Attitude } from '#proto/ugc/enums_pb';
import type { PostInfo } from '#proto/ugc/post_pb';
import type { Statistics } from '#proto/ugc/statistics_pb';
import { Ugc } from '#proto/ugc/ugc_pb';

export const postCreated = defineEvent<PostInfo>('PostCreated');
export const postDeleted = defineEvent<bigint>('PostDeleted');

export type Post = Signal<PostInfo>;
const known = new Map<bigint, WeakRef<Post>>();

/** One post is one signal, whichever lists it stands in: a like given in one shows in all. */
export function keepPost(info: PostInfo): Post {
  const post = known.get(info.id)?.deref();
  if (post) {
    post.value = info;
    return post;
  }
  const fresh = signal(info);
  known.set(info.id, new WeakRef(fresh));
  return fresh;
}

export async function loadPost(id: bigint): Promise<Post> {
  const { post } = await unaryCall(Ugc.method.getPostById, { id });
  if (!post) throw new ServiceError(StatusCode.exception, 'the post is gone');
  return keepPost(post);
}

export function changeStatistics(post: Post, change: (now: Statistics) => Partial<Statistics>): void {
  const { statistics } = post.value;
  if (statistics) post.value = { ...post.value, statistics: { ...statistics, ...change(statistics) } };
}

export const isLiked = (post: Post): boolean => post.value.statistics?.attitude === Attitude.LIKE;

const setLiked = (post: Post, liked: boolean) =>
  changeStatistics(post, ({ attitudeCount }) => ({
    attitude: liked ? Attitude.LIKE : Attitude.ATTITUDE_UNDEFINED,
    attitudeCount: Math.max(0, attitudeCount + (liked ? 1 : -1)),
  }));

/** Counts at once, and is taken back when the service does not agree. */
export async function toggleLike(post: Post): Promise<void> {
  const liked = !isLiked(post);
  setLiked(post, liked);
  const request = { object: { target: { case: 'postId', value: post.value.id } }, attitude: Attitude.LIKE } as const;
  try {
    if (liked) await unaryCall(Ugc.method.expressAttitude, request);
    else await unaryCall(Ugc.method.unsetAttitude, request);
  } catch (error) {
    if (isLiked(post) === liked) setLiked(post, !liked);
    throw error;
  }
}

export async function deletePost({ value: { id } }: Post): Promise<void> {
  await unaryCall(Ugc.method.deletePost, { postId: id });
  postEvent(postDeleted, id);
}
