/*
 * Renders a section of chips for each set of choices and sends the taps to the shared choices
 * object. That object holds what is chosen, as places in the set's list, and gives the rules; the
 * signals read here bring the change back as a new render. The rules also decide which chips can
 * be tapped at the moment.
 */
import { isRightToLeft, lookupMessage } from '#l10n';
import { SelectType } from '#proto/topic_channel/enums_pb';
import { GameTagType } from '#proto/topic_channel/tab_pb';
import { showToast } from '#ui/overlay';
import { Picture } from '#ui/pictures/Picture';
import { Chip } from '#ui/press/chips';
import { canChoose, isFull } from './choices';
import type { TabChoices } from './tabChoices';

/**
 * Compared with the name of a chosen player option, so it must match the service's text exactly.
 */
const FOUR_MORE = '+4';

const LEFT = 'assets/channel/ic_general_arrows_left_1.webp';
const RIGHT = 'assets/channel/ic_general_arrows_right_1.webp';

/** Mode, ranks, players: what a room for a game can tell. */
export function ChoiceSets({ choices }: { choices: TabChoices }) {
  // They point away from what lies between the ends of a range.
  const [first, last] = isRightToLeft.value ? ([RIGHT, LEFT] as const) : ([LEFT, RIGHT] as const);
  return choices.sets.value.map((set) => {
    // A set nobody has touched may have no entry; an empty list then marks its special chips as
    // selected.
    const chosen = choices.chosen.value.get(set) ?? [];
    const rules = choices.rulesOf(set);
    // The arrows go on the first and last entries of chosen, which counts on ascending places. For
    // 2 to 5 they stand on 2 and 5; a single chosen place carries both.
    const isRange = set.selectType === SelectType.CONTINUOUS;
    // A team of five takes longer to come together.
    const wantsMany =
      set.gameTagType === GameTagType.GAME_TAG_PLAYERS_NUM && chosen.some((place) => set.secondaryTabList[place]?.name === FOUR_MORE);
    // Compares the places before the tap, from this render, with those after it. The message about
    // the limit comes only when the tap added something and the set is now full, so taking a
    // choice away stays quiet.
    function toggle(place: number) {
      choices.toggle(set, place);
      const now = choices.chosen.peek().get(set) ?? [];
      if (now.length > chosen.length && isFull(rules, now)) showToast(lookupMessage('select_max_toast', { n: set.maxSelected }));
    }
    return (
      <section key={set.title} aria-label={set.title} class="px-4 pt-3">
        <h2 class="flex min-h-10.5 items-center font-bold text-sm">{set.title}</h2>
        {set.subTitle && <p class="pb-2 text-accent text-xs">{set.subTitle}</p>}
        <div class="flex flex-wrap gap-2">
          {set.specialSecondaryTabList.map(({ secondaryTabId, name }) => (
            <Chip key={secondaryTabId} selected={!chosen.length} disabled={!choices.mayBeAny(set)} onPress={() => choices.clear(set)}>
              {name}
            </Chip>
          ))}
          {set.secondaryTabList.map(({ secondaryTabId, name }, place) => (
            <Chip
              key={secondaryTabId}
              selected={chosen.includes(place)}
              disabled={!canChoose(rules, chosen, place)}
              onPress={() => toggle(place)}
            >
              {isRange && place === chosen[0] && <Picture name={first} class="size-4" />}
              <bdi>{name}</bdi>
              {isRange && place === chosen.at(-1) && <Picture name={last} class="size-4" />}
            </Chip>
          ))}
        </div>
        {wantsMany && <p class="pt-2 text-ink-quiet text-xs">{lookupMessage('team_games_toast')}</p>}
      </section>
    );
  });
}
