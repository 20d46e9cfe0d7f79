import { lookupMessage } from '#l10n';
import { SelectType } from '#proto/topic_channel/enums_pb';
import { GameTagType, type SecondaryTabSet } from '#proto/topic_channel/tab_pb';

type Choices = Pick<SecondaryTabSet, 'gameTagType' | 'selectType' | 'secondaryTabList'>;

/** "2 wanted" for "+2", which could mean anything beside the name of a room */
export const playersWanted = (count: string): string =>
  lookupMessage('channel_publish_channel_tag_num_players', { count: count.replace('+', '') });

/** By which numbers the service knows what was chosen */
export const idsOf = (sets: readonly Choices[]): number[] =>
  sets.flatMap(({ secondaryTabList }) => secondaryTabList.map(({ secondaryTabId }) => secondaryTabId));

const namesOf = ({ secondaryTabList }: Choices) => secondaryTabList.flatMap(({ name }) => name || []);

/** What the owner of a room for a game told about it, in a line: "Epic-Mythic | +2 Need: Tank / Mage". */
export function choicesText(sets: readonly Choices[]): string {
  const all = sets.filter(({ gameTagType }) => gameTagType !== GameTagType.GAME_TAG_MODE);
  const isNeed = ({ gameTagType }: Choices) => gameTagType === GameTagType.GAME_TAG_LANE;
  const facts = all
    .filter((set) => !isNeed(set))
    .flatMap((set) => {
      const names = namesOf(set);
      const ends = [...new Set([names[0], names.at(-1)])];
      if (set.selectType === SelectType.CONTINUOUS) return ends.join('-') || [];
      if (set.gameTagType !== GameTagType.GAME_TAG_PLAYERS_NUM) return names;
      return names.map(playersWanted);
    });
  const needs = all.filter(isNeed).flatMap(namesOf);
  if (!facts.length) return '';
  return facts.join(' | ') + (needs.length ? ` ${lookupMessage('channel_publish_channel_tag_need_land')} ${needs.join(' / ')}` : '');
}

/** The mode in which the game is played there, or several. */
export const modeOf = (sets: readonly Choices[]): string =>
  sets
    .filter(({ gameTagType }) => gameTagType === GameTagType.GAME_TAG_MODE)
    .flatMap(namesOf)
    .join('/');
