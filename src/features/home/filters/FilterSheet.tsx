/*
 * Shows the button that opens the room filters and the sheet in which they are changed. The sheet
 * works on its own signal, which starts with the caller's groups. Each tap replaces one group by
 * what choose makes of it, and isOpenTo says which options can still be tapped. Nothing reaches
 * the caller before one of the two buttons below hands the groups to onDone, which closes the
 * sheet with them.
 */
import { useSignal } from '@preact/signals';
import { lookupMessage } from '#l10n';
import { type HomePageRoomFilter_Option as Option, HomePageRoomFilterOptionFlag as OptionFlag } from '#proto/topic_channel/home_page_pb';
import { showSheet } from '#ui/overlay';
import { NetworkImageView } from '#ui/pictures/NetworkImageView';
import { Picture } from '#ui/pictures/Picture';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { Chip } from '#ui/press/chips';
import { choose, countActive, type FilterGroup, isOpenTo, newGroup } from './filters';

/** Opens the filters, and tells how many are on. */
export const FilterButton = ({ groups, onPress }: { groups: readonly FilterGroup[]; onPress: () => void }) => {
  // Any filter that is on puts the count in place of the icon; with 0 the icon is back.
  const count = countActive(groups);
  return (
    <button
      type="button"
      class="pressable touch-target flex shrink-0 items-center gap-0.5 ps-1 pe-4 font-semibold text-xs"
      onClick={onPress}
    >
      {count > 0 ? (
        <span class="grid h-3.5 min-w-3.5 place-items-center rounded-full bg-ink px-1 text-2xs text-surface leading-none">{count}</span>
      ) : (
        <Picture name="assets/home/home_filter.webp" class="size-4" />
      )}
      {lookupMessage('home_game_tab_filter')}
    </button>
  );
};

/**
 * The option that stands for no limit gets the app's own text, whatever name came with it; the
 * others show theirs as it is.
 */
export const optionName = ({ name, flag }: Option): string =>
  flag === OptionFlag.UNLIMITED ? lookupMessage('team_game_channel_filter_item_all') : name;

/** Lets the person change what they wish for. Nothing comes back when they leave it as it was. */
export const showFilterSheet = (groups: readonly FilterGroup[]): Promise<readonly FilterGroup[] | undefined> =>
  showSheet<readonly FilterGroup[]>((sheet) => <Filters groups={groups} onDone={sheet.close} />, {
    name: 'room_filters',
    title: lookupMessage('in_room_gamers_filter_title'),
  });

function Filters({ groups: before, onDone }: { groups: readonly FilterGroup[]; onDone: (groups: readonly FilterGroup[]) => void }) {
  // Taps put new arrays into this signal and leave the given one as it is. Leaving the sheet
  // without a button therefore drops them all.
  const groups = useSignal(before);
  // Only the group at this place is made anew, the others are passed on as the same objects. The
  // place is the index in the list, so the order of the groups must not change while the sheet is
  // open.
  const tap = (place: number, id: string) => {
    groups.value = groups.peek().map((group, index) => (index === place ? choose(group, id) : group));
  };
  // Reset doesn't just clear the sheet: it closes it at once with a new group for each filter.
  // Confirm gives back the groups even if nothing was tapped, and then it is the very array that
  // came in.
  return (
    <>
      {groups.value.map((group, place) => (
        <section key={group.filter.name} aria-label={group.filter.name} class="px-4 pb-3">
          <h3 class="flex min-h-10.5 items-center font-bold text-sm">{group.filter.name}</h3>
          <div class="flex flex-wrap gap-x-2 gap-y-3">
            {group.filter.optionList.map((option) => (
              <Chip
                key={option.id}
                selected={group.chosen.includes(option.id)}
                disabled={!isOpenTo(group, option.id)}
                icon={option.imageUri && <NetworkImageView address={option.imageUri} class="size-4" />}
                onPress={() => tap(place, option.id)}
              >
                <bdi>{optionName(option)}</bdi>
              </Chip>
            ))}
          </div>
        </section>
      ))}
      <div class="sticky bottom-0 grid grid-cols-2 gap-4 bg-surface px-6 py-4">
        <CapsuleButton look="quiet" wide onPress={() => onDone(groups.peek().map(({ filter }) => newGroup(filter)))}>
          {lookupMessage('in_room_gamers_filter_reset')}
        </CapsuleButton>
        <CapsuleButton look="dark" wide onPress={() => onDone(groups.peek())}>
          {lookupMessage('confirm')}
        </CapsuleButton>
      </div>
    </>
  );
}
