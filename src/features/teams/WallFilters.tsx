/*
 * Builds the row of filter chips above the wall from the tag sections of the chosen game, plus
 * gender and, for one game, topics. Each chip reads its current choice from the wall's signals,
 * opens a dialog, and hands the result to the wall's setters. Nothing is kept here: the wall owns
 * the filters, and the chips are drawn again from it.
 */
import { pictureOfTag } from '#features/people/gamePictures';
import { RANKED_GAME } from '#features/people/rankedGame';
import { useTopics } from '#features/posts/creator/topics';
import { lookupMessage } from '#l10n';
import { Gender } from '#proto/core/enums_pb';
import { type Section, WellKnownType } from '#proto/core/tags/tags_pb';
import { showActionSheet } from '#ui/overlay';
import { Picture } from '#ui/pictures/Picture';
import { chooseFilters, type Item } from './chooseFilters';
import { games } from './games';
import type { Wall } from './wall';

/** Narrows the wall by who the players are, how they play, and what they write about. */
export function WallFilters({ wall }: { wall: Wall }) {
  const isFirstGame = wall.game.value === RANKED_GAME;
  return (
    <div class="scrollbar-none flex h-full items-center gap-3 overflow-x-auto bg-night px-4">
      <GenderFilter wall={wall} />
      {groupsOf(games.value.find(({ id }) => id === wall.game.value)?.sections ?? []).map((sections) => (
        <TagFilter key={sections[0]!.id} sections={sections} wall={wall} />
      ))}
      {isFirstGame && <TopicFilter wall={wall} />}
    </div>
  );
}

const { RANK, LANE, ROLE } = WellKnownType;

/** Lane and role are one question to players. */
function groupsOf(sections: readonly Section[]): Section[][] {
  // With rank, lane and role this gives [[rank], [lane, role]]: role is taken out of the row and
  // comes back inside lane's group. Without a lane, role keeps a chip of its own. A group has at
  // least the section it was made from, which the use of sections[0]! relies on.
  const hasLane = sections.some(({ wellKnownType }) => wellKnownType === LANE);
  return sections
    .filter(({ wellKnownType }) => !(hasLane && wellKnownType === ROLE))
    .map((section) =>
      section.wellKnownType === LANE ? sections.filter(({ wellKnownType: type }) => type === LANE || type === ROLE) : [section],
    );
}

/**
 * For a joined group the first section is asked. Lane and role share one title, so it doesn't
 * matter which of them comes first.
 */
function titleOf({ id, wellKnownType, localizedName }: Section): string {
  if (wellKnownType === RANK) return lookupMessage('play_wall_filter_field_rank');
  if (wellKnownType === LANE || wellKnownType === ROLE) return lookupMessage('play_wall_filter_field_lane_role');
  return id.includes('playing_time') ? lookupMessage('play_wall_filter_field_time') : localizedName;
}

/** What a filter is called: its only choice, or how many there are. */
function labelOf(title: string, items: readonly Item[], chosen: readonly string[]): string {
  // With exactly one choice its name is shown. The title stands in when nothing is chosen, and
  // also when the chosen id is not among the items on offer.
  if (chosen.length > 1) return lookupMessage('tip_home_filter_count', { n: chosen.length });
  return items.find(({ id }) => id === chosen[0])?.name ?? title;
}

/**
 * Each row has the value, its name in the dialog and its name on the chip. They differ in the
 * first row: the dialog says "all", while the chip, with nothing chosen, names the question.
 */
const genders = [
  [Gender.GENDER_UNDEFINED, 'order_filter_all', 'tip_home_gender'],
  [Gender.FEMALE, 'tip_home_female', 'tip_home_female'],
  [Gender.MALE, 'tip_home_male', 'tip_home_male'],
] as const;

function GenderFilter({ wall: { gender, setGender } }: { wall: Wall }) {
  const choose = () =>
    void showActionSheet(
      genders.map(([one, name]) => ({ label: lookupMessage(name), action: () => setGender(one) })),
      { label: 'tip_home_gender', inRoom: true },
    );
  // Relies on the wall's gender being one of the three values above; a further one would need its
  // own row.
  const [, , label] = genders.find(([one]) => one === gender.value)!;
  return <FilterChip label={lookupMessage(label)} on={gender.value !== Gender.GENDER_UNDEFINED} onPress={choose} />;
}

function TagFilter({ sections, wall }: { sections: readonly Section[]; wall: Wall }) {
  const { tags, setTags } = wall;
  // A joined chip keeps its sections apart as groups, because the wall stores chosen tags by
  // section id.
  const groups = sections.map((section) => {
    const { id, localizedName, tagsSelectorInput } = section;
    return {
      id,
      title: localizedName,
      items: (tagsSelectorInput?.tags ?? []).map((tag) => ({
        id: tag.id,
        name: tag.localizedName,
        picture: pictureOfTag(wall.game.value, section, tag),
      })),
    };
  });
  // Sections without a stored choice add nothing. The flat list covers all sections of the chip,
  // so one lane and one role count as 2 on the label.
  const chosen = groups.flatMap(({ id }) => tags.value.get(id) ?? []);
  const title = titleOf(sections[0]!);
  const items = groups.flatMap((group) => group.items);
  if (!items.length) return null;
  async function choose() {
    // No result leaves the filters alone, whereas an empty list is a choice too and clears them.
    const ids = await chooseFilters(title, groups, chosen);
    // Sorts the flat answer back into sections. With lane items a and b, role item c and the
    // answer [c, a], lane gets [a] and role [c]. Sections with nothing chosen get an empty list
    // rather than no entry.
    if (ids) setTags(new Map(groups.map((group) => [group.id, group.items.flatMap(({ id }) => (ids.includes(id) ? id : []))])));
  }
  return <FilterChip label={labelOf(title, items, chosen)} on={chosen.length > 0} onPress={choose} />;
}

function TopicFilter({ wall: { topics, setTopics } }: { wall: Wall }) {
  // The dialog works with string ids, so topic ids become strings on the way in and bigints again
  // on the way out. Until topics are known there are no items, and no chip.
  const known = useTopics();
  const items = known.map(({ id, name }) => ({ id: String(id), name: `#${name}` }));
  const chosen = topics.value.map(String);
  const title = lookupMessage('play_wall_filter_field_topic');
  if (!items.length) return null;
  async function choose() {
    const ids = await chooseFilters(title, [{ id: 'topic', title: '', items }], chosen);
    if (ids) setTopics(ids.map(BigInt));
  }
  return <FilterChip label={labelOf(title, items, chosen)} on={chosen.length > 0} onPress={choose} />;
}

/**
 * The look shared by all filters; "on" inverts the colours, so that a narrowed wall can be told
 * from the chip alone.
 */
const FilterChip = ({ label, on, onPress }: { label: string; on: boolean; onPress: () => unknown }) => (
  <button
    type="button"
    aria-haspopup="dialog"
    class={`pressable touch-target flex min-h-6 shrink-0 items-center gap-1 rounded-full px-2.5 font-semibold text-2xs ${on ? 'bg-ink text-surface' : 'border-[1.5px] border-ink/10'}`}
    onClick={() => void onPress()}
  >
    {label}
    <Picture name="assets/ladder_players/ic_brinzel_triangle.webp" class="size-3" />
  </button>
);
