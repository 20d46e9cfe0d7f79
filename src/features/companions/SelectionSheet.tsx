/*
 * Opens a sheet in which things are picked as chips, one group at a time, and gives back the ids.
 * The selection is made outside the drawn content, so picks from several groups add up to one list
 * while the tabs change. The button closes the sheet with what is chosen at that moment.
 */
import { useMemo } from 'preact/hooks';
import { lookupMessage } from '#l10n';
import { BadgeTabBar } from '#ui/BadgeTabBar';
import { Chip } from '#ui/chips';
import { showSheet, showToast } from '#ui/overlay';
import { TopBarAction } from '#ui/ThemedTopBar';
import { createTabController } from '#ui/tabs';
import { createSelection, MOST_CHOICES } from './selection';

interface Item {
  id: string;
  name: string;
}
export type ItemGroups = ReadonlyMap<string, readonly Item[]>;

/** Lets somebody choose up to five things, which stand in groups. Gives their ids, or nothing when it was dismissed. */
export function chooseItems(title: string, groups: ItemGroups, initial: readonly string[]): Promise<readonly string[] | undefined> {
  const selection = createSelection(initial);
  return showSheet<readonly string[]>(
    (sheet) => <Groups groups={groups} selection={selection} confirm={() => sheet.close(selection.chosen.peek())} />,
    {
      title,
      name: 'LadderFilterDialog',
    },
  );
}

interface GroupsProps {
  groups: ItemGroups;
  selection: ReturnType<typeof createSelection>;
  confirm: () => void;
}

function Groups({ groups, selection: { chosen, toggle }, confirm }: GroupsProps) {
  // Made once per mounted sheet, so that the open tab survives the renders that each pick causes.
  const tabs = useMemo(() => createTabController(), []);
  // Tabs follow the order in which the map was filled. With a single group an empty span takes the
  // bar's place and keeps the button at the far end.
  const names = [...groups.keys()];
  const choose = (id: string) => {
    if (!toggle(id)) showToast(lookupMessage('flash_order_select_tips', { x: MOST_CHOICES }));
  };
  return (
    <div class="flex min-h-60 flex-col px-4 pb-6">
      <div class="flex min-h-11 items-center justify-between gap-4">
        {names.length > 1 ? <BadgeTabBar controller={tabs} tabs={names.map((label) => ({ label }))} class="min-w-0" /> : <span />}
        <TopBarAction onPress={confirm}>{lookupMessage('flash_order_bottom_shett_confirm')}</TopBarAction>
      </div>
      <div class="flex flex-wrap gap-3 pt-2">
        {groups.get(names[tabs.index.value] ?? '')?.map(({ id, name }) => (
          <Chip key={id} selected={chosen.value.includes(id)} onPress={() => choose(id)}>
            {name}
          </Chip>
        ))}
      </div>
    </div>
  );
}
