import { unaryCall } from '#core/rpc';
import { lookupMessage } from '#l10n';
import type { Tag } from '#proto/core/tags/tag_pb';
import type { AutoValidationSetting, GroupTag } from '#proto/group/group_info_pb';
import { Profile } from '#proto/profile/profile_pb';
import { useFetched } from '#ui/lists/useFetched';
import { Picture } from '#ui/pictures/Picture';
import { GameTagChip } from '#ui/press/chips';

/** The game whose rank and power can open a group */
export const GAME = 'mobile_legends';

/** Who may join a group without being checked: people in a place, or players of some strength or rank. */
export type Condition = Exclude<AutoValidationSetting['validation'], { case: undefined }>;
export type ConditionKind = Exclude<Condition['case'], 'none'>;

const names = {
  position: 'group_verify_condition_location',
  power: 'group_verify_condition_power',
  rank: 'group_verify_condition_rank',
} as const;

export const conditionIcons = {
  position: 'assets/group/local.webp',
  power: 'assets/group/ic_power.webp',
  rank: 'assets/group/img_gamecard_rank.webp',
} as const;

export const conditionName = (kind: Condition['case'] | undefined): string => (kind && kind !== 'none' ? lookupMessage(names[kind]) : '');

/** Power and rank are those of one game: other groups can only ask for a place. */
export const kindsFor = (groupTags: readonly GroupTag[]): readonly ConditionKind[] =>
  groupTags.some(({ gameId }) => gameId === GAME) ? ['position', 'power', 'rank'] : ['position'];

export function fitsTopics(setting: AutoValidationSetting | undefined, groupTags: readonly GroupTag[]): boolean {
  const kind = setting?.validation.case;
  return !kind || kind === 'none' || kindsFor(groupTags).includes(kind);
}

/** The ranks of the game, the lowest first. */
export async function loadRanks(): Promise<readonly Tag[]> {
  const { tagCollection } = await unaryCall(Profile.method.getMyTags, { collectionId: GAME });
  return tagCollection?.sections.find(({ id }) => id === 'rank')?.tagsSelectorInput?.tags ?? [];
}

interface ConditionValueProps {
  condition: Condition;
  /** What to say while nothing is chosen */
  empty?: string;
}

/** What a condition asks for: a city, "1000-5000", or the first and last of some ranks. */
export function ConditionValue({ condition, empty = '' }: ConditionValueProps) {
  switch (condition.case) {
    case 'position':
      return <>{condition.value.placeName || condition.value.placeMark?.cityName || empty}</>;
    case 'power': {
      const { minPower, maxPower } = condition.value;
      return <>{maxPower ? `${minPower}-${maxPower}` : empty}</>;
    }
    case 'rank':
      return condition.value.ranks.length ? <RankRange ids={condition.value.ranks} /> : empty;
    default:
      return null;
  }
}

function RankRange({ ids }: { ids: readonly string[] }) {
  const chosen = (useFetched(loadRanks) ?? []).filter(({ id }) => ids.includes(id));
  const [first, last] = [chosen[0], chosen.at(-1)];
  if (!first || !last) return null;
  return (
    <span class="flex items-center gap-1.5">
      <Rank tag={first} />
      {chosen.length > 2 && '-'}
      {last !== first && <Rank tag={last} />}
    </span>
  );
}

const Rank = ({ tag }: { tag: Tag }) => (
  <GameTagChip icon={<Picture name="assets/group/img_gamecard_rank.webp" class="size-3.5" />}>{tag.localizedName}</GameTagChip>
);
