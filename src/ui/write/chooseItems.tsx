/*
 * Shows a sheet of chips, with tabs when there is more than one group, and hands the chosen ids to
 * the caller through the sheet's close. One selection serves all groups, so changing the tab keeps
 * what was chosen under another. Each press goes through toggle, which holds the limit.
 */
import { useMemo } from 'preact/hooks';
import { lookupMessage } from '#l10n';
import { showSheet, showToast } from '#ui/overlay';
import { BadgeTabBar } from '#ui/pages/BadgeTabBar';
import { createTabController } from '#ui/pages/tabs';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { Chip } from '#ui/press/chips';
import { createSelection, MOST_CHOICES } from './selection';

interface Item {
  id: string;
  name: string;
}
type ItemGroups = ReadonlyMap<string, readonly Item[]>;

/** Lets somebody choose up to five of many things, which may stand in groups. Gives their ids, or nothing when it was dismissed. */
export function chooseItems(title: string, groups: ItemGroups, initial: readonly string[]) {
  return showSheet<readonly string[]>((sheet) => <Groups groups={groups} initial={initial} confirm={sheet.close} />, {
    title,
    name: 'LadderFilterDialog',
  });
}

interface GroupsProps {
  groups: ItemGroups;
  initial: readonly string[];
  confirm: (ids: readonly string[]) => void;
}

function Groups({ groups, initial, confirm }: GroupsProps) {
  const tabs = useMemo(() => createTabController(), []);
  // Made once for each opened sheet: a new selection on every render would drop the choices, and a
  // later change of the initial ids has no effect.
  const { chosen, toggle } = useMemo(() => createSelection(initial), []);
  // The tab index counts into this list, so the map's insertion order is the order of the tabs.
  const names = [...groups.keys()];
  const choose = (id: string) => {
    // With five chosen a sixth is refused and the selection stays as it was; taking one away still
    // works.
    if (!toggle(id)) showToast(lookupMessage('flash_order_select_tips', { x: MOST_CHOICES }));
  };
  return (
    <div class="px-4 pb-6">
      {names.length > 1 && <BadgeTabBar controller={tabs} tabs={names.map((label) => ({ label }))} class="-mx-4 px-1" />}
      <div class="flex min-h-28 flex-wrap content-start gap-4 pt-2 pb-6">
        {groups.get(names[tabs.index.value] ?? '')?.map(({ id, name }) => (
          <Chip key={id} selected={chosen.value.includes(id)} onPress={() => choose(id)}>
            {name}
          </Chip>
        ))}
      </div>
      <CapsuleButton wide onPress={() => confirm(chosen.value)}>
        {lookupMessage('confirm')}
      </CapsuleButton>
    </div>
  );
}
