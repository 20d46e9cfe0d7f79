/*
 * Draws one game's rooms under a bar of filters and optional banners, and starts their loading
 * when it mounts. Lists, wishes and banners belong to the GameRooms object passed in, so they
 * outlast this component. Choices in FilterBar go to wish, which changes the groups and starts the
 * list again. Below the third room, index 2, comes the preview of people playing, as long as no
 * filter is active.
 */
import { useEffect } from 'preact/hooks';
import { lookupMessage } from '#l10n';
import { PullRefreshList } from '#ui/lists/PullRefreshList';
import { EmptyStateView } from '#ui/lists/StatePlaceholder';
import { Chip } from '#ui/press/chips';
import { TapGuard } from '#ui/press/TapGuard';
import { openOwnRoom } from '../create/ownRoom';
import { FilterButton, optionName, showFilterSheet } from '../filters/FilterSheet';
import { choose, isActive } from '../filters/filters';
import { GamersPreview } from '../gamers/GamersPreview';
import { quickMatch } from '../match/quickMatch';
import { PartyBanners } from '../party/PartyBanners';
import { RoomRow } from '../rooms/RoomRow';
import type { GameRooms } from './gameRooms';
import { enterTeamRoom } from './teamEntry';

const GAME_TAB = 40;
/** After so many rooms come people who play. */
const PREVIEW_AFTER = 2;

/** Rooms that look for players, with what they play and who is there. */
export function GameRoomList({ game }: { game: GameRooms }) {
  const { tab, list, groups, banners } = game;
  useEffect(() => {
    // Banners are an extra: when they fail, the signal keeps its value and the rooms load
    // regardless.
    void game.loadBanners().catch(() => {});
    // The list may have been started by an earlier mount; one that is past 'new' keeps its rooms
    // instead of loading again.
    if (list.state.value === 'new') void list.start();
  }, []);
  return (
    <PullRefreshList
      list={list}
      header={
        <>
          <FilterBar game={game} />
          {banners.value.length > 0 && (
            <div class="px-4 pb-3">
              <PartyBanners banners={banners.value} />
            </div>
          )}
        </>
      }
      class="h-full"
      empty={
        <EmptyStateView
          picture="assets/default/empty_orders.webp"
          text={lookupMessage('home_select_empty')}
          action={lookupMessage('btn_home_team_up_room_list_empty')}
          onAction={() => openOwnRoom({ tabId: tab.originalId }, GAME_TAB)}
        />
      }
    >
      {(room, index) => (
        <div class="px-4 pb-3">
          <TapGuard class="block w-full" onTap={() => enterTeamRoom(room, tab)}>
            <RoomRow room={room} />
          </TapGuard>
          {index === PREVIEW_AFTER && !groups.value.some(isActive) && <GamersPreview game={tab.id} />}
        </div>
      )}
    </PullRefreshList>
  );
}

/** A match at once, the choice that matters most, and the way to all others. */
function FilterBar({ game: { tab, groups, wishes, wish } }: { game: GameRooms }) {
  // The first group is laid out as chips in the bar, the rest go behind the filter button. A game
  // without groups gets neither, and just the quick match chip remains.
  const [first, ...others] = groups.value;
  // Takes the wishes of all groups at the moment of the press, the first one included. They are
  // kept as strings, while the match wants numbers: "12" becomes 12.
  const match = () => quickMatch({ tabId: tab.originalId, secondaryTabIds: wishes().map(Number), title: tab.name, origin: 'gameTab' });
  async function openFilters() {
    // The sheet gets the groups without the first, and a chip passes the first alone, so wish is
    // handed part of the groups in both cases and must not take them for the full set.
    const next = await showFilterSheet(others);
    if (next) wish(next);
  }
  return (
    <div class="flex items-center pb-2">
      <div class="scrollbar-none fading-end flex min-w-0 flex-1 items-center gap-2 overflow-x-auto px-4 py-2">
        <Chip selected look="accent" onPress={match}>
          {lookupMessage('home_fast_match')}
        </Chip>
        {first?.filter.optionList.map((option) => (
          <Chip key={option.id} selected={first.chosen.includes(option.id)} onPress={() => wish([choose(first, option.id)])}>
            <bdi>{optionName(option)}</bdi>
          </Chip>
        ))}
      </div>
      {others.length > 0 && <FilterButton groups={others} onPress={openFilters} />}
    </div>
  );
}
