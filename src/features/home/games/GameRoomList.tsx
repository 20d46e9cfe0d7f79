import { useEffect } from 'preact/hooks';
import { lookupMessage } from '#l10n';
import { Chip } from '#ui/chips';
import { PullRefreshList } from '#ui/PullRefreshList';
import { EmptyStateView } from '#ui/StatePlaceholder';
import { TapGuard } from '#ui/TapGuard';
import { openOwnRoom } from '../create/ownRoom';
import { quickMatch } from '../match/quickMatch';
import { RoomRow } from '../rooms/RoomRow';
import { FilterButton, showFilters } from './Filters';
import type { GameRooms } from './gameRooms';
import { enterTeamRoom } from './teamEntry';

const GAME_TAB = 40;

/** Rooms that look for players, with what they play and who is there. */
export function GameRoomList({ game }: { game: GameRooms }) {
  const { tab, list, wished, toggle } = game;
  useEffect(() => {
    if (list.state.value === 'new') void list.start();
  }, []);
  const match = () =>
    quickMatch({ tabId: tab.originalId, secondaryTabIds: [...wished.value].map(Number), title: tab.name, origin: 'gameTab' });
  const filters = (
    <div class="flex items-center pb-2">
      <div class="scrollbar-none flex min-w-0 flex-1 items-center gap-2 overflow-x-auto px-4 py-2">
        <Chip selected look="accent" onPress={match}>
          {lookupMessage('home_fast_match')}
        </Chip>
        {tab.roomFilterList.map((filter) =>
          filter.optionList.map(({ id, name }) => (
            <Chip key={id} selected={wished.value.has(id)} onPress={() => toggle(filter, id)}>
              <bdi>{name}</bdi>
            </Chip>
          )),
        )}
      </div>
      <FilterButton count={wished.value.size} onPress={() => showFilters(game)} />
    </div>
  );
  return (
    <PullRefreshList
      list={list}
      header={filters}
      class="h-full"
      empty={
        <EmptyStateView
          text={lookupMessage('home_select_empty')}
          action={lookupMessage('btn_home_team_up_room_list_empty')}
          onAction={() => openOwnRoom({ tabId: tab.originalId }, GAME_TAB)}
        />
      }
    >
      {(room) => (
        <div class="px-4 pb-3">
          <TapGuard class="block w-full" onTap={() => enterTeamRoom(room, tab)}>
            <RoomRow room={room} />
          </TapGuard>
        </div>
      )}
    </PullRefreshList>
  );
}
