/*
 * Stores, reads and deletes posts, and answers the rpcs for them. A new post passes the checks of
 * its rpc and then those of `createPost`; it is stored in one transaction with the news for
 * whoever it mentions, and read back through `postInfosOf`, which shows posts as one reader sees
 * them. Followers hear of it only after the commit. Attachments and place lie packed in a single
 * column, so whoever deletes a post has to read that column in time to release its files.
 */
import { fromBinary, type MessageInitShape, toBinary } from '@bufbuild/protobuf';
import { Code } from '@connectrpc/connect';
import { mentionPlainText } from '#core/mentions';
import { Attitude, PostLabel } from '#proto/ugc/enums_pb';
import { type Placemark, PlacemarkSchema, PostInfoSchema, PostType } from '#proto/ugc/post_pb';
import { FollowingStreamPushSchema, Ugc } from '#proto/ugc/ugc_pb';
import { callerOf } from '#server/base/caller';
import { packed } from '#server/base/records';
import { refusal } from '#server/base/refusal';
import type { Router, Service } from '#server/base/service';
import { named } from '#server/configuration/names';
import { followersHere } from '#server/contacts/follows';
import { provenRecordOf } from '#server/profile/gameRecords';
import { userInfosOf } from '#server/profile/people';
import { tagCollectionsOf } from '#server/profile/tags';
import { checkAttachments, releaseAttachments } from './attachments';
import { forgetOwnPost, tellMentioned } from './interactions';
import { isCommentReadable, isReadable, needPost } from './sight';

/**
 * Counted on the text as people read it, with plain names in place of the mention tags
 */
const LONGEST_POST = 2000;
/** With what stands behind each mentioned name */
const LONGEST_SOURCE = 20_000;
/**
 * In bytes of the encoded place, not in letters
 */
const LONGEST_PLACE = 1000;

/**
 * A row as `postInfosOf` selects it. Integers arrive as bigint, also the counts and the yes or no
 * in `liked`, and are converted where the message wants a number.
 */
interface Post {
  id: bigint;
  uid: bigint;
  content: string;
  /** The record's attachments and place */
  carried: Uint8Array | null;
  topic_id: bigint | null;
  /**
   * The topic that the join found: the post's own or, where it has none, that of its card. It can
   * be set while `topic_id` is null.
   */
  topic: bigint | null;
  topic_name: string | null;
  /** Of the card under whose page people answer */
  game: string | null;
  country: string;
  shares: bigint;
  label: bigint;
  created_at: bigint;
  comments: bigint;
  likes: bigint;
  liked: bigint;
}
export type PostInfo = MessageInitShape<typeof PostInfoSchema>;

/** Posts as `reader` sees them, in the order of their ids. */
export function postInfosOf(service: Service, ids: readonly bigint[], reader: bigint): PostInfo[] {
  // Ids go in as one JSON list, whose keys keep the order: for [7,3] post 7 has key 0 and comes
  // first. Posts that are gone or not readable drop out, so the result can be shorter than `ids`.
  // The conditions for readability take the reader from ?1, hence the numbered parameters.
  const rows = service.database.all<Post>(
    `SELECT post.*, topic.id AS topic, topic.name AS topic_name, (SELECT collection FROM wanted_post WHERE id = card_id) AS game,
       (SELECT count(*) FROM comment WHERE post_id = post.id AND ${isCommentReadable}) AS comments,
       (SELECT count(*) FROM post_like WHERE post_id = post.id) AS likes,
       EXISTS (SELECT 1 FROM post_like WHERE post_id = post.id AND uid = ?1) AS liked
     FROM json_each(?2) AS wanted JOIN post ON post.id = wanted.value
       LEFT JOIN topic ON topic.id = coalesce(post.topic_id, (SELECT card.topic_id FROM wanted_post AS card WHERE card.id = card_id))
     WHERE ${isReadable} ORDER BY wanted.key`,
    [reader, `[${ids.join()}]`],
  );
  // Each writer is looked up once, however many of the posts are theirs.
  const writers = userInfosOf(service, [...new Set(rows.map((row) => row.uid))]);
  const people = new Map(writers.map((person) => [person.uid, person]));
  const language = userInfosOf(service, [reader])[0]?.language ?? ''; // a link's preview is for nobody in particular
  const games = new Map(writers.map(({ uid = 0n }) => [uid, tagCollectionsOf(service, uid, language).gameTags]));
  // Spreading null adds nothing, so a post without attachments and place needs no case of its own.
  // The tag is the one for the card's game if the post belongs to a card, otherwise the writer's
  // first.
  return rows.map((row) => ({
    ...(row.carried && carriedOf(row.carried)),
    id: row.id,
    content: row.content,
    topicInfo: row.topic ? { id: row.topic, name: named(row.topic_name ?? '', language) } : undefined,
    creator: people.get(row.uid),
    tag: games.get(row.uid)?.find(({ id }) => !row.game || id === row.game),
    type: row.game ? PostType.POST_TYPE_PLAYMATE_WANTED : PostType.POST_TYPE_NORMAL,
    createAt: row.created_at,
    country: row.country,
    postLabel: Number(row.label),
    statistics: {
      commentCount: Number(row.comments),
      attitudeCount: Number(row.likes),
      shareCount: Number(row.shares),
      attitude: row.liked ? Attitude.LIKE : Attitude.ATTITUDE_UNDEFINED,
    },
  }));
}

/**
 * Takes out just the two stored fields, since a decoded message also has defaults for all the
 * others.
 */
function carriedOf(stored: Uint8Array): Pick<PostInfo, 'attachments' | 'placemark'> {
  const { attachments, placemark } = fromBinary(PostInfoSchema, stored);
  return { attachments, placemark };
}

/**
 * Does nothing for a post that carries nothing. The row must have been read before or while it is
 * deleted, as nothing else here tells which files belonged to it.
 */
const forgetFiles = (service: Service, uid: bigint, { carried }: Pick<Post, 'carried'>) =>
  carried && releaseAttachments(service, uid, fromBinary(PostInfoSchema, carried).attachments);

export interface NewPost {
  uid: bigint;
  content: string;
  /**
   * By name, not by id; a name not yet known makes a new topic
   */
  topic?: string;
  attachments?: PostInfo['attachments'];
  placemark?: Placemark | undefined;
  /**
   * The present moment if left out
   */
  createdAt?: number;
  label?: PostLabel | undefined;
}

/**
 * Returns the new post's id. Attachments, the size of the place and the right to a label are not
 * checked here: the caller does that first. Both callers in this module wrap it in a transaction,
 * so that a new topic doesn't stay behind without its post.
 */
export function createPost(service: Service, { uid, content, topic, attachments, placemark, createdAt, label }: NewPost): bigint {
  const { database, now } = service;
  const text = content.trim();
  // The text is trimmed first, so blanks alone count as nothing; attachments can stand without
  // text.
  if (!text && !attachments?.length) throw refusal(Code.InvalidArgument, 'EMPTY_POST', 'There is nothing to post');
  // Two limits, because tags can make the source much longer than what is read: 1,900 letters with
  // many mentions pass the first, and the second still bounds what is stored.
  if (mentionPlainText(text).length > LONGEST_POST || text.length > LONGEST_SOURCE)
    throw refusal(Code.InvalidArgument, 'POST_TOO_LONG', `A post has at most ${LONGEST_POST} letters`);
  // Setting the name to itself changes nothing but makes the statement return the id of a topic
  // that already exists; with DO NOTHING there would be no row. An empty name skips this and ends
  // as null below.
  const topicId =
    topic &&
    database.get<{ id: bigint }>('INSERT INTO topic (name) VALUES (?) ON CONFLICT DO UPDATE SET name = name RETURNING id', [topic])?.id;
  // The country is copied from the profile at this moment, so the post keeps it when the writer's
  // changes. The parameters are numbered because their order differs from that of the columns: ?6
  // is the text with names written out.
  const { id } = database.get<{ id: bigint }>(
    `INSERT INTO post (uid, content, words, carried, topic_id, country, created_at, label)
     VALUES (?1, ?2, ?6, ?3, ?4, (SELECT country FROM profile WHERE uid = ?1), ?5, ?7) RETURNING id`,
    [
      uid,
      text,
      attachments?.length || placemark ? packed(PostInfoSchema, { attachments, placemark }) : null,
      topicId || null,
      createdAt ?? now(),
      mentionPlainText(text),
      label ?? PostLabel.POST_LABEL_UNDEFINED,
    ],
  )!;
  tellFollowers(service, uid, id);
  return id;
}

/** Who follows somebody, and has the app open, sees that there is something new. */
function tellFollowers(service: Service, writer: bigint, postId: bigint) {
  // Nobody hears of a post whose transaction is rolled back. The writer's details are looked up
  // only if there is a follower to tell.
  service.database.afterCommit(() => {
    const readers = followersHere(service, writer);
    const [creator] = readers.length ? userInfosOf(service, [writer]) : [];
    if (creator) service.pushToUsers(readers, FollowingStreamPushSchema, { postId, creator });
  });
}

/** Posts from before a search could read the names in them */
function writeOutNames({ database }: Service) {
  // Posts under a card have no words on purpose and are left alone. Once filled in, a row is no
  // longer found, so later starts have nothing to do.
  const older = database.all<{ id: bigint; content: string }>('SELECT id, content FROM post WHERE words IS NULL AND card_id IS NULL');
  database.transaction(() => {
    for (const { id, content } of older) database.run('UPDATE post SET words = ? WHERE id = ?', [mentionPlainText(content), id]);
  });
}

export function deletePost(service: Service, uid: bigint, postId: bigint): void {
  const { database } = service;
  database.transaction(() => {
    // Id and writer are checked by the deletion itself, which also hands back what the post
    // carried.
    const deleted = database.get<Pick<Post, 'carried'>>('DELETE FROM post WHERE id = ? AND uid = ? RETURNING carried', [postId, uid]);
    if (!deleted) {
      // Nothing was deleted; this only finds out which of the two reasons to give.
      if (!database.get('SELECT 1 FROM post WHERE id = ?', [postId]))
        throw refusal(Code.NotFound, 'POST_NOT_FOUND', 'This post was deleted');
      throw refusal(Code.PermissionDenied, 'NO_PERMISSION', 'Only its writer can delete a post');
    }
    forgetFiles(service, uid, deleted);
    forgetOwnPost(service, postId, uid);
  });
}

/**
 * Removes what somebody wrote, liked, shared and caused as news. Files come first, since the rows
 * naming them go at the end. Comments by others that answered this person stay and merely lose the
 * reference. It opens no transaction, so a caller who wants all or nothing has to.
 */
export function forgetPerson(service: Service, uid: bigint): void {
  const { database } = service;
  for (const post of database.all<Post>('SELECT carried FROM post WHERE uid = ?', [uid])) forgetFiles(service, uid, post);
  database.run('UPDATE comment SET reply_to_uid = NULL WHERE reply_to_uid = ?', [uid]);
  database.run('DELETE FROM interaction WHERE actor = ?', [uid]);
  database.run('DELETE FROM post_interest WHERE ? IN (uid, writer)', [uid]);
  // Table names can't be bound as parameters; these come from the fixed list above.
  for (const table of ['interaction', 'post_share', 'comment_like', 'post_like', 'comment', 'post'])
    database.run(`DELETE FROM ${table} WHERE uid = ?`, [uid]);
}

export function routes(router: Router, service: Service) {
  const { database } = service;
  // Before any handler is registered, so that older posts have their words by then.
  writeOutNames(service);

  router.rpc(Ugc.method.createPost, ({ content, attachments, topic, placemark: [placemark], postLabel }, context) => {
    const uid = callerOf(context);
    // An id that no topic has gives undefined, and the post is then written without a topic
    // instead of being refused.
    const known =
      topic.case === 'topicId' ? database.get<{ name: string }>('SELECT name FROM topic WHERE id = ?', [topic.value])?.name : topic.value;
    checkAttachments(service, attachments);
    if (placemark && toBinary(PlacemarkSchema, placemark).length > LONGEST_PLACE)
      throw refusal(Code.InvalidArgument, 'PLACE_TOO_LONG', 'This is no place');
    // Only who has proven their power tells others of it.
    const label = postLabel === PostLabel.POST_LABEL_POWERED && provenRecordOf(service, uid)?.power ? postLabel : undefined;
    // Post and mentions belong together: if telling somebody fails, the post isn't stored either.
    const id = database.transaction(() => {
      const postId = createPost(service, { uid, content, attachments, placemark, topic: known, label });
      tellMentioned(service, { actor: uid, postId, text: content });
      return postId;
    });
    return { postInfo: postInfosOf(service, [id], uid)[0] };
  });
  router.rpc(Ugc.method.createNewAutoPost, ({ tagCollectionId }, context) => {
    const uid = callerOf(context);
    const game = tagCollectionsOf(service, uid).gameTags.find(({ id }) => id === tagCollectionId);
    if (!game) throw refusal(Code.NotFound, 'TAGS_NOT_FOUND', 'There are no such tags');
    // Only tags that are selected, from all sections in their order. With two of them the post
    // reads "game · first · second".
    const chosen = (game.sections ?? []).flatMap(({ tagsSelectorInput }) => tagsSelectorInput?.tags?.filter((tag) => tag.selected) ?? []);
    const content = [game, ...chosen].map(({ localizedName }) => localizedName).join(' · ');
    // The app asks again when an answer got lost.
    const hasPosts = database.get('SELECT 1 FROM post WHERE uid = ?', [uid]);
    if (hasPosts) return {};
    database.transaction(() => createPost(service, { uid, content, label: PostLabel.POST_LABEL_REGISTER }));
    return {};
  });
  router.rpc(Ugc.method.getPostById, ({ id }, context) => {
    const reader = callerOf(context);
    // Gives the reason for a refusal; `postInfosOf` alone would just leave the post out.
    needPost(service, id, reader);
    return { post: postInfosOf(service, [id], reader)[0] };
  });
  router.rpc(Ugc.method.deletePost, ({ postId }, context) => {
    deletePost(service, callerOf(context), postId);
    return {};
  });

  router.rpc(Ugc.method.incPostShareCount, ({ id }, context) => {
    const uid = callerOf(context);
    needPost(service, id, uid);
    database.transaction(() => {
      // The count rises only if the row is new. A second share by the same person inserts nothing,
      // `run` gives 0, and `shares` stays as it was.
      if (database.run('INSERT INTO post_share VALUES (?, ?) ON CONFLICT DO NOTHING', [id, uid]))
        database.run('UPDATE post SET shares = shares + 1 WHERE id = ?', [id]);
    });
    return {};
  });
}
