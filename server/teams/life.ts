import type { Random } from '#server/base/random';
import type { Service } from '#server/base/service';
import { named } from '#server/configuration/names';
import { hasWay } from '#server/contacts/gate';
import { writeComment } from '#server/posts/comments';
import { answerCard, words } from './answers';
import { postWanted, type WantedRow } from './wall';

const FRESH_MS = 3_600_000;
const OLD_MS = 6 * 3_600_000;
/** So many of the world's people answer one card. */
const ANSWERS = 3;

/** Whoever puts up a team card soon hears from people who play the same game, first from those with whom they can talk. */
export function answerCards(service: Service, random: Random): void {
  if (!random.chance(0.1)) return;
  const { database, now } = service;
  const card = database.get<{ post_id: bigint; writer: bigint; collection: string; language: string; answers: bigint }>(
    `SELECT post.id AS post_id, card.uid AS writer, card.collection, profile.language,
       (SELECT count(*) FROM comment JOIN world_person USING (uid) WHERE post_id = post.id AND comment.created_at > card.updated_at) AS answers
     FROM wanted_post AS card JOIN post ON card_id = card.id JOIN profile ON profile.uid = card.uid
     WHERE card.updated_at > ?1 AND card.uid NOT IN (SELECT uid FROM world_person) AND answers < ?2
     ORDER BY random() LIMIT 1`,
    [now() - FRESH_MS, ANSWERS],
  );
  if (!card) return;
  const { post_id: postId, writer, collection, language, answers } = card;
  const player = database.get<{ uid: bigint }>(
    `SELECT uid FROM world_person JOIN person_tags USING (uid) WHERE collection = ?1
       AND uid NOT IN (SELECT uid FROM comment WHERE post_id = ?2) AND uid NOT IN (SELECT other FROM apart WHERE uid = ?3)
     ORDER BY world_person.language <> ?4, random() LIMIT 1`,
    [collection, postId, writer, language],
  )?.uid;
  if (!player) return;
  // On the card they say one thing, and to the writer another: both show at the same time.
  const [comment, message] = [0n, 1n].map((next) => words[Number(answers + next) % words.length]!) as [string, string];
  writeComment(service, { uid: player, postId, content: named(comment, language) });
  if (hasWay(service, player, writer)) answerCard(service, player, postId, message, language);
}

/** The world's people look for players anew now and then: there is always a card from today. */
export function renewCards(service: Service, random: Random): void {
  const old = service.database.all<WantedRow>(
    'SELECT * FROM wanted_post WHERE uid IN (SELECT uid FROM world_person) AND updated_at < ? AND attachments IS NULL',
    [service.now() - OLD_MS],
  );
  if (!old.length) return;
  const { uid, collection, content, topic_id } = random.pick(old);
  postWanted(service, { uid, collection, content, ...(topic_id && { topicId: topic_id }) });
}
