/*
 * Describes what rooms of a game can be narrowed down to, and matches rooms with wishes by the ids
 * of these choices. The ids are not written down anywhere: they are computed from the tab, the
 * place of the set and the place of the choice. The same computation fills a table of tags when
 * the module loads, and fits goes back from an id to its set by arithmetic. So the numbers used in
 * all of these have to change together.
 */
import { create, type MessageInitShape } from '@bufbuild/protobuf';
import { SelectType } from '#proto/topic_channel/enums_pb';
import {
  GameTagFlag,
  type GameTagSchema,
  GameTagType,
  type SecondaryTabSet,
  SecondaryTabSetSchema,
  SecondaryTabSetSelectLimit,
} from '#proto/topic_channel/tab_pb';
import { tagId } from '#server/profile/tagCollections';
import { named } from './names';
import { type RoomTab, roomTabs } from './tabs';

type Choice = readonly [name: string, flag?: GameTagFlag];
interface ChoiceSet {
  readonly title: string;
  readonly type: GameTagType;
  /**
   * Up to three choices may be taken instead of one, and "Any" is offered as well.
   */
  readonly several?: boolean;
  readonly limit?: SecondaryTabSetSelectLimit;
  readonly choices: readonly Choice[];
}

const players: ChoiceSet = {
  title: 'Players wanted',
  type: GameTagType.GAME_TAG_PLAYERS_NUM,
  choices: [['+1'], ['+2'], ['+3'], ['+4']],
};
const mode: ChoiceSet = {
  title: 'Mode',
  type: GameTagType.GAME_TAG_MODE,
  choices: [
    ['Classic', GameTagFlag.FLAG_CLASSIC],
    ['Ranked', GameTagFlag.FLAG_RANKING],
  ],
};

/** What a room of a game can be narrowed down to. Never change the order: the ids of the choices follow from it. */
const choiceSets: Readonly<Record<number, readonly ChoiceSet[]>> = {
  201: [
    {
      ...mode,
      choices: [...mode.choices, ['Lovers', GameTagFlag.FLAG_LOVER], ['Magic Chess', GameTagFlag.FLAG_CHESS]],
    },
    {
      title: 'Rank',
      type: GameTagType.GAME_TAG_RANK,
      several: true,
      limit: SecondaryTabSetSelectLimit.THREE_CONSECUTIVE_ONLY,
      choices: [['Warrior'], ['Elite'], ['Master'], ['Grandmaster'], ['Epic'], ['Legend'], ['Mythic']],
    },
    players,
  ],
  202: [mode, players],
  203: [mode, { title: 'Map', type: GameTagType.GAME_TAG_MAP, choices: [['Erangel'], ['Miramar'], ['Sanhok']] }, players],
  205: [players],
};

/**
 * Ids that each set has to itself. A tab has 100 ids, so it can hold five sets of at most 20
 * choices; more would run into the ids of the next set or tab.
 */
const setSize = 20;

/**
 * Builds new records at each call. "Epic" is the fifth choice in the second set of tab 201, so its
 * id is 201 * 100 + 1 * 20 + 4 + 1 = 20125. A tab without sets gives an empty list.
 */
export const secondaryTabSetsOf = (tab: RoomTab, language = 'en'): MessageInitShape<typeof SecondaryTabSetSchema>[] =>
  (choiceSets[tab.id] ?? []).map(({ title, type, several, limit, choices }, set) => ({
    title: named(title, language),
    gameTagType: type,
    selectType: several ? SelectType.MULTIPLE : SelectType.SINGLE,
    selectLimit: limit,
    maxSelected: several ? 3 : 1,
    // Whoever comes is welcome; the mode and how many are missing has to be said.
    specialSecondaryTabList: several || type === GameTagType.GAME_TAG_MAP ? [{ name: named('Any', language) }] : [],
    secondaryTabList: choices.map(([name, flag], place) => ({
      secondaryTabId: tab.id * 100 + set * setSize + place + 1,
      name: named(name, language),
      // The same as in people's game cards
      localizeId: type === GameTagType.GAME_TAG_RANK ? tagId({ id: 'rank' }, name) : '',
      flag,
    })),
  }));

/** What was chosen of them. */
export function chosenSetsOf(tab: RoomTab, ids: readonly number[], language = 'en'): SecondaryTabSet[] {
  const sets = secondaryTabSetsOf(tab, language).map((set) => create(SecondaryTabSetSchema, set));
  // Ids of other tabs match nothing here and drop out. Of 20102 and 20125, tab 201 keeps "Ranked"
  // in the first set and "Epic" in the second; the set of players ends up empty and is left out
  // below.
  for (const set of sets) set.secondaryTabList = set.secondaryTabList.filter(({ secondaryTabId }) => ids.includes(secondaryTabId));
  return sets.filter(({ secondaryTabList }) => secondaryTabList.length);
}

/**
 * Names stay in English here, because they are the keys by which gameTagsOf translates them for
 * each reader.
 */
const tags = new Map<number, MessageInitShape<typeof GameTagSchema>>(
  roomTabs.flatMap((tab) =>
    secondaryTabSetsOf(tab).flatMap(({ gameTagType: type, secondaryTabList = [] }) =>
      secondaryTabList.map(({ secondaryTabId = 0, name, flag }) => [secondaryTabId, { type, name, flag }] as const),
    ),
  ),
);

export const gameTagsOf = (secondaryTabIds: readonly number[], language = 'en') =>
  secondaryTabIds.flatMap((id) => {
    const tag = tags.get(id);
    // An id that no tab has is skipped, so the result can be shorter than the list of ids.
    return tag ? [{ ...tag, name: named(tag.name ?? '', language) }] : [];
  });

/** Whether a room with these choices is what somebody looks for: one of the wished choices from each set. */
export function fits(had: readonly number[], wished: readonly number[]): boolean {
  // Places count from 1, so one is taken off first: 20120 would still belong to the set that
  // starts at 20101, as 20119 / 20 and 20100 / 20 both round down to 1005.
  const setOf = (id: number) => Math.floor((id - 1) / setSize);
  // Wishes for 20101, 20102 and 20125 are met by a room with 20102 and 20125, but not by one with
  // 20102 alone. Without wishes every room fits.
  return wished.every((id) => wished.some((other) => setOf(other) === setOf(id) && had.includes(other)));
}
