/*
 * Lets the world's people react to what others write: they like posts, comment on them, answer
 * comments and like these. Each exported function does at most one such deed per call: it first
 * leaves it to chance whether to act, then picks one candidate by query, and then acts through the
 * same functions as the requests of the app. Checks, limits and notices are therefore the same for
 * both. No state is kept between calls; what has been done already is read from the database.
 */
import { mentionPlainText } from '#core/mentions';
import { PostLabel } from '#proto/ugc/enums_pb';
import type { Random } from '#server/base/random';
import type { Service } from '#server/base/service';
import { spokenIn } from '#server/configuration/names';
import { userInfoOf } from '#server/profile/people';
import { answerFor, signOf } from '#server/world/answers';
import { lineFor } from '#server/world/lines';
import { understand } from '#server/world/understanding';
import { writeComment } from './comments';
import { like, likeComment } from './likes';

/**
 * One hour; older posts and comments get no reaction from here.
 */
const FRESH_MS = 3_600_000;
/**
 * The query asks for fewer than this, so the eighth like is the last that can come from here.
 */
const MOST_LIKES = 8;
/**
 * A comment must be at least twelve seconds old before it is answered, so that the answer doesn't
 * come at once.
 */
const THINK_MS = 12_000;
const emojis = ['👏👏', '😍', '😂😂', '🔥', '❤️❤️', '🥰', '👍'];

/** One of the world's people soon likes what somebody has just written, and may say so; others follow now and then. */
export function reactToPosts(service: Service, random: Random): void {
  // Three calls in four end here, so how lively the world seems also depends on how often this is
  // called.
  if (!random.chance(0.25)) return;
  const { database, now } = service;
  const post = database.get<{ id: bigint; writer: bigint; content: string; is_card: bigint; is_commented: bigint; likes: bigint }>(
    `SELECT id, uid AS writer, content, card_id IS NOT NULL AS is_card, EXISTS (SELECT 1 FROM comment WHERE post_id = post.id) AS is_commented,
       (SELECT count(*) FROM post_like WHERE post_id = post.id) AS likes
     FROM post WHERE id > (SELECT max(id) - 50 FROM post) AND created_at > ? AND uid NOT IN (SELECT uid FROM world_person) AND label <> ${PostLabel.POST_LABEL_REGISTER}
       AND likes < ? ORDER BY random() LIMIT 1`,
    [now() - FRESH_MS, MOST_LIKES],
  );
  // The first like comes easily, further ones seldom: once a post with likes is picked, a call
  // goes on with a chance of 0.25 × 0.15, or about 4 in 100.
  if (!post || (post.likes && !random.chance(0.15))) return;
  // Sorting by the comparison puts those who speak the writer's language first; others get their
  // turn when none of these is left. Who already liked the post or is apart from its writer is
  // left out.
  const reader = database.get<{ uid: bigint }>(
    `SELECT uid FROM world_person WHERE uid NOT IN (SELECT uid FROM post_like WHERE post_id = ?)
       AND uid NOT IN (SELECT other FROM apart WHERE uid = ?) ORDER BY language = ? DESC, random() LIMIT 1`,
    [post.id, post.writer, spokenIn(userInfoOf(service, post.writer).language)],
  )?.uid;
  if (!reader) return;
  like(service, reader, post.id);
  // Cards are liked but not commented on. The first comment is likely, and later ones are rare.
  if (post.is_card || !random.chance(post.is_commented ? 0.15 : 0.6)) return;
  writeComment(service, {
    uid: reader,
    postId: post.id,
    content: post.content.trim() ? answerTo(service, random, post.content, reader, post.writer) : random.pick(emojis),
  });
}

/** What one of the world's people says to what somebody wrote below a post or as one, in the writer's language. */
function answerTo(service: Service, random: Random, text: string, by: bigint, to: bigint): string {
  // Without a known language the answer is in English.
  const language = userInfoOf(service, to).language || 'en';
  const heard = understand(mentionPlainText(text), language);
  const speech = { by, to, language };
  // What isn't understood gets a general line. What is understood gets a fitting answer, or a mere
  // sign if there is none.
  return heard === 'other' ? lineFor(service, random, 'comments', speech) : (answerFor(service, random, heard, speech) ?? signOf(random));
}

/** Whoever says something to one of the world's people below a post is answered there. */
export function answerComments(service: Service, random: Random): void {
  if (!random.chance(0.2)) return;
  const { database, now } = service;
  // Spoken to is whoever the comment replies to, else the writer of its parent, else the writer of
  // the post. A later comment by that person in the same thread counts as the answer to all before
  // it, so nobody is answered twice. Pairs that are apart are left out here because writeComment
  // would refuse them.
  const found = database.get<{ id: bigint; post_id: bigint; parent_id: bigint | null; uid: bigint; content: string; spoken_to: bigint }>(
    `SELECT comment.*, coalesce(comment.reply_to_uid, parent.uid, post.uid) AS spoken_to
     FROM comment JOIN post ON post.id = comment.post_id LEFT JOIN comment AS parent ON parent.id = comment.parent_id
     WHERE comment.id > (SELECT max(id) - 50 FROM comment) AND comment.created_at BETWEEN ?1 AND ?2
       AND comment.uid NOT IN (SELECT uid FROM world_person) AND spoken_to IN (SELECT uid FROM world_person)
       AND NOT EXISTS (
         SELECT 1 FROM comment AS answer
         WHERE answer.parent_id = coalesce(comment.parent_id, comment.id) AND answer.uid = spoken_to AND answer.id > comment.id)
       AND NOT EXISTS (SELECT 1 FROM apart WHERE apart.uid = spoken_to AND other IN (comment.uid, post.uid))
     ORDER BY random() LIMIT 1`,
    [now() - FRESH_MS, now() - THINK_MS],
  );
  if (!found) return;
  const { id, post_id: postId, parent_id, uid, content, spoken_to: by } = found;
  // Threads have just two levels. Comment 60 on the post is answered with parent 60; comment 70
  // below it also with parent 60, and with 70 as the one replied to.
  const thread = parent_id ? { parentId: parent_id, replyToId: id } : { parentId: id };
  writeComment(service, { uid: by, postId, content: answerTo(service, random, content, by, uid), ...thread });
}

/** What somebody answers pleases one of the world's people, too. */
export function likeAnswers(service: Service, random: Random): void {
  if (!random.chance(0.2)) return;
  const { database, now } = service;
  // Each fresh comment without any like is paired with each of the world's people who isn't apart
  // from its writer or the post's, and one pair is drawn. One like from anybody is enough to take
  // a comment out of the draw.
  const found = database.get<{ id: bigint; reader: bigint }>(
    `SELECT comment.id, world_person.uid AS reader FROM comment JOIN post ON post.id = post_id CROSS JOIN world_person
     WHERE comment.id > (SELECT max(id) - 50 FROM comment) AND comment.created_at > ?1 AND comment.uid NOT IN (SELECT uid FROM world_person)
       AND NOT EXISTS (SELECT 1 FROM comment_like WHERE comment_id = comment.id)
       AND NOT EXISTS (SELECT 1 FROM apart WHERE apart.uid = world_person.uid AND other IN (comment.uid, post.uid))
     ORDER BY random() LIMIT 1`,
    [now() - FRESH_MS],
  );
  if (found) likeComment(service, found.reader, found.id);
}
