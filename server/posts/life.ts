import type { Service } from '#server/service';
import type { Random } from '#server/world/random';
import { like, likeComment, writeComment } from './comments';

const FRESH_MS = 3_600_000;
const MOST_LIKES = 8;
const words = ['👏👏', '😍', '😂😂', '🔥', '❤️❤️', '🥰', '👍'];

/** One of the world's people soon likes what somebody has just written, and may say so; others follow now and then. */
export function reactToPosts(service: Service, random: Random): void {
  if (!random.chance(0.25)) return;
  const { database, now } = service;
  const found = database.get<{ id: bigint; reader: bigint; likes: bigint }>(
    `SELECT post.id, world_person.uid AS reader, (SELECT count(*) FROM post_like WHERE post_id = post.id) AS likes FROM post CROSS JOIN world_person
     WHERE post.id > (SELECT max(id) - 50 FROM post) AND created_at > ?1 AND post.uid NOT IN (SELECT uid FROM world_person) AND NOT by_itself
       AND likes < ?2
       AND NOT EXISTS (SELECT 1 FROM post_like WHERE post_id = post.id AND post_like.uid = world_person.uid)
       AND post.uid NOT IN (SELECT other FROM apart WHERE uid = world_person.uid)
     ORDER BY random() LIMIT 1`,
    [now() - FRESH_MS, MOST_LIKES],
  );
  if (!found || (found.likes && !random.chance(0.15))) return;
  like(service, found.reader, found.id);
  if (random.chance(0.3)) writeComment(service, { uid: found.reader, postId: found.id, content: random.pick(words) });
}

/** What somebody answers pleases one of the world's people, too. */
export function likeAnswers(service: Service, random: Random): void {
  if (!random.chance(0.2)) return;
  const { database, now } = service;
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
