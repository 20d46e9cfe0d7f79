/*
 * Draws what stands above the rooms: friends, quick match cards, the tabs of the sections, and
 * then the parts of the chosen section. The choice isn't kept here but in the signals of `lists`:
 * a tab writes `lists.section`, a kind goes through `lists.chooseKind`. The page reads the same
 * section, so one tap changes header and list together.
 */
import type { PageProps } from '#core/pages';
import { lookupMessage } from '#l10n';
import { partOnDemand } from '#ui/partOnDemand';
import { FriendStrip } from '../friends/FriendStrip';
import { ActivityRoomCard } from './ActivityRoomCard';
import { MyRooms } from './MyRooms';
import { type PartyLists, type PartySection, partySections } from './partyLists';
import { QuickMatchCards } from './QuickMatchCards';

/**
 * The dynamic import lets the bundler put these parts into a chunk of their own; they are drawn
 * only while 'game' is chosen.
 */
const GameParts = partOnDemand(() => import('./GameParts'));

/**
 * `SectionTab` looks its title up by section, so a section added to `partySections` needs a key
 * here too.
 */
const titles = { mine: 'home_tab_related_title', popular: 'home_tab_hot_title', game: 'room_page_tab_title_game' } as const;

/** What stands over the rooms and scrolls with them. */
export function PartyHeader({ lists, scope, page }: { lists: PartyLists } & Pick<PageProps, 'scope' | 'page'>) {
  const section = lists.section.value;
  return (
    <>
      <FriendStrip scope={scope} page={page} round={lists.round.value} />
      <QuickMatchCards tabs={lists.entrances.cards.value} />
      <div role="tablist" class="flex min-h-8 items-center gap-1 px-4 pt-2 pb-1">
        {partySections.map((one) => (
          <SectionTab
            key={one}
            section={one}
            selected={one === section}
            onChoose={() => {
              lists.section.value = one;
            }}
          />
        ))}
      </div>
      {section === 'mine' && <MyRooms lists={lists} />}
      {section === 'popular' && (
        <>
          <Kinds lists={lists} />
          {lists.kind.value === 0 && lists.activity.value && <ActivityRoomCard activity={lists.activity.value} />}
        </>
      )}
      {section === 'game' && <GameParts round={lists.round.value} />}
    </>
  );
}

/**
 * The chosen tab has transparent text over a gradient clipped to the letters; without
 * `bg-clip-text` the title would vanish into a coloured bar.
 */
function SectionTab({ section, selected, onChoose }: { section: PartySection; selected: boolean; onChoose: () => void }) {
  return (
    <button
      type="button"
      role="tab"
      aria-selected={selected}
      class={`pressable touch-target min-h-7 rounded-chip px-2.5 font-semibold text-sm ${selected ? 'bg-white/10' : 'text-white/60'}`}
      onClick={onChoose}
    >
      <span class={selected ? 'bg-linear-to-r from-[#ff7ad9] to-[#7ad7ff] bg-clip-text text-transparent' : ''}>
        {lookupMessage(titles[section])}
      </span>
    </button>
  );
}

/** Kinds of rooms to choose from: talk, karaoke … */
function Kinds({ lists }: { lists: PartyLists }) {
  const kinds = lists.kinds.value;
  // Without kinds the whole row goes, rather than leaving a lone "all" with nothing to choose
  // against.
  if (!kinds.length) return null;
  // Id 0 means no particular kind, and it is also the value at which the header shows the activity
  // card. Kinds with the ids 3 and 7 give the choices 0, 3 and 7.
  const choices = [
    { id: 0, name: lookupMessage('order_filter_all') },
    ...kinds.map(({ tabId, tabName }) => ({ id: tabId, name: tabName })),
  ];
  return (
    <div class="scrollbar-none flex gap-2 overflow-x-auto px-4 pt-1 pb-3">
      {choices.map(({ id, name }) => {
        const selected = id === lists.kind.value;
        return (
          <button
            key={id}
            type="button"
            aria-pressed={selected}
            class={`pressable touch-target min-h-6 shrink-0 rounded-full px-3 text-2xs ${selected ? 'bg-white font-bold text-deep' : 'bg-white/10 font-semibold text-white/70'}`}
            onClick={(event) => {
              // Brings a chip from the edge to the middle, so that its neighbours can be reached.
              // `block: 'nearest'` keeps the page from moving up or down when the chip is already
              // in view.
              event.currentTarget.scrollIntoView({ inline: 'center', block: 'nearest', behavior: 'smooth' });
              lists.chooseKind(id);
            }}
          >
            {name}
          </button>
        );
      })}
    </div>
  );
}
