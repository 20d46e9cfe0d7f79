import { Chip } from '#ui/chips';
import { canChoose } from './choices';
import type { TabChoices } from './tabChoices';

/** Mode, ranks, players: what a room for a game can tell. */
export function ChoiceSets({ choices }: { choices: TabChoices }) {
  return choices.sets.value.map((set) => {
    const chosen = choices.chosen.value.get(set) ?? [];
    return (
      <section key={set.title} aria-label={set.title} class="px-4 pt-3">
        <h2 class="flex min-h-10.5 items-center font-bold text-sm">{set.title}</h2>
        {set.subTitle && <p class="pb-2 text-accent text-xs">{set.subTitle}</p>}
        <div class="flex flex-wrap gap-2">
          {set.secondaryTabList.map(({ secondaryTabId, name }, place) => (
            <Chip
              key={secondaryTabId}
              selected={chosen.includes(place)}
              disabled={!canChoose(set, chosen, place)}
              onPress={() => choices.toggle(set, place)}
            >
              <bdi>{name}</bdi>
            </Chip>
          ))}
        </div>
      </section>
    );
  });
}
