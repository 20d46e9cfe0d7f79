/*
 * Stores, deletes and lists the comments below posts, which stand in two levels: comments on the
 * post, and answers that carry the id of such a comment as their parent. Reading goes through one
 * shared query, which takes the reader as ?1 and counts for them, and its rows then become
 * messages in commentInfosOf. Lists fetch one row more than a page holds, so that the paging
 * helpers can tell whether more follows. Writing checks the text, the post and the people
 * concerned before anything is stored, and serves the app's requests as well as the world's people
 * in life.ts.
 */
import type { MessageInitShape } from '@bufbuild/protobuf';
import { Code } from '@connectrpc/connect';
import { mentionPlainText } from '#core/mentions';
import { SortType } from '#proto/ugc/comments_pb';
import { Attitude, CommentType } from '#proto/ugc/enums_pb';
import type { CommentInfoSchema, LoadMore } from '#proto/ugc/post_pb';
import { Ugc } from '#proto/ugc/ugc_pb';
import { callerOf } from '#server/base/caller';
import { LATEST, page, pageOfOthers, shownIn, startOf } from '#server/base/paging';
import { refusal } from '#server/base/refusal';
import type { Router, Service } from '#server/base/service';
import { needNoBlock } from '#server/contacts/follows';
import { peopleByUid, userInfoOf } from '#server/profile/people';
import { tagCollectionsOf } from '#server/profile/tags';
import { tellCommented } from './interactions';
import { isCommentReadable, needPost } from './sight';

/**
 * Holds when the client names no page size or zero; sizeOf cuts larger wishes to 100.
 */
const COMMENTS_PER_PAGE = 20;
/** So many answers stand under each comment from the start. */
const FIRST_ANSWERS = 2;
/**
 * Counted on the text as mentionPlainText gives it, so the hidden part of a mention doesn't use up
 * the writer's letters.
 */
const LONGEST_COMMENT = 200;
/** With what stands behind each mentioned name */
const LONGEST_SOURCE = 5000;

type CommentInfo = MessageInitShape<typeof CommentInfoSchema>;

/**
 * A row of the table with three computed columns: answers, likes and liked. Rows that needComment
 * reads come from a plain SELECT * and lack these three, so use just the stored columns there.
 */
interface Comment {
  id: bigint;
  post_id: bigint;
  parent_id: bigint | null;
  uid: bigint;
  reply_to_uid: bigint | null;
  content: string;
  created_at: bigint;
  answers: bigint;
  likes: bigint;
  liked: bigint;
}

/** Comments with the number of answers that the reader, ?1, can see, and with who likes them */
const readable = `SELECT comment.*, (SELECT count(*) FROM comment AS answer
    WHERE answer.parent_id = comment.id AND answer.uid NOT IN (SELECT other FROM apart WHERE uid = ?1)) AS answers,
    (SELECT count(*) FROM comment_like WHERE comment_id = comment.id) AS likes,
    EXISTS (SELECT 1 FROM comment_like WHERE comment_id = comment.id AND uid = ?1) AS liked
  FROM comment WHERE ${isCommentReadable}`;

/**
 * Turns rows into messages in the same order. The rows must have the computed columns, so they
 * come from the readable query or from the INSERT that returns zeros for them.
 */
function commentInfosOf(service: Service, rows: readonly Comment[], reader: bigint): CommentInfo[] {
  const { language } = userInfoOf(service, reader);
  // A row that answers nobody in particular gives its writer twice, which spares a filter for
  // null.
  const uids = rows.flatMap((row) => [row.uid, row.reply_to_uid ?? row.uid]);
  const people = peopleByUid(service, uids, (uid) => uid);
  // Tags are looked up once per writer, however many of the comments are theirs.
  const games = new Map([...new Set(rows.map((row) => row.uid))].map((uid) => [uid, tagCollectionsOf(service, uid, language).gameTags[0]]));
  return rows.map((row) => ({
    id: row.id,
    postId: row.post_id,
    parentId: row.parent_id ?? 0n,
    content: row.content,
    creator: people.get(row.uid),
    tag: games.get(row.uid),
    replyToUser: row.reply_to_uid ? people.get(row.reply_to_uid) : undefined,
    createAt: row.created_at,
    type: row.parent_id ? CommentType.COMMENT_TYPE_SECOND_LEVEL_COMMENT : CommentType.COMMENT_TYPE_FIRST_LEVEL_COMMENT,
    statistics: {
      commentCount: Number(row.answers),
      attitudeCount: Number(row.likes),
      attitude: row.liked ? Attitude.LIKE : Attitude.ATTITUDE_UNDEFINED,
    },
  }));
}

/**
 * What the reader can't see, or what is deleted, is missing from the map, so callers must expect
 * gaps. The ids are joined by hand because JSON.stringify throws on a bigint; no ids give [],
 * which matches no row.
 */
export function commentsByIds(service: Service, ids: readonly bigint[], reader: bigint): ReadonlyMap<bigint, CommentInfo> {
  const rows = service.database.all<Comment>(`${readable} AND id IN (SELECT value FROM json_each(?2))`, [reader, `[${ids.join()}]`]);
  return new Map(commentInfosOf(service, rows, reader).map((comment) => [comment.id!, comment]));
}

/**
 * Fetches the oldest answers of all these comments in one query, numbering them within each
 * parent. Writers who are apart from the reader are dropped before the numbering, or they would
 * use up places: of the answers 11, 12 and 13 with 11 hidden, 12 and 13 take places 1 and 2 and
 * are shown.
 */
function firstAnswers(service: Service, comments: readonly CommentInfo[], reader: bigint): CommentInfo[] {
  const rows = service.database.all<Comment>(
    `${readable} AND id IN (SELECT id FROM (
       SELECT id, row_number() OVER (PARTITION BY parent_id ORDER BY id) AS place FROM comment
       WHERE parent_id IN (SELECT value FROM json_each(?2)) AND uid NOT IN (SELECT other FROM apart WHERE uid = ?1)
     ) WHERE place <= ?3) ORDER BY id`,
    [reader, `[${comments.map(({ id }) => id).join()}]`, FIRST_ANSWERS],
  );
  return commentInfosOf(service, rows, reader);
}

interface NewComment {
  uid: bigint;
  postId: bigint;
  content: string;
  /** The comment under which it stands, and the one there that it answers */
  parentId?: bigint;
  replyToId?: bigint;
}

/**
 * Throws a refusal before anything is stored if the text is empty or too long, or if the post or a
 * comment it refers to can't be answered. The result shows the new comment as its writer sees it.
 */
export function writeComment(service: Service, { uid, postId, content, parentId, replyToId }: NewComment): CommentInfo | undefined {
  const { database } = service;
  const text = content.trim();
  if (!text) throw refusal(Code.InvalidArgument, 'EMPTY_COMMENT', 'There is nothing to post');
  if (mentionPlainText(text).length > LONGEST_COMMENT || text.length > LONGEST_SOURCE)
    throw refusal(Code.InvalidArgument, 'COMMENT_TOO_LONG', `A comment has at most ${LONGEST_COMMENT} letters`);
  // Gives the uid of the post's writer, who is told of the comment below.
  const writer = needPost(service, postId, uid);
  // The post is part of the condition, so a comment that stands below another post counts as not
  // found and can't become the parent here.
  function needComment(id: bigint): Comment {
    const comment = database.get<Comment>('SELECT * FROM comment WHERE id = ? AND post_id = ?', [id, postId]);
    if (!comment) throw refusal(Code.NotFound, 'COMMENT_NOT_FOUND', 'This comment was deleted');
    needNoBlock(service, uid, comment.uid);
    return comment;
  }
  // An id of 0n means none, as does a missing one.
  const parent = parentId ? needComment(parentId) : undefined;
  const answered = replyToId ? needComment(replyToId) : undefined;
  // The comment and the notices about it are written in one transaction.
  return database.transaction(() => {
    const stored = database.get<Comment>(
      `INSERT INTO comment (post_id, parent_id, uid, reply_to_uid, content, created_at) VALUES (?, ?, ?, ?, ?, ?) RETURNING *, 0 AS answers, 0 AS likes, 0 AS liked`,
      [postId, parentId || null, uid, answered?.uid ?? null, text, service.now()],
    )!;
    // Told are the post's writer and whoever is answered, or else the writer of the parent. If 9
    // answers 8 in a thread that 5 began below a post by 7, that is 7 and 8, not 5. Without a
    // parent the writer stands here twice, which tellCommented evens out with a Set.
    const concerned = [writer, answered?.uid ?? parent?.uid ?? writer];
    tellCommented(service, concerned, { actor: uid, postId, commentId: stored.id, threadId: parent?.id, text });
    return commentInfosOf(service, [stored], uid)[0];
  });
}

export function routes(router: Router, service: Service) {
  const { database } = service;

  const answerWith = (reader: bigint, size: number, { rows, loadMore: token }: { rows: Comment[]; loadMore: Uint8Array }) => ({
    comments: commentInfosOf(service, rows, reader),
    loadMore: token.length ? { token, count: size } : undefined,
  });
  const sizeOf = (loadMore?: LoadMore) => Math.min(loadMore?.count || COMMENTS_PER_PAGE, 100);
  const cursorOf = (loadMore?: LoadMore) => loadMore?.token ?? new Uint8Array();

  router.rpc(Ugc.method.createComment, ({ commentType, parentId, ...comment }, context) => {
    const isFirstLevel = commentType === CommentType.COMMENT_TYPE_FIRST_LEVEL_COMMENT; // its parent is the post
    return { commentInfo: writeComment(service, { ...comment, parentId: isFirstLevel ? 0n : parentId, uid: callerOf(context) }) };
  });

  router.rpc(Ugc.method.deleteComment, ({ commentId }, context) => {
    // Whoever wrote the post may also remove what others wrote below it.
    const mine = 'uid = ?2 OR post_id IN (SELECT id FROM post WHERE uid = ?2)';
    if (database.run(`DELETE FROM comment WHERE id = ?1 AND (${mine})`, [commentId, callerOf(context)])) return {};
    // Nothing was deleted, so a second look tells a comment of somebody else from one that is
    // gone.
    throw database.get('SELECT 1 FROM comment WHERE id = ?', [commentId])
      ? refusal(Code.PermissionDenied, 'NO_PERMISSION', 'Only its writer can delete a comment')
      : refusal(Code.NotFound, 'COMMENT_NOT_FOUND', 'This comment was deleted');
  });

  router.rpc(Ugc.method.batchGetCommentByPostId, ({ postId, loadMore, sortType }, context) => {
    const reader = callerOf(context);
    needPost(service, postId, reader);
    const size = sizeOf(loadMore);
    const first = `${readable} AND post_id = ?2 AND parent_id IS NULL`;
    // Likes and answers change between two pages, so a place in this order can't serve as the
    // cursor. The token carries the ids already shown instead, and the query leaves them out.
    function hottest() {
      const shown = shownIn(loadMore?.token);
      const order = 'AND id NOT IN (SELECT value FROM json_each(?3)) ORDER BY answers + likes DESC, id DESC LIMIT ?4';
      const rows = database.all<Comment>(`${first} ${order}`, [reader, postId, shown, size + 1]);
      return answerWith(
        reader,
        size,
        pageOfOthers(rows, size, shown, ({ id }) => id),
      );
    }
    // Ids grow with time, so the last id shown is enough as a cursor, and comments written
    // meanwhile don't shift the pages.
    function newest() {
      const start = startOf(cursorOf(loadMore), LATEST);
      const order = 'AND id < ?3 ORDER BY id DESC LIMIT ?4';
      const rows = database.all<Comment>(`${first} ${order}`, [reader, postId, start, size + 1]);
      return answerWith(
        reader,
        size,
        page(rows, size, ({ id }) => id),
      );
    }
    const { comments, loadMore: next } = sortType === SortType.HOT ? hottest() : newest();
    // Answers follow in the same flat list, and the client can sort them in by parentId. They
    // count neither towards the page size nor in the token.
    return { comments: [...comments, ...firstAnswers(service, comments, reader)], loadMore: next };
  });

  router.rpc(Ugc.method.getCommentAndSecondLevelCommentByCommentId, ({ commentId, loadMore }, context) => {
    const reader = callerOf(context);
    const asked = database.get<{ post_id: bigint }>('SELECT post_id FROM comment WHERE id = ?', [commentId]);
    if (asked) needPost(service, asked.post_id, reader);
    const size = sizeOf(loadMore);
    // The comment has a lower id than its answers, so it leads the first page. With a size of 2
    // and the ids 40, 41 and 45, three rows are found, 40 and 41 are sent, and the next page
    // starts after 41.
    const rows = database.all<Comment>(`${readable} AND (id = ?2 OR parent_id = ?2) AND id > ?3 ORDER BY id LIMIT ?4`, [
      reader,
      commentId,
      startOf(cursorOf(loadMore), 0n),
      size + 1,
    ]);
    return answerWith(
      reader,
      size,
      page(rows, size, ({ id }) => id),
    );
  });
}
