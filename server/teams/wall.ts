/*
 * Puts up, lists and withdraws the cards by which people look for others to play with. A card is a
 * row in wanted_post, and a row in post points to it so that it can be opened, commented on and
 * deleted like other posts. Clients know only the id of the post, while the seen marks use the id
 * of the card, so the two must not be mixed up. Every list goes through the same function, which
 * turns rows into what a given reader sees.
 */
import { fromBinary, type MessageInitShape } from '@bufbuild/protobuf';
import { Code } from '@connectrpc/connect';
import { WantedType } from '#proto/core/enums_pb';
import { Friendship } from '#proto/friendship/friendship_pb';
import {
  AuditStatus,
  DeleteStatus,
  FollowStatus,
  PostOperatePlaymateWantedSchema,
  type WantedPostSchema,
} from '#proto/friendship/wanted_posts_pb';
import { PostInfoSchema } from '#proto/ugc/post_pb';
import { callerOf, languageOf } from '#server/base/caller';
import { LATEST, page, startOf } from '#server/base/paging';
import { packed } from '#server/base/records';
import { refusal } from '#server/base/refusal';
import type { Router, Service } from '#server/base/service';
import { ratingIn } from '#server/companions/skills';
import { named, spokenIn } from '#server/configuration/names';
import { follows } from '#server/contacts/follows';
import { checkAttachments, releaseAttachments } from '#server/posts/attachments';
import { deletePost, postInfosOf } from '#server/posts/posts';
import { peopleByUid } from '#server/profile/people';
import { collections, fitting } from '#server/profile/tagCollections';
import { tagCollectionsOf } from '#server/profile/tags';

const POSTS_PER_PAGE = 20;
const LONGEST_WANTED = 90;

/**
 * Only rows read through CARDS have post_id and topic_name. A plain SELECT * FROM wanted_post has
 * neither, though it uses the same type.
 */
export interface WantedRow {
  id: bigint;
  /** By which people answer it */
  post_id: bigint;
  uid: bigint;
  collection: string;
  content: string;
  attachments: Uint8Array | null;
  /**
   * In milliseconds; clients get seconds.
   */
  updated_at: bigint;
  topic_id: bigint | null;
  topic_name: string | null;
}
type WantedPost = MessageInitShape<typeof WantedPostSchema>;
/**
 * What is needed to put up a card. The attachments are already packed here, and "at" sets another
 * time than now.
 */
type New = Pick<WantedRow, 'uid' | 'collection' | 'content'> & { attachments?: Uint8Array | undefined; topicId?: bigint; at?: number };

/**
 * Inside this query "post" is the card and "page" is its row in the post table. The LEFT JOIN
 * keeps cards without a topic. Callers add their own WHERE.
 */
const CARDS = `SELECT post.*, topic.name AS topic_name, (SELECT page.id FROM post AS page WHERE page.card_id = post.id) AS post_id
  FROM wanted_post AS post LEFT JOIN topic ON topic.id = topic_id`;
/**
 * The bytes are a whole packed request of which only the attachments are filled, so they must be
 * read with the same schema that operatePlaymateWanted packs them with.
 */
const attachmentsOf = ({ attachments }: { attachments?: Uint8Array | null | undefined }) =>
  attachments ? fromBinary(PostOperatePlaymateWantedSchema, attachments).attachments : [];
const topicOf = ({ topic_id: id, topic_name: name }: WantedRow, language = '') =>
  id ? { id, name: named(name ?? '', language) } : undefined;

/** A card as somebody quotes it who answers it. */
export function quotedCard({ database }: Service, postId: bigint) {
  // For a post that is no card, card_id is null and matches nothing, so the result is undefined.
  const row = database.get<WantedRow>(`${CARDS} WHERE post.id = (SELECT page.card_id FROM post AS page WHERE page.id = ?)`, [postId]);
  return row && { writer: row.uid, info: { id: postId, content: row.content, topicInfo: topicOf(row), attachments: attachmentsOf(row) } };
}

/** Puts up a person's card for a game, in place of the one that was there; what others have answered stays. */
export function postWanted(service: Service, { uid, collection, content, attachments, topicId, at }: New): bigint {
  const { database, now } = service;
  const before = database.get<WantedRow>('SELECT * FROM wanted_post WHERE uid = ? AND collection = ?', [uid, collection]);
  const carries = attachmentsOf({ attachments });
  // Has to run before the row is overwritten, as the old attachments are known only from there.
  // The new ones are handed over too, since one may be on both cards.
  if (before) releaseAttachments(service, uid, attachmentsOf(before), carries);
  const values = [uid, collection, content, attachments, at ?? now(), topicId || null];
  // An unknown topic becomes null through the inner SELECT instead of breaking the reference. On a
  // conflict the row is updated and keeps its id, and with it the post and its comments.
  const { id } = database.get<{ id: bigint }>(
    `INSERT INTO wanted_post (uid, collection, content, attachments, updated_at, topic_id)
     VALUES (?1, ?2, ?3, ?4, ?5, (SELECT id FROM topic WHERE id = ?6))
     ON CONFLICT DO UPDATE SET content = excluded.content, attachments = excluded.attachments, updated_at = excluded.updated_at,
       topic_id = excluded.topic_id
     RETURNING id`,
    values,
  )!;
  database.run('DELETE FROM wanted_seen WHERE post = ?', [id]); // what it says now is new to everybody
  // The post table keeps the same attachments in another message type, so they are packed a second
  // time.
  const carried = carries.length ? packed(PostInfoSchema, { attachments: carries }) : null;
  database.run(
    `INSERT INTO post (uid, content, carried, created_at, card_id) VALUES (?, ?, ?, ?, ?)
     ON CONFLICT (card_id) WHERE card_id NOT NULL
     DO UPDATE SET content = excluded.content, carried = excluded.carried, created_at = excluded.created_at`,
    [uid, content, carried, at ?? now(), id],
  );
  return id;
}

/** User-perceived characters, as people count them. */
const lengthOf = (text: string) => [...new Intl.Segmenter().segment(text)].length;

const MOST_IN_SHORT = 8;
const gamesByType: { readonly [Type in WantedType]?: string } = {
  [WantedType.WANTED_TYPE_MLBB]: 'mobile_legends',
  [WantedType.WANTED_TYPE_FREE_FIRE]: 'free_fire',
  [WantedType.WANTED_TYPE_STUMBLE_GUYS]: 'stumble_guys',
};

export function forgetPerson({ database }: Service, uid: bigint): void {
  database.run('DELETE FROM wanted_post WHERE uid = ?', [uid]);
  // Matches in both directions: whom this person was shown, and to whom this person was shown.
  database.run('DELETE FROM player_shown WHERE ? IN (uid, player)', [uid]);
  database.run('DELETE FROM wanted_seen WHERE uid = ?', [uid]);
}

export function routes(router: Router, service: Service) {
  const { database } = service;

  // Gives one card for each row in the same order. The list below depends on this when it finds
  // the row of a card by its place.
  function shown(rows: readonly WantedRow[], reader: bigint, language: string): WantedPost[] {
    const people = peopleByUid(service, rows, ({ uid }) => uid);
    const ids = rows.map((row) => row.post_id);
    const statistics = new Map(postInfosOf(service, ids, reader).map((post) => [post.id, post.statistics]));
    const ownAnswers = database.all<{ post_id: bigint; content: string }>(
      'SELECT post_id, content FROM comment WHERE uid = ? AND parent_id IS NULL AND post_id IN (SELECT value FROM json_each(?)) ORDER BY id',
      [reader, `[${ids.join()}]`],
    );
    // The comments come ordered by id and a later entry replaces an earlier one, so the reader's
    // latest comment on each card remains.
    const answers = new Map(ownAnswers.map((answer) => [answer.post_id, answer.content]));
    // The division of updated_at cuts milliseconds to whole seconds: 1700000000500 becomes
    // 1700000000.
    return rows.map((row) => ({
      userInfo: people.get(row.uid),
      content: row.content,
      tags: tagCollectionsOf(service, row.uid, language).gameTags.find(({ id }) => id === row.collection),
      postId: row.post_id,
      statistics: statistics.get(row.post_id),
      tapComment: answers.get(row.post_id),
      topicInfo: topicOf(row, language),
      auditStatus: AuditStatus.AUDIT_SUCCESS,
      deleteStatus: DeleteStatus.DELETE_NOT,
      updateAt: row.updated_at / 1000n,
      collectionId: row.collection,
      attachments: attachmentsOf(row),
      skillIntroduction: ratingIn(service, row.uid, row.collection),
      followStatus: follows(service, reader, row.uid) ? FollowStatus.FOLLOWED : FollowStatus.UNFOLLOW,
    }));
  }
  const ownRows = (uid: bigint) => database.all<WantedRow>(`${CARDS} WHERE uid = ? ORDER BY updated_at DESC`, [uid]);

  router.rpc(Friendship.method.getPlaymateWantedList, ({ queryTags, gender, topic, count, loadMore }, context) => {
    const uid = callerOf(context);
    // A count of 0 gives 20, and 200 is cut to 50.
    const size = Math.min(count || POSTS_PER_PAGE, 50);
    // Ranks, lanes and the like: of each question that has choices, one must fit.
    const wishes = (queryTags?.sections ?? []).flatMap(({ id, tagsSelectorInput }) => {
      const tags = (tagsSelectorInput?.tags ?? []).filter(({ selected }) => selected).map((tag) => tag.id);
      // The id becomes part of a JSON path in the query, so only letters, digits and underscores
      // pass. A question with nothing selected is dropped as well, or it would exclude everybody.
      return /^\w+$/.test(id) && tags.length ? [{ id, tags: fitting(queryTags!.id, id, tags) }] : [];
    });
    // The double NOT EXISTS reads: there is no wish for which the writer has no fitting tag.
    // Without wishes it holds for every card. An empty game, gender 0 and an empty topic list each
    // switch their filter off. One row more than the page is read, to learn whether more follow.
    const found = database.all<WantedRow>(
      `${CARDS} JOIN profile USING (uid)
       WHERE post.uid <> ?1 AND updated_at < ?2 AND (?3 = '' OR collection = ?3) AND (?4 = 0 OR gender = ?4)
         AND (?7 = '[]' OR topic_id IN (SELECT value FROM json_each(?7)))
         AND post.uid NOT IN (SELECT other FROM apart WHERE uid = ?1)
         AND NOT EXISTS (
           SELECT 1 FROM json_each(?5) AS wish WHERE NOT EXISTS (
             SELECT 1 FROM person_tags, json_each(chosen, '$.' || json_extract(wish.value, '$.id')) AS own
             WHERE person_tags.uid = post.uid AND person_tags.collection = post.collection
               AND own.value IN (SELECT value FROM json_each(wish.value, '$.tags'))))
       ORDER BY updated_at DESC LIMIT ?6`,
      [uid, startOf(loadMore, LATEST), queryTags?.id ?? '', gender, JSON.stringify(wishes), size + 1, `[${topic.join()}]`],
    );
    // The next page starts below the updated_at of the last row, so this must happen while the
    // rows are still in order of time, before they are sorted for the reader.
    const { rows: latest, loadMore: next } = page(found, size, (last) => last.updated_at);
    // Of each page, what is new to the reader comes first, and of that what they can read.
    const ids = `[${latest.map(({ id }) => id).join()}]`;
    // wanted_seen holds ids of cards, which is why the ids above come from id and not from
    // post_id.
    const shownBefore = 'SELECT post FROM wanted_seen WHERE uid = ? AND post IN (SELECT value FROM json_each(?))';
    const seen = new Set(database.all<{ post: bigint }>(shownBefore, [uid, ids]).map(({ post }) => post));
    const language = languageOf(context);
    const list = shown(latest, uid, language).map((post, place) => {
      const isForeign = spokenIn(post.userInfo?.language) !== spokenIn(language);
      // New and readable gives 0, new but foreign 1, seen and readable 2, seen and foreign 3.
      // Being new thus outweighs the language. The sort is stable, so cards of equal rank stay
      // latest first.
      return { post, rank: Number(seen.has(latest[place]!.id)) * 2 + Number(isForeign) };
    });
    // The reader's own cards ignore the filters and come with each page.
    const own = shown(ownRows(uid), uid, language);
    return {
      my: own.find(({ collectionId }) => collectionId === queryTags?.id),
      myList: own,
      list: list.sort((one, other) => one.rank - other.rank).map(({ post }) => post),
      loadMore: next,
    };
  });

  // The latest of those who look for players of one game, each once, and how many they are
  router.rpc(Friendship.method.getMiniWantedList, ({ wantedType }, context) => {
    const uid = callerOf(context);
    // All rows are read, without a limit, because their number is part of the answer: with 12
    // cards, 8 are listed and playerNum is 12. One card for each game and person makes this a
    // count of people.
    const found = database.all<WantedRow>(
      `${CARDS} WHERE uid <> ?1 AND collection = ?2
         AND post.uid NOT IN (SELECT other FROM apart WHERE uid = ?1)
       ORDER BY updated_at DESC`,
      [uid, gamesByType[wantedType] ?? ''],
    );
    const wantedList = shown(found.slice(0, MOST_IN_SHORT), uid, languageOf(context)).map(({ userInfo, postId, content }) => ({
      uid: userInfo?.uid,
      nickname: userInfo?.nickname,
      gender: userInfo?.gender,
      postId,
      content,
    }));
    return { wantedList, playerNum: found.length };
  });

  router.rpc(Friendship.method.playmateWantedMarkRead, ({ postToUid }, context) => {
    // Only the keys are used. They are ids of posts as text, and one that is no whole number makes
    // BigInt throw. At most 100 are taken.
    const posts = Object.keys(postToUid).map(BigInt).slice(0, 100);
    // Turns the posts into their cards; posts without a card drop out, and a card seen before is
    // ignored.
    database.run(
      'INSERT OR IGNORE INTO wanted_seen SELECT ?, card_id FROM post WHERE card_id NOT NULL AND id IN (SELECT value FROM json_each(?))',
      [callerOf(context), `[${posts.join()}]`],
    );
    return {};
  });

  router.rpc(Friendship.method.checkHasPostWanted, ({ collectionId }, context) => {
    const own = new Set(ownRows(callerOf(context)).map(({ collection }) => collection));
    // Each game asked about gets an entry, false where the caller has no card.
    return { result: Object.fromEntries(collectionId.map((id) => [id, own.has(id)])) };
  });

  router.rpc(Friendship.method.operatePlaymateWanted, ({ operation }, context) => {
    const uid = callerOf(context);
    if (operation.case === 'delPlaymateWanted') {
      const card = ownRows(uid).find(({ collection }) => collection === operation.value.connectionId);
      // Deletes the post and not the card: the trigger on post then removes the card. Without a
      // card the call does nothing and still succeeds.
      if (card) deletePost(service, uid, card.post_id);
      return {};
    }
    // A request without an operation has no value, so the defaults carry it on to the checks
    // below.
    const { connectionId = '', content = '', attachments = [], topicId = 0n } = operation.value ?? {};
    // Being in the collections is not enough: one without a tabId is refused too.
    if (!collections.some(({ id, tabId }) => id === connectionId && tabId)) {
      throw refusal(Code.InvalidArgument, 'GAME_NOT_FOUND', 'Please choose a game');
    }
    const text = content.trim();
    if (!text) throw refusal(Code.InvalidArgument, 'EMPTY_POST', 'There is nothing to post');
    // Counted after trimming, so spaces around the text don't use up the 90.
    if (lengthOf(text) > LONGEST_WANTED) {
      throw refusal(Code.InvalidArgument, 'POST_TOO_LONG', `A team card has at most ${LONGEST_WANTED} letters`);
    }
    checkAttachments(service, attachments);
    // Only the attachments go into the bytes, since text, game and topic have columns of their
    // own. With none, the column stays null.
    const kept = attachments.length ? packed(PostOperatePlaymateWantedSchema, { attachments }) : undefined;
    const id = postWanted(service, { uid, collection: connectionId, content: text, attachments: kept, topicId });
    // Read back through CARDS, because only there do the id of the post and the name of the topic
    // come along. The row was just written, so it is there.
    const [my] = shown(database.all<WantedRow>(`${CARDS} WHERE post.id = ?`, [id]), uid, languageOf(context));
    return { postId: my!.postId, my };
  });
}
