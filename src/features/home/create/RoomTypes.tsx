/*
 * Offers the kinds of rooms in three forms: a plain grid, large picture cards, and grids grouped
 * under titles. None of them keeps the choice; they report the tapped tab through onPick, and the
 * grids mark whichever tab the caller says is chosen. The sheet uses the grouped form and hands
 * its result to the room form. The one state held here is whether a long group is still folded.
 */
import { useSignal } from '@preact/signals';
import { lookupMessage } from '#l10n';
import type { TabInfo } from '#proto/topic_channel/tab_pb';
import { type TabSet, TabSetType } from '#proto/topic_channel/tabs_pb';
import { showSheet } from '#ui/overlay';
import { NetworkImageView } from '#ui/pictures/NetworkImageView';
import { Picture } from '#ui/pictures/Picture';
import { TapGuard } from '#ui/press/TapGuard';
import type { RoomForm } from './form';

/**
 * Must agree with grid-cols-4 in RoomTypeGrid, which Tailwind needs as a literal. If they
 * differed, a folded set would no longer show exactly one full line.
 */
const IN_LINE = 4;

/**
 * Takes the first address that is filled. Unset text fields are empty strings in protobuf
 * messages, not undefined, hence || where ?? would stop at the first empty one. The result is
 * empty when none is set.
 */
export const logoOf = ({ createBigLogoUriV2, createLogoUriV2, createLogoUri }: TabInfo) =>
  createBigLogoUriV2 || createLogoUriV2 || createLogoUri;

interface RoomTypeGridProps {
  tabs: readonly TabInfo[];
  /**
   * Left out, no button counts as pressed.
   */
  chosen?: number;
  onPick: (tab: TabInfo) => void;
}

/** What a room can be for, four in a line. */
export function RoomTypeGrid({ tabs, chosen, onPick }: RoomTypeGridProps) {
  return (
    <div class="grid grid-cols-4 gap-x-2 gap-y-3 px-4">
      {tabs.map((tab) => (
        <button
          key={tab.tabId}
          type="button"
          aria-pressed={tab.tabId === chosen}
          class="pressable flex min-w-0 flex-col items-center gap-1"
          onClick={() => onPick(tab)}
        >
          <span class={`flex w-full rounded-[20px] border-2 p-px ${tab.tabId === chosen ? 'border-ink' : 'border-transparent'}`}>
            <NetworkImageView address={logoOf(tab)} fit="contain" class="aspect-square w-full rounded-card bg-fill p-3" />
          </span>
          <span class="-mx-1 line-clamp-2 w-[calc(100%+8px)] hyphens-auto text-balance break-words text-center font-bold text-[min(var(--text-2xs),3.6cqw)] leading-snug">
            {tab.tabName}
          </span>
        </button>
      ))}
    </div>
  );
}

/** The same as pictures with their names on them: the first as wide as there is room, the others two in a line. */
export const RoomTypeCards = ({ tabs, onPick }: Omit<RoomTypeGridProps, 'chosen'>) => (
  <div class="grid grid-cols-2 gap-3 px-3">
    {tabs.map((tab, place) => (
      <TapGuard
        key={tab.tabId}
        class={`relative isolate overflow-hidden rounded-card text-white ${place ? 'aspect-[154/84]' : 'col-span-2 aspect-[320/120]'}`}
        onTap={() => onPick(tab)}
      >
        <span class="absolute inset-0 -z-10">
          <NetworkImageView address={tab.createBackgroundUri} class="size-full" />
          <span class="absolute inset-x-0 bottom-0 h-2/3 bg-linear-to-t from-black/50 to-transparent" />
        </span>
        <span class="absolute inset-x-3 bottom-2 flex items-center gap-1 font-bold">
          <span class={`min-w-0 flex-1 truncate ${place ? 'text-xs' : 'text-lg'}`}>{tab.tabName}</span>
          {!place && <span class="font-semibold text-xs">{lookupMessage('playmate_register_info_start')}</span>}
          <Picture name="assets/home/ic_arrow_right_small.webp" class="size-4 shrink-0" />
        </span>
      </TapGuard>
    ))}
  </div>
);

/** All kinds of rooms, by what they have in common. */
export async function pickRoomType(form: RoomForm): Promise<void> {
  // The sheet's close serves as onPick, so the tapped tab closes the sheet and becomes its result.
  // The signals are read inside the render function, so the sheet sees their values at the time it
  // draws.
  const picked = await showSheet<TabInfo>(
    (sheet) => <RoomTypeSets sets={form.sets.value} chosen={form.tabId.value} onPick={sheet.close} />,
    {
      name: 'room_type',
      title: lookupMessage('home_create_room_title'),
      topGap: 178,
    },
  );
  // No result means that the sheet was closed without a pick; the form then keeps the kind it had.
  if (picked) form.pickTab(picked);
}

interface RoomTypeSetsProps {
  /**
   * Sets without tabs are left out, so that no title stands over an empty grid.
   */
  sets: readonly TabSet[];
  chosen?: number;
  /** Of the many games, only the first line shows until one asks for more. */
  folded?: boolean;
  /**
   * Goes through to each grid untouched, together with chosen.
   */
  onPick: (tab: TabInfo) => void;
}

/** What a room can be for, by what the kinds have in common. */
export const RoomTypeSets = ({ sets, folded = false, ...grid }: RoomTypeSetsProps) => (
  <div class="flex flex-col gap-2 pb-6">
    {sets
      .filter((set) => set.tabList.length)
      .map((set) => (
        <RoomTypeSet key={set.title} set={set} folded={folded && set.tabSetType === TabSetType.TabSetType_TEAM_GAME} {...grid} />
      ))}
  </div>
);

/**
 * The tabs come from the set itself, so a caller can't pass others that don't fit its title.
 */
interface RoomTypeSetProps extends Omit<RoomTypeGridProps, 'tabs'> {
  set: TabSet;
  /**
   * Already settled per set by the parent: true for team games alone, and only when folding was
   * asked for.
   */
  folded: boolean;
}

function RoomTypeSet({ set: { title, tabList }, folded, ...grid }: RoomTypeSetProps) {
  // The prop gives just the starting value; a later change of it neither folds nor unfolds. Five
  // tabs start as four and a button, while four fit the line and need no button.
  const isFolded = useSignal(folded && tabList.length > IN_LINE);
  // Goes one way: the button vanishes with the fold, and the set stays open until it is mounted
  // again.
  const unfold = () => {
    isFolded.value = false;
  };
  return (
    <section>
      <h3 class="flex min-h-10.5 items-center px-4 font-bold text-sm">{title}</h3>
      <RoomTypeGrid tabs={isFolded.value ? tabList.slice(0, IN_LINE) : tabList} {...grid} />
      {isFolded.value && (
        <button
          type="button"
          aria-label={lookupMessage('more')}
          class="pressable touch-target mx-auto mt-2 flex h-5 w-7 items-center justify-center rounded-card-small bg-ink/5"
          onClick={unfold}
        >
          <Picture name="assets/channel/ic_general_arrows_unfold_grey.webp" class="size-3" />
        </button>
      )}
    </section>
  );
}
