/*
 * Builds the lists of posts for the different pages from one shared core, which loads page by
 * page, leaves out hidden posts and reacts to events while its scope lives. Each kind of feed
 * supplies the request to make and a test for whether a newly written post belongs in it. Posts
 * are kept as signals, and the lists read them with peek, so a change within a post doesn't touch
 * the list itself. The trend feed adds pinned posts and a timer for its age; the follow feed also
 * reports what has been seen.
 */
import { type ReadonlySignal, signal } from '@preact/signals';
import { subscribeEvent } from '#core/events';
import { unaryCall } from '#core/rpc';
import { type Scope, setScopedTimeout } from '#core/scope';
import { correctedNow } from '#core/serverClock';
import { isFollowing, type Relation, relationChanged } from '#features/contacts';
import { blocked, unblocked } from '#features/contacts/blocking';
import type { Feed as FeedRecord, GetFeedsResp } from '#proto/ugc/feeds/feeds_pb';
import { Feeds, type Sort } from '#proto/ugc/feeds/feeds_pb';
import type { LoadMore, PostInfo, TopicInfo } from '#proto/ugc/post_pb';
import { Ugc } from '#proto/ugc/ugc_pb';
import { createPagedList } from '#ui/lists/pagedList';
import { showLocalizedToast } from '#ui/overlay';
import { keepPost, type Post, postCreated, postDeleted } from '../post';
import { latestFollowed, markFollowedSeen } from './followedNews';
import { hiddenPosts, postHidden } from './hiddenPosts';

/**
 * Without a cursor the first page is meant. The trend and follow feeds do extra work in that case.
 */
type Load = (loadMore: LoadMore | undefined) => Promise<GetFeedsResp>;

/** Tells which posts may stay whenever some are deleted or hidden, or their writer is blocked. */
export function whenPostsLeave(keepThose: (isWanted: (post: PostInfo) => boolean) => void, scope: Scope): void {
  subscribeEvent(postDeleted, (deleted) => keepThose(({ id }) => id !== deleted), scope);
  subscribeEvent(postHidden, (hidden) => keepThose(({ id }) => id !== hidden), scope);
  subscribeEvent(blocked, (uid) => keepThose(({ creator }) => creator?.uid !== uid), scope);
}

/** A list of posts that follows what is written and deleted while it is open. */
function createFeed(scope: Scope, load: Load, showsNew: (post: Post) => boolean) {
  const list = createPagedList<Post, LoadMore>({
    async load(cursor) {
      // The hidden posts are read anew for each page, alongside the request, so a post hidden
      // since the last page is left out too.
      const [{ feeds, nextLoadMore }, isHidden] = await Promise.all([load(cursor), hiddenPosts()]);
      // Records that hold something other than a post, or a post record without its post, become
      // an empty array and vanish in the flattening.
      const posts = feeds.flatMap(({ content }) => (content.case === 'post' ? (content.value.post ?? []) : []));
      return { items: posts.filter(({ id }) => !isHidden(id)).map(keepPost), next: nextLoadMore };
    },
    keyOf: (post) => post.peek().id,
  });
  const keepThose = (isWanted: (post: PostInfo) => boolean) => {
    // Assigns a new array instead of changing the old one, since a signal tells its readers only
    // when its value is replaced.
    list.items.value = list.items.value.filter((post) => isWanted(post.peek()));
  };
  whenPostsLeave(keepThose, scope);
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
  // The posts of a blocked person were taken out of the list, so only a new request can bring them
  // back. A list that has not loaded yet needs none.
  subscribeEvent(unblocked, () => list.state.peek() === 'ready' && void list.refresh(), scope);
  return list;
}
export type Feed = ReturnType<typeof createFeed>;

/** The posts that stand over all others in Trend */
const pinned = signal<readonly bigint[]>([]);
/**
 * Reads pinned with .value, so that a component which asks while rendering is drawn again when the
 * pinned posts change.
 */
export const isPinned = (post: Post): boolean => pinned.value.includes(post.peek().id);

/**
 * Records without a post give 0n, which is lower than any positive id and so doesn't win when the
 * newest is sought.
 */
const idOf = ({ content }: FeedRecord) => (content.case === 'post' ? (content.value.post?.id ?? 0n) : 0n);

/** What everybody writes. `isOld` once there is likely more to read. */
export function createTrendFeed(scope: Scope) {
  const isOld = signal(false);
  let stopWaiting = () => {};
  const feed = createFeed(
    scope,
    async (loadMore) => {
      // Further pages go straight through. Pinned posts and the timer belong to the first page.
      if (loadMore) return unaryCall(Feeds.method.getRecommend, { loadMore });
      const [page, top] = await Promise.all([
        unaryCall(Feeds.method.getRecommend, {}),
        unaryCall(Feeds.method.getTopFeedList, {}, { silent: true }).catch(() => undefined),
      ]);
      // If the request for the pinned posts failed, top is undefined and the feed simply has none;
      // the page itself still loads.
      pinned.value = top?.feeds.map(idOf) ?? [];
      // The timer of the previous load must go first, or it could call the fresh page old.
      stopWaiting();
      isOld.value = false;
      // Waits until the page expires by the corrected clock: with expiresAt at 10000 and a clock
      // of 4000 that is 6000 ms. A time already past gives 0, not a negative delay.
      stopWaiting = setScopedTimeout(
        scope,
        () => {
          isOld.value = true;
        },
        Math.max(0, Number(page.expiresAt) - correctedNow()),
      );
      // Pinned posts come first and are taken out of the page itself, so none stands there twice:
      // pinned 7 with a page of 9, 7, 5 gives 7, 9, 5.
      return { ...page, feeds: [...(top?.feeds ?? []), ...page.feeds.filter((post) => !pinned.peek().includes(idOf(post)))] };
    },
    () => true,
  );
  async function refresh() {
    // Must be read before the refresh, which changes the state. The first load of a feed shows no
    // toast.
    const isFirst = feed.state.peek() === 'new';
    const isFresh = await feed.refresh();
    if (isFresh && !isFirst) showLocalizedToast('ugc_refresh_recommend_toast');
    return isFresh;
  }
  // The refresh after the spread replaces the one from the feed, so callers get the toast as well.
  return { ...feed, refresh, isOld: isOld as ReadonlySignal<boolean> };
}

/** Posts of the people one follows, and one's own new ones. */
export function createFollowFeed(scope: Scope): Feed {
  const feed = createFeed(
    scope,
    async (loadMore) => {
      // Read before the request goes out. A post that is pushed while the answer is on its way
      // raises the number later and still counts as new.
      const latest = latestFollowed();
      const page = await unaryCall(Feeds.method.getUserFollowing, { loadMore });
      // The latest known id counts as seen even if the page doesn't hold it: with latest 90 and a
      // page of 88 and 85, marking only the page would leave the sign on.
      if (!loadMore) markFollowedSeen([latest, ...page.feeds.map(idOf)]);
      return page;
    },
    () => true,
  );
  function follow({ relation, before }: { relation: Relation; before: Relation }) {
    // Reloads only when following begins or ends, not when one relation that counts as following
    // turns into another. A feed that is still new will ask for the current state anyway when it
    // first loads.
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
/**
 * A new post goes on top if it belongs to this topic, whatever the sort order. One without a topic
 * has an undefined id and doesn't match.
 */
export const createTopicFeed = (topicId: bigint, sortBy: Sort, scope: Scope): Feed =>
  createFeed(
    scope,
    (loadMore) => unaryCall(Feeds.method.getTopicTimeLine, { topicId, sortBy, loadMore }),
    (post) => post.peek().topicInfo?.id === topicId,
  );

export const createKeywordFeed = (keyword: string, sortBy: Sort, scope: Scope): Feed =>
  createFeed(
    scope,
    (loadMore) => unaryCall(Feeds.method.getByKeyword, { keyword, sortBy, loadMore }),
    () => false,
  );

/** What a category of topics holds, or the newest of all; each topic with its best post unless the person has hidden that. */
export async function loadTopics(topicIndexId?: bigint): Promise<readonly TopicInfo[]> {
  // Compares with undefined because 0n is a valid index here but falsy; a plain truth test would
  // send it to the other request.
  const [{ topics }, isHidden] = await Promise.all([
    topicIndexId === undefined
      ? unaryCall(Ugc.method.getTopicCollection, {})
      : unaryCall(Ugc.method.getTopicCollectionByIndex, { topicIndexId }),
    hiddenPosts(),
  ]);
  // Copies the topic without its post rather than dropping it, so the topic itself stays in the
  // list.
  return topics.map((topic) => (topic.post && isHidden(topic.post.id) ? { ...topic, post: undefined } : topic));
}
