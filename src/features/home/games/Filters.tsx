import { lookupMessage } from '#l10n';
import { CapsuleButton } from '#ui/CapsuleButton';
import { Chip } from '#ui/chips';
import { showSheet } from '#ui/overlay';
import { Picture } from '#ui/pictures/Picture';
import type { GameRooms } from './gameRooms';

/** Opens the filters, and tells how many are on. */
export const FilterButton = ({ count, onPress }: { count: number; onPress: () => void }) => (
  <button
    type="button"
    class="pressable touch-target relative flex shrink-0 items-center gap-0.5 ps-1 pe-4 font-semibold text-xs"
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

/** All that rooms of a game can be chosen by, under its headings. The list behind follows each tap. */
export const showFilters = ({ tab, wished, toggle }: GameRooms): Promise<void> =>
  showSheet(
    (sheet) => (
      <>
        {tab.roomFilterList.map((filter) => (
          <section key={filter.name} aria-label={filter.name} class="px-4 pb-3">
            <h3 class="flex min-h-10.5 items-center font-bold text-sm">{filter.name}</h3>
            <div class="flex flex-wrap gap-2">
              {filter.optionList.map(({ id, name }) => (
                <Chip key={id} selected={wished.value.has(id)} onPress={() => toggle(filter, id)}>
                  <bdi>{name}</bdi>
                </Chip>
              ))}
            </div>
          </section>
        ))}
        <div class="px-6 pt-3 pb-6">
          <CapsuleButton look="dark" wide onPress={() => sheet.close()}>
            {lookupMessage('confirm')}
          </CapsuleButton>
        </div>
      </>
    ),
    { name: 'room_filters', title: lookupMessage('home_filter_channel_button') },
  );
