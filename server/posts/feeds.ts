import { Feeds, Sort } from '#proto/ugc/feeds/feeds_pb';
import type { LoadMore } from '#proto/ugc/post_pb';
import { callerOf } from '#server/base/caller';
import { LATEST, page, startOf } from '#server/base/paging';
import type { Router, Service } from '#server/base/service';
import { postInfosOf } from './posts';
import { isReadable } from './sight';

const POSTS_PER_PAGE = 20;
/** Tells likes and id apart in the place where a page of the best posts ends. */
const IDS = 10n ** 12n;

/** Posts as the lists of the app take them */
export const feedsOf = (service: Service, ids: readonly bigint[], reader: bigint) =>
  postInfosOf(service, ids, reader).map((post) => ({ content: { case: 'post' as const, value: { post } } }));

export function routes(router: Router, service: Service) {
  const { database } = service;

  const sizeOf = (loadMore: LoadMore | undefined) => Math.min(loadMore?.count || POSTS_PER_PAGE, 100);
  const startIn = (loadMore: LoadMore | undefined) => startOf(loadMore?.token ?? new Uint8Array(), LATEST);

  /** The first of what was found, with the way to the next page. */
  function answer<Row extends { id: bigint }>(reader: bigint, found: Row[], size: number, position: (last: Row) => bigint) {
    const { rows, loadMore: token } = page(found, size, position);
    const ids = rows.map(({ id }) => id);
    return { feeds: feedsOf(service, ids, reader), nextLoadMore: token.length ? { token, count: size } : undefined };
  }

  /** One page of posts, newest first, that meet the condition. In it the reader is ?1, and `about` is ?2. */
  function feed(reader: bigint, loadMore: LoadMore | undefined, where: string, about = 0n) {
    const size = sizeOf(loadMore);
    const found = database.all<{ id: bigint }>(
      `SELECT id FROM post WHERE id < ?3 AND card_id IS NULL AND ${isReadable} AND ${where} ORDER BY id DESC LIMIT ?4`,
      [reader, about, startIn(loadMore), size + 1],
    );
    return answer(reader, found, size, ({ id }) => id);
  }

  /** The posts of a topic that most people like come first. */
  function bestOf(reader: bigint, loadMore: LoadMore | undefined, topicId: bigint) {
    const [size, start] = [sizeOf(loadMore), startIn(loadMore)];
    const found = database.all<{ id: bigint; likes: bigint }>(
      `SELECT post.id, likes FROM topic_post CROSS JOIN post ON post.id = post_id
       WHERE topic_post.topic_id = ?2 AND (likes, post_id) < (?3, ?4) AND card_id IS NULL AND ${isReadable}
       ORDER BY likes DESC, post_id DESC LIMIT ?5`,
      [reader, topicId, start / IDS, start % IDS, size + 1],
    );
    return answer(reader, found, size, ({ id, likes }) => likes * IDS + id);
  }

  router.rpc(Feeds.method.getUserTimeLine, ({ uid, loadMore }, context) => feed(callerOf(context), loadMore, 'uid = ?2', uid));
  router.rpc(Feeds.method.getUserLatestActivityPost, ({ uid }, context) => {
    const latest = database.get<{ id: bigint }>(
      `SELECT id FROM post WHERE uid = ?2 AND card_id IS NULL AND ${isReadable} ORDER BY id DESC LIMIT 1`,
      [callerOf(context), uid],
    );
    const content = latest && feedsOf(service, [latest.id], callerOf(context))[0]?.content;
    return content?.case === 'post' ? { post: content.value.post } : {};
  });
  // Who has just written something finds it there as well.
  router.rpc(Feeds.method.getUserFollowing, ({ loadMore }, context) =>
    feed(callerOf(context), loadMore, 'uid IN (SELECT target FROM follow WHERE uid = ?1 AND NOT ended UNION ALL SELECT ?1)'),
  );
  router.rpc(Feeds.method.getUserAttitude, ({ loadMore }, context) =>
    feed(callerOf(context), loadMore, 'id IN (SELECT post_id FROM post_like WHERE uid = ?1)'),
  );
  router.rpc(Feeds.method.getUserComment, ({ loadMore }, context) =>
    feed(callerOf(context), loadMore, 'id IN (SELECT post_id FROM comment WHERE uid = ?1)'),
  );
  router.rpc(Feeds.method.getTopicTimeLine, ({ topicId, sortBy, loadMore }, context) =>
    sortBy === Sort.SORT_POPULAR
      ? bestOf(callerOf(context), loadMore, topicId)
      : feed(callerOf(context), loadMore, 'topic_id = ?2', topicId),
  );
}
