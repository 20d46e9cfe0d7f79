import { lookupMessage } from '#l10n';
import { Chip } from '#ui/chips';
import { showToast } from '#ui/overlay';
import { canChoose, isFull } from './choices';
import type { TabChoices } from './tabChoices';

/** Mode, ranks, players: what a room for a game can tell. */
export function ChoiceSets({ choices }: { choices: TabChoices }) {
  return choices.sets.value.map((set) => {
    const chosen = choices.chosen.value.get(set) ?? [];
    const rules = choices.rulesOf(set);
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
          {set.secondaryTabList.map(({ secondaryTabId, name }, place) => (
            <Chip
              key={secondaryTabId}
              selected={chosen.includes(place)}
              disabled={!canChoose(rules, chosen, place)}
              onPress={() => toggle(place)}
            >
              <bdi>{name}</bdi>
            </Chip>
          ))}
        </div>
      </section>
    );
  });
}
