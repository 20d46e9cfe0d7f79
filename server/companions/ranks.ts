import type { Service } from '#server/base/service';
import type { GameRecord } from '#server/profile/gameRecords';
import { collections, tagId } from '#server/profile/tagCollections';

/** The ranks of a game, the lowest first; none where it has none. */
export function ranksOf(game: string): { id: string; name: string }[] {
  const question = collections.find(({ id }) => id === game)?.questions.find(({ id }) => id === 'rank');
  return (question?.tags ?? []).map((name) => ({ id: tagId(question!, name), name }));
}

/** What speaks for a player in the game itself: their rank, how near it is to the highest, and their strength where that has been read. */
export function standingIn({ database }: Service, uid: bigint, game: string) {
  const card = database.get<{ chosen: string; record: string | null }>(
    'SELECT chosen, record FROM person_tags WHERE uid = ? AND collection = ?',
    [uid, game],
  );
  if (!card) return { power: 0 };
  const chosen: string | undefined = JSON.parse(card.chosen).rank?.[0];
  const ranks = ranksOf(game);
  const place = ranks.findIndex(({ id }) => id === chosen);
  const record = JSON.parse(card.record ?? '{}') as Partial<GameRecord>;
  return { rank: ranks[place]?.name, below: ranks.length - 1 - place, power: record.isUnproven ? 0 : (record.power ?? 0) };
}
