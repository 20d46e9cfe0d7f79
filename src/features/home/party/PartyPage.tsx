/*
 * Puts the party page together: one set of lists and one refresh pill for as long as it is
 * mounted, a header, and one scrolling list. The chosen section picks the paged list; `linesOf`
 * cuts its rooms into lines of two and puts banners between them, and each line is drawn by
 * `TwoRooms` or `PartyBanners`. While the page is on top, `lists.follow` works in a child scope
 * that is ended when the page is covered.
 */
import { computed, useSignal, useSignalEffect } from '@preact/signals';
import { useEffect, useMemo } from 'preact/hooks';
import type { PageProps } from '#core/pages';
import { TopUpEntry } from '#features/wallet/TopUpEntry';
import { lookupMessage } from '#l10n';
import type { TopicChannelItem } from '#proto/topic_channel/room_pb';
import { PullRefreshList } from '#ui/lists/PullRefreshList';
import type { ShownList } from '#ui/lists/pagedList';
import { EmptyStateView } from '#ui/lists/StatePlaceholder';
import { isScrolling } from '#ui/motion';
import { followRequests, followTabTaps } from '../requests';
import { PartyTile } from '../rooms/PartyTile';
import { WithRefreshPill } from '../rooms/RefreshPill';
import { createRefreshPill } from '../rooms/refreshPill';
import { idOf } from '../rooms/roomFacts';
import { PartyBanners } from './PartyBanners';
import { PartyHeader } from './PartyHeader';
import { createPartyLists, type PartyLists, type PartySection } from './partyLists';

/** A line of the list: two rooms side by side, or banners between them. */
type Line = { key: string; rooms: readonly TopicChannelItem[]; position: number } | { key: 'banners' | 'innerBanners' };

/**
 * Caps the width that the guess below starts from. At 390 px, two tiles share what 32 px of
 * padding and an 11 px gap leave, and 10 px follow below: (390 - 32 - 11) / 2 + 10 = 183.5, the
 * same as 390 / 2 - 11.5. From 480 px on it stays at 228.5. Changing the padding or gap of a line
 * means changing 11.5 too.
 */
const WIDEST_APP = 480;
/** Two square tiles and what lies around them. A wrong guess would move the list under who reads on. */
const lineHeight = () => Math.min(innerWidth, WIDEST_APP) / 2 - 11.5;

const sourceOf: Record<PartySection, number> = { mine: 104, popular: 80, game: 64 };

/**
 * The place in the array is the place in the list: the first entry goes after the first line of
 * rooms, the second after the second. The empty state draws the same kinds, in the same order.
 */
const bannersOf = { mine: [], popular: ['banners', 'innerBanners'], game: ['banners'] } as const;

/**
 * Five rooms in 'popular' make the lines `rooms 0`, `rooms 2` and `rooms 4`. `innerBanners` is put
 * in at 2, then `banners` at 1, which gives rooms 0, banners, rooms 2, innerBanners, rooms 4. With
 * a single line of rooms `splice` stops at the end, so both follow it, still in order. The keys
 * name places, not rooms, so a line keeps its key when a reload brings other rooms.
 */
function linesOf(lists: PartyLists): Line[] {
  const section = lists.section.value;
  const rooms = lists.current.value.items.value;
  const lines: Line[] = [];
  for (let position = 0; position < rooms.length; position += 2) {
    lines.push({ key: `rooms ${position}`, rooms: rooms.slice(position, position + 2), position });
  }
  // Without rooms no banner line is added either, so the list counts as empty and the `empty` part
  // can show those banners itself.
  if (!lines.length) return lines;
  // From the end, so that each counts rooms alone
  for (const [place, key] of [...bannersOf[section].entries()].reverse())
    if (lists.entrances[key].value.length) lines.splice(place + 1, 0, { key });
  return lines;
}

/** Rooms to walk into: one's own and known ones, the popular ones, and those with a game. */
export default function PartyPage({ scope, page }: PageProps) {
  const lists = useMemo(() => createPartyLists(scope), []);
  const pill = useMemo(() => createRefreshPill(lists.refresh), []);
  const section = lists.section.value;
  // The spread comes first so that the three entries after it win: the list refreshes through
  // `lists.refresh` and sees lines instead of single rooms. `items` is computed, so new rooms or
  // banners reach it without a new object; only a change of section makes one.
  const shown = useMemo(
    (): ShownList<Line> => ({
      ...lists.lists[section],
      refresh: lists.refresh,
      items: computed(() => linesOf(lists)),
      keyOf: (line: Line) => line.key,
    }),
    [section],
  );

  // Used for its effect, not for a value: it runs once during the first render, whereas
  // `useEffect` would wait until after it.
  useMemo(() => {
    lists.start();
    followRequests(lists, pill, scope);
    followTabTaps(lists, pill, page.isOnTop, scope);
  }, []);
  // Runs again when the page is covered or uncovered and when the current list changes. The
  // returned `end` is called before each new run and on unmount, so two of these scopes don't
  // overlap.
  useSignalEffect(() => {
    if (!page.isOnTop.value || !lists.current.value) return;
    const looking = scope.child('looking');
    lists.follow(looking);
    return looking.end;
  });
  return (
    <WithRefreshPill pill={pill}>
      <PullRefreshList
        list={shown}
        itemSize={lineHeight()}
        header={<PartyHeader lists={lists} scope={scope} page={page} />}
        empty={
          <>
            {bannersOf[section].map(
              (kind) =>
                lists.entrances[kind].value.length > 0 && (
                  <div key={kind} class="px-4 pb-2.5">
                    <PartyBanners banners={lists.entrances[kind].value} />
                  </div>
                ),
            )}
            <EmptyStateView
              picture="assets/default/empty_rooms.webp"
              text={lookupMessage(section === 'mine' ? 'home_recently_empty' : 'home_select_empty')}
            />
          </>
        }
      >
        {(line) => (
          <div class="px-4 pb-2.5">
            {'rooms' in line ? (
              <TwoRooms rooms={line.rooms} position={line.position} source={sourceOf[section]} />
            ) : (
              <PartyBanners banners={lists.entrances[line.key].value} />
            )}
          </div>
        )}
      </PullRefreshList>
      <TopUpEntry place="party_tab" />
    </WithRefreshPill>
  );
}

/**
 * `position` is the index of the line's first room among the rooms alone, banners not counted: the
 * line at 4 hands 4 and 5 to its tiles.
 */
interface TwoRoomsProps {
  rooms: readonly TopicChannelItem[];
  position: number;
  source: number;
}

/** While the list scrolls, each of the two has a frame of its own: both at once would come too late. The line isn't in sight yet. */
function TwoRooms({ rooms, position, source }: TwoRoomsProps) {
  // At rest both tiles are drawn at once. During a scroll it starts as false, only the first is
  // drawn, and the next frame adds the second.
  const isWhole = useSignal(!isScrolling());
  useEffect(() => {
    const next = requestAnimationFrame(() => {
      isWhole.value = true;
    });
    // A line may be gone again before its frame comes, in a quick scroll for instance.
    return () => cancelAnimationFrame(next);
  }, []);
  return (
    <div class="grid grid-cols-2 gap-2.75">
      {(isWhole.value ? rooms : rooms.slice(0, 1)).map((room, index) => (
        <PartyTile key={String(idOf(room))} room={room} position={position + index} source={source} />
      ))}
    </div>
  );
}
