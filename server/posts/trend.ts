import { Feeds } from '#proto/ugc/feeds/feeds_pb';
import { Ugc } from '#proto/ugc/ugc_pb';
import { callerOf, languageOf } from '#server/base/caller';
import { LATEST } from '#server/base/paging';
import type { Router, Service } from '#server/base/service';
import { spokenIn } from '#server/configuration/names';
import { feedsOf } from './feeds';
import { isReadable, needPost } from './sight';

const HOUR_MS = 3_600_000;
const PER_PAGE = 20;
/** Among so many of the newest what somebody cares about comes first; then the next as many. */
const COMPARED = 60;
/** After that the list may have changed. */
const FRESH_MS = 10 * 60_000;

interface Candidate {
  id: bigint;
  created_at: bigint;
  echo: bigint;
  writer: bigint;
  topic: bigint;
  /** Written by somebody who speaks the reader's language */
  is_near: bigint;
}

/** How many places a post moves up: for what others make of it, for who wrote it, in which language and what about, and while it is new. */
function lead({ created_at, echo, writer, topic, is_near }: Candidate, now: number): number {
  const isNew = Number(created_at) > now - HOUR_MS;
  const ofInterest = 3 * Math.log2(1 + Number(echo)) + 4 * Math.log2(1 + Number(writer)) + 2 * Math.log2(1 + Number(topic));
  return ofInterest + (isNew ? 20 : 0) + (is_near ? 20 : 0);
}

/** Before which post a page begins, and which of those it compares stood on the pages before: what one reads meanwhile changes their order. */
function placeIn(token: Uint8Array | undefined): { end: bigint; shown: readonly bigint[] } {
  const text = new TextDecoder().decode(token);
  const [end = LATEST, ...shown] = /^\d{1,18}(,\d{1,18})*$/.test(text) ? text.split(',', 1 + COMPARED).map(BigInt) : [];
  return { end, shown };
}

/** What everybody writes, in an order that learns from what the reader does. */
export function routes(router: Router, service: Service) {
  const { database, now } = service;

  router.rpc(Feeds.method.getRecommend, ({ loadMore }, context) => {
    const reader = callerOf(context);
    const size = Math.min(loadMore?.count || PER_PAGE, COMPARED);
    const { end, shown } = placeIn(loadMore?.token);
    const newest = database.all<Candidate>(
      `SELECT id, created_at,
         (SELECT count(*) FROM post_like WHERE post_id = post.id) + 2 * (SELECT count(*) FROM comment WHERE post_id = post.id) AS echo,
         coalesce((SELECT times FROM post_interest WHERE uid = ?1 AND writer = post.uid), 0) AS writer,
         coalesce((SELECT times FROM topic_person WHERE topic_person.topic_id = post.topic_id AND uid = ?1), 0) AS topic,
         EXISTS (SELECT 1 FROM profile WHERE profile.uid = post.uid AND (language = ?4 OR language LIKE ?4 || '-%')) AS is_near
       FROM post WHERE id < ?2 AND card_id IS NULL AND ${isReadable} ORDER BY id DESC LIMIT ?3`,
      [reader, end, COMPARED, spokenIn(languageOf(context))],
    );
    const places = new Map(newest.map((post, place) => [post, place - lead(post, now())]));
    const ordered = newest.toSorted((one, other) => places.get(one)! - places.get(other)!);
    const rest = ordered.filter(({ id }) => !shown.includes(id)).map(({ id }) => id);
    const ids = rest.slice(0, size);
    const next = rest.length > size ? [newest[0]!.id + 1n, ...shown, ...ids] : [newest.at(-1)?.id];
    const isLast = rest.length <= size && newest.length < COMPARED;
    return {
      feeds: feedsOf(service, ids, reader),
      nextLoadMore: isLast ? undefined : { token: new TextEncoder().encode(next.join()), count: size },
      expiresAt: BigInt(now() + FRESH_MS),
    };
  });

  // What people like most of what was written within a day stands over all else.
  router.rpc(Feeds.method.getTopFeedList, (_, context) => {
    const reader = callerOf(context);
    const best = database.get<{ id: bigint }>(
      `SELECT id, (SELECT count(*) FROM post_like WHERE post_id = post.id) AS likes
       FROM post WHERE id > (SELECT max(id) - 500 FROM post) AND created_at > ?2 AND card_id IS NULL AND likes > 2 AND ${isReadable}
       ORDER BY likes DESC, id DESC LIMIT 1`,
      [reader, now() - 24 * HOUR_MS],
    );
    return { feeds: best ? feedsOf(service, [best.id], reader) : [] };
  });

  router.rpc(Ugc.method.getLastFollowingStreamPostId, (_, context) => {
    const reader = callerOf(context);
    const latest = database.get<{ id: bigint }>(
      `SELECT max((SELECT max(id) FROM post WHERE post.uid = target AND card_id IS NULL)) AS id FROM follow
       WHERE uid = ? AND NOT ended AND target NOT IN (SELECT other FROM apart WHERE apart.uid = follow.uid)`,
      [reader],
    );
    return { postId: latest?.id ?? 0n };
  });

  router.rpc(Ugc.method.reportDataCenter, ({ postId }, context) => {
    const uid = callerOf(context);
    const writer = needPost(service, postId, uid);
    if (writer !== uid)
      database.run('INSERT INTO post_interest VALUES (?, ?, 1) ON CONFLICT DO UPDATE SET times = times + 1', [uid, writer]);
    return {};
  });
}
