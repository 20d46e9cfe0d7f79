import { type Signal, signal } from '@preact/signals';
import { defineEvent, postEvent } from '#core/events';
import { errorCodeText, ServiceError, StatusCode, unaryCall } from '#core/rpc';
import { Attitude } from '#proto/ugc/enums_pb';
import type { PostInfo } from '#proto/ugc/post_pb';
import type { Statistics } from '#proto/ugc/statistics_pb';
import { Behavior, Ugc } from '#proto/ugc/ugc_pb';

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

/** The post of an older notice: what is known of it since then stays. */
export const recallPost = (info: PostInfo): Post => known.get(info.id)?.deref() ?? keepPost(info);

export const isPostGone = (error: unknown): error is ServiceError =>
  error instanceof ServiceError && errorCodeText(error) === 'POST_NOT_FOUND';

/** Does something about a post. One that its writer has deleted meanwhile leaves all lists. */
export async function aboutPost<T>(id: bigint, work: Promise<T>): Promise<T> {
  try {
    return await work;
  } catch (error) {
    if (isPostGone(error)) postEvent(postDeleted, id);
    throw error;
  }
}

export async function loadPost(id: bigint): Promise<Post> {
  const { post } = await aboutPost(id, unaryCall(Ugc.method.getPostById, { id }));
  if (!post) throw new ServiceError(StatusCode.exception, 'the post is gone');
  return keepPost(post);
}

export function changeStatistics(post: Post, change: (now: Statistics) => Partial<Statistics>): void {
  const { statistics } = post.value;
  if (statistics) post.value = { ...post.value, statistics: { ...statistics, ...change(statistics) } };
}

export { Behavior };

/** What somebody does about a post tells what they want to read. */
export function tellInterest(post: Post, behavior: Behavior, commentId?: bigint): void {
  const { id: postId, creator } = post.peek();
  const deed = { uid: creator?.uid, postId, behavior, commentId };
  void unaryCall(Ugc.method.reportDataCenter, deed, { silent: true }).catch(() => {});
}

export const isLiked = (post: Post): boolean => post.value.statistics?.attitude === Attitude.LIKE;

/** Posts show how many people have passed them on. Only the service knows whether this person has done so before. */
export function countShare(post: Post): void {
  const { id } = post.peek();
  void unaryCall(Ugc.method.incPostShareCount, { id }, { silent: true })
    .then(() => loadPost(id))
    .catch(() => {});
  tellInterest(post, Behavior.FORWARD);
}

const likesUnderWay = new Set<bigint>();

/** Counts once the service has it. Further taps wait for the answer. */
export async function toggleLike(post: Post): Promise<void> {
  const { id } = post.peek();
  if (likesUnderWay.has(id)) return;
  likesUnderWay.add(id);
  const liked = !isLiked(post);
  const request = { object: { target: { case: 'postId', value: id } }, attitude: Attitude.LIKE } as const;
  try {
    if (liked) await aboutPost(id, unaryCall(Ugc.method.expressAttitude, request));
    else await unaryCall(Ugc.method.unsetAttitude, request);
    if (liked) tellInterest(post, Behavior.EXPRESS_ATTITUDE);
    changeStatistics(post, ({ attitudeCount }) => ({
      attitude: liked ? Attitude.LIKE : Attitude.ATTITUDE_UNDEFINED,
      attitudeCount: Math.max(0, attitudeCount + (liked ? 1 : -1)),
    }));
  } finally {
    likesUnderWay.delete(id);
  }
}

/** One that its writer has deleted on another device is gone all the same. */
export async function deletePost({ value: { id } }: Post): Promise<void> {
  await unaryCall(Ugc.method.deletePost, { postId: id }).catch((error) => {
    if (!isPostGone(error)) throw error;
  });
  postEvent(postDeleted, id);
}
