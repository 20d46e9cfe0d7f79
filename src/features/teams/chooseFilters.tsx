/*
 * Shows groups of chips in a sheet and hands the ticked ids to whoever opened it. The ids of all
 * groups live in one flat list, which starts from what the caller passes in. Pressing a chip
 * changes only that list; it leaves the sheet through the confirm button.
 */
import { useSignal } from '@preact/signals';
import { lookupMessage } from '#l10n';
import { showSheet } from '#ui/overlay';
import type { PictureName } from '#ui/pictures/names';
import { Picture } from '#ui/pictures/Picture';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { Chip } from '#ui/press/chips';

export interface Item {
  readonly id: string;
  readonly name: string;
  readonly picture?: PictureName | undefined;
}

interface Group {
  readonly id: string;
  readonly title: string;
  readonly items: readonly Item[];
}

/** Lets somebody tick any of many things. Gives nothing when it was dismissed. */
export function chooseFilters(title: string, groups: readonly Group[], initial: readonly string[]) {
  return showSheet<readonly string[]>((sheet) => <Filters groups={groups} initial={initial} confirm={sheet.close} />, {
    title,
    inRoom: true,
    name: 'PlayWallSectionFilterDialog',
  });
}

interface FiltersProps {
  groups: readonly Group[];
  initial: readonly string[];
  confirm: (ids: readonly string[]) => void;
}

function Filters({ groups, initial, confirm }: FiltersProps) {
  // An id that stands in two groups is ticked and cleared in both, since the list doesn't note the
  // group.
  const chosen = useSignal(initial);
  const toggle = (id: string) => {
    // A new array is assigned each time, since a signal tells its readers only about another
    // value, and the caller's own list stays untouched. With a and b ticked, pressing a leaves b,
    // and pressing c gives a, b, c.
    chosen.value = chosen.value.includes(id) ? chosen.value.filter((other) => other !== id) : [...chosen.value, id];
  };
  return (
    <div class="flex flex-col gap-5 px-4 pb-6">
      {groups.map(({ id: groupId, title, items }) => (
        <section key={groupId}>
          {groups.length > 1 && <h3 class="pb-3 font-semibold text-sm">{title}</h3>}
          <div class="flex flex-wrap gap-3">
            <Chip
              look="accent"
              selected={!items.some(({ id }) => chosen.value.includes(id))}
              onPress={() => {
                // Drops just the ids of this group, so that choices in the others stay. This chip
                // is selected whenever none of its group is ticked.
                chosen.value = chosen.value.filter((id) => !items.some((item) => item.id === id));
              }}
            >
              {lookupMessage('tip_home_unlimited')}
            </Chip>
            {items.map(({ id, name, picture }) => (
              <Chip
                key={id}
                look="accent"
                selected={chosen.value.includes(id)}
                icon={picture && <Picture name={picture} class="size-4" />}
                onPress={() => toggle(id)}
              >
                {name}
              </Chip>
            ))}
          </div>
        </section>
      ))}
      <div class="flex gap-3 *:flex-1">
        <CapsuleButton
          look="quiet"
          onPress={() => {
            // Also drops initial ids that no group shows. The sheet stays open, and the empty list
            // counts only once it is confirmed.
            chosen.value = [];
          }}
        >
          {lookupMessage('ladder_reset')}
        </CapsuleButton>
        <CapsuleButton onPress={() => confirm(chosen.value)}>{lookupMessage('confirm')}</CapsuleButton>
      </div>
    </div>
  );
}
