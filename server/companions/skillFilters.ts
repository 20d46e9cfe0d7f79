/*
 * Builds the filters by which companions for a game can be narrowed down, and turns chosen filter
 * ids back into conditions. The ids tie the two together: what filtersFor writes, such as
 * price_150 or win, wishesFrom must recognise by the same spelling.
 */
import type { MessageInitShape } from '@bufbuild/protobuf';
import { GameAccompany } from '#proto/game_accompany/game_accompany_pb';
import { FilterChoice, FilterType, type SkillListFilterGroupSchema } from '#proto/gameaccompany/companion_pb';
import { languageOf } from '#server/base/caller';
import type { Router } from '#server/base/service';
import { named } from '#server/configuration/names';
import { RANKED_GAME } from '#server/profile/tags';
import { ranksOf } from './ranks';

type FilterGroup = MessageInitShape<typeof SkillListFilterGroupSchema>;

const prices = [100, 150, 200];
const genders = { gender_male: 1, gender_female: 2 } as const;

/** What companions for a game can be chosen by. */
function filtersFor(game: string, language: string): FilterGroup[] {
  // Only ranks can be combined. The group's name is translated here, but names of filters must
  // arrive translated.
  const group = (name: string, type: FilterType, filters: readonly (readonly [value: string, name: string])[]): FilterGroup => ({
    name: named(name, language),
    filterChoice: type === FilterType.FILTER_TYPE_RANK ? FilterChoice.FILTER_CHOICE_MULTIPLE : FilterChoice.FILTER_CHOICE_SINGLE,
    filters: filters.map(([value, text]) => ({ value, name: text, type })),
  });
  const ranks = ranksOf(game);
  return [
    group('Gender', FilterType.FILTER_TYPE_GENDER, [
      ['gender_male', named('Male', language)],
      ['gender_female', named('Female', language)],
    ]),
    group(
      'Price',
      FilterType.FILTER_TYPE_PRICE,
      prices.map((price) => [`price_${price}`, `≤ ${price}`]),
    ),
    ...(ranks.length
      ? [
          group(
            'Rank',
            FilterType.FILTER_TYPE_RANK,
            ranks.map(({ id, name }) => [id, name]),
          ),
        ]
      : []),
    ...(game === RANKED_GAME ? [group('Promised win', FilterType.FILTER_TYPE_WIN, [['win', named('Yes', language)]])] : []),
  ];
}

export interface Wishes {
  /**
   * MAX_SAFE_INTEGER when no price was chosen. Of several, the lowest holds: price_100 with
   * price_200 gives 100.
   */
  highestPrice: number;
  ranks: readonly string[];
  /**
   * 0 when no gender was chosen; if both were, the first in genders is taken.
   */
  gender: number;
  promisesWin: boolean;
}

/** What the chosen filters ask for. Links also know "mobile_legends_rank_3": one of the three highest ranks. */
export function wishesFrom(games: readonly string[], values: readonly string[]): Wishes {
  const ranks = games.map((game) => ranksOf(game).map(({ id }) => id));
  // The first such value with a digit above 0 decides, and rank ids chosen singly are then
  // ignored. It takes that many from the end of each game's list, so ranksOf must go from lowest
  // to highest.
  const best = values.map((value) => Number(/_rank_(\d)$/.exec(value)?.[1] ?? 0)).find(Boolean);
  const gender = Object.entries(genders).find(([id]) => values.includes(id))?.[1] ?? 0;
  return {
    highestPrice: Math.min(
      Number.MAX_SAFE_INTEGER,
      ...values.flatMap((value) => /^price_(\d{1,9})$/.exec(value)?.slice(1).map(Number) ?? []),
    ),
    ranks: best ? ranks.flatMap((all) => all.slice(-best)) : ranks.flat().filter((rank) => values.includes(rank)),
    gender,
    promisesWin: values.includes('win'),
  };
}

export function routes(router: Router) {
  // The id may come with or without the prefix accompany_.
  router.rpc(GameAccompany.method.getSkillListFilter, ({ collectionId }, context) => ({
    filterGroups: filtersFor(collectionId.replace(/^accompany_/, ''), languageOf(context)),
  }));
}
