import { subscribeEvent } from '#core/events';
import { unaryCall } from '#core/rpc';
import type { Scope } from '#core/scope';
import { isFollowing, type Relation, relationChanged } from '#features/contacts';
import { blocked, unblocked } from '#features/contacts/blocking';
import type { GetFeedsResp } from '#proto/ugc/feeds/feeds_pb';
import { Feeds, type Sort } from '#proto/ugc/feeds/feeds_pb';
import type { LoadMore, PostInfo, TopicInfo } from '#proto/ugc/post_pb';
import { Ugc } from '#proto/ugc/ugc_pb';
import { createPagedList } from '#ui/pagedList';
import { keepPost, type Post, postCreated, postDeleted } from '../post';
import { hiddenPosts, postHidden } from './hiddenPosts';

type Load = (loadMore: LoadMore | undefined) => Promise<GetFeedsResp>;

/** A list of posts that follows what is written and deleted while it is open. */
function createFeed(scope: Scope, load: Load, showsNew: (post: Post) => boolean) {
  const list = createPagedList<Post, LoadMore>({
    async load(cursor) {
      const [{ feeds, nextLoadMore }, isHidden] = await Promise.all([load(cursor), hiddenPosts()]);
      const posts = feeds.flatMap(({ content }) => (content.case === 'post' ? (content.value.post ?? []) : []));
      return { items: posts.filter(({ id }) => !isHidden(id)).map(keepPost), next: nextLoadMore };
    },
    keyOf: (post) => post.peek().id,
  });
  const keepThose = (isWanted: (post: PostInfo) => boolean) => {
    list.items.value = list.items.value.filter((post) => isWanted(post.peek()));
  };
  subscribeEvent(
    postCreated,
    (info) => {
      const post = keepPost(info);
      if (!showsNew(post)) return;
      keepThose(({ id }) => id !== info.id); // it stands there already when only the answer to its writer got lost
      list.items.value = [post, ...list.items.value];
      if (list.state.peek() === 'loading') void list.refresh(); // the answer that is on its way may not hold it yet
    },
    scope,
  );
  subscribeEvent(postDeleted, (deleted) => keepThose(({ id }) => id !== deleted), scope);
  subscribeEvent(postHidden, (hidden) => keepThose(({ id }) => id !== hidden), scope);
  subscribeEvent(blocked, (uid) => keepThose(({ creator }) => creator?.uid !== uid), scope);
  subscribeEvent(unblocked, () => list.state.peek() === 'ready' && void list.refresh(), scope);
  return list;
}
export type Feed = ReturnType<typeof createFeed>;

export const createTrendFeed = (scope: Scope): Feed =>
  createFeed(
    scope,
    (loadMore) => unaryCall(Feeds.method.getRecommend, { loadMore }),
    () => true,
  );
/** Posts of the people one follows, and one's own new ones. */
export function createFollowFeed(scope: Scope): Feed {
  const feed = createFeed(
    scope,
    (loadMore) => unaryCall(Feeds.method.getUserFollowing, { loadMore }),
    () => true,
  );
  function follow({ relation, before }: { relation: Relation; before: Relation }) {
    if (isFollowing(relation) !== isFollowing(before) && feed.state.peek() !== 'new') void feed.refresh();
  }
  subscribeEvent(relationChanged, follow, scope);
  return feed;
}
export const createTimeline = (uid: bigint, scope: Scope): Feed =>
  createFeed(
    scope,
    (loadMore) => unaryCall(Feeds.method.getUserTimeLine, { uid, loadMore }),
    (post) => post.peek().creator?.uid === uid,
  );
/** Posts that the signed-in person has commented on, and those that they like */
export const createCommentedFeed = (scope: Scope): Feed =>
  createFeed(
    scope,
    (loadMore) => unaryCall(Feeds.method.getUserComment, { loadMore }),
    () => false,
  );
export const createLikedFeed = (scope: Scope): Feed =>
  createFeed(
    scope,
    (loadMore) => unaryCall(Feeds.method.getUserAttitude, { loadMore }),
    () => false,
  );
export const createTopicFeed = (topicId: bigint, sortBy: Sort, scope: Scope): Feed =>
  createFeed(
    scope,
    (loadMore) => unaryCall(Feeds.method.getTopicTimeLine, { topicId, sortBy, loadMore }),
    (post) => post.peek().topicInfo?.id === topicId,
  );

/** What people write about, each topic with its best post unless the person has hidden that. */
export async function loadTopics(): Promise<readonly TopicInfo[]> {
  const [{ topics }, isHidden] = await Promise.all([unaryCall(Ugc.method.getTopicCollection, {}), hiddenPosts()]);
  return topics.map((topic) => (topic.post && isHidden(topic.post.id) ? { ...topic, post: undefined } : topic));
}
