/*
 * Fills in the game cards of the world's people: answers to a game's questions and, for the ranked
 * game, a record of play. chooseTags does so for a whole list with one shared generator, joinGame
 * for one person in a room that belongs to a game, and both go through writeCard. Records draw
 * from a generator of their own, seeded by uid, so writing one doesn't shift the picks of whoever
 * comes next.
 */
import { BattleType, MlbbSeason } from '#proto/core/tags/mlbb_pb';
import { createRandom, type Random } from '#server/base/random';
import type { Service } from '#server/base/service';
import { powerOf, saveRecord } from '#server/profile/gameRecords';
import { heroes } from '#server/profile/heroes';
import { userInfoOf } from '#server/profile/people';
import { collections, gameOf, tagId } from '#server/profile/tagCollections';
import { RANKED_GAME, saveTags, standingOf } from '#server/profile/tags';
import type { Room } from '#server/room/rooms';
import { FIRST_UID } from './people';

/** The games that people of the world play */
export const games = collections.filter(({ tabId }) => tabId);

/** Two heroes of the role that somebody plays */
function favouritesOf(role: string, uid: bigint): string[] {
  const able = heroes.filter((hero) => tagId({ id: 'role' }, hero.role) === role);
  // Wraps round the list: with 5 able heroes, uid 9 takes places 4 and 0. A single able hero is
  // named twice.
  return [0, 1].map((more) => tagId({ id: 'hero' }, able[(Number(uid) + more) % able.length]!.name));
}

/** Lets somebody of the world say how they play a game. */
function writeCard(service: Service, random: Random, uid: bigint, game: (typeof games)[number]) {
  const { nickname = '' } = userInfoOf(service, uid);
  const chosen = game.questions.map((question) => {
    if (question.tags) return [question.id, [tagId(question, random.pick(question.tags))]];
    // Neighbours are 7919 apart, so numbers stay distinct: FIRST_UID gets 104729000, the next uid
    // 104736919.
    return [question.id, [question.id === 'game_nickname' ? nickname : `${104_729_000n + (uid - FIRST_UID) * 7919n}`]];
  });
  const answers = Object.fromEntries(chosen);
  // Replaces the hero picked at random above. This waits until all questions are answered, because
  // it needs the chosen role.
  if (answers.hero) answers.hero = favouritesOf(answers.role?.[0] ?? '', uid);
  saveTags(service, uid, game.id, answers);
  if (game.id === RANKED_GAME) writeRecord(service, uid);
}

/** Who stands higher has also played more. */
function writeRecord(service: Service, uid: bigint) {
  const random = createRandom(Number(uid) * 31);
  const matches = (standingOf(service, uid).place + 1) * 180 + random.below(300);
  // With 640 matches, a share of 0.15 and a next() of 0.5 this gives 96. Fractions are cut off, so
  // a share of 0.004 gives 2.
  const some = (share: number) => Math.floor(matches * share * (0.5 + random.next()));
  const played = { matches, winRate: 45 + random.below(22), mvp: some(0.15) };
  saveRecord(service, uid, RANKED_GAME, {
    ...played,
    power: powerOf(played),
    legendary: some(0.06),
    savage: some(0.004),
    maniac: some(0.02),
    tripleKill: some(0.05),
    season: MlbbSeason.MLBB_SEASON_ALL,
    battleType: BattleType.BATTLE_TYPE_RANK,
    highestKill: 12 + random.below(16),
    highestAssist: 15 + random.below(18),
    longestWinStreak: 4 + random.below(12),
  });
}

/** Most people play a game or two. */
export function chooseTags(service: Service, uids: readonly bigint[]) {
  const random = createRandom(2);
  for (const uid of uids) {
    // The set drops a game drawn twice, so nobody's card is written two times here.
    for (const game of new Set([random.chance(0.6) ? games[0]! : random.pick(games), random.pick(games)])) {
      writeCard(service, random, uid, game);
    }
  }
}

/** Whoever sits with players plays the game as well. */
export function joinGame(service: Service, room: Room, uid: bigint) {
  const game = games.find(({ id }) => id === gameOf(room));
  // Somebody who already has tags for this game keeps them.
  const known = game && service.database.get('SELECT 1 FROM person_tags WHERE uid = ? AND collection = ?', [uid, game.id]);
  if (game && !known) writeCard(service, createRandom(Number(uid)), uid, game);
}
