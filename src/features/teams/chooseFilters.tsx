import { useSignal } from '@preact/signals';
import { lookupMessage } from '#l10n';
import { CapsuleButton } from '#ui/CapsuleButton';
import { Chip } from '#ui/chips';
import { showSheet } from '#ui/overlay';

export interface Item {
  readonly id: string;
  readonly name: string;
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
  const chosen = useSignal(initial);
  const toggle = (id: string) => {
    chosen.value = chosen.value.includes(id) ? chosen.value.filter((other) => other !== id) : [...chosen.value, id];
  };
  return (
    <div class="flex flex-col gap-5 px-4 pb-6">
      {groups.map(({ id: groupId, title, items }) => (
        <section key={groupId}>
          {groups.length > 1 && <h3 class="pb-3 font-semibold text-sm">{title}</h3>}
          <div class="flex flex-wrap gap-3">
            {items.map(({ id, name }) => (
              <Chip key={id} look="accent" selected={chosen.value.includes(id)} onPress={() => toggle(id)}>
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
