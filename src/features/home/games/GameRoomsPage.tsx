/*
 * Loads the games that have rooms and shows them as tabs, each with a GameRoomList of its own.
 * createGameTabs holds the state: load turns the service's tabs into GameRooms objects, and
 * refreshCurrentTab renews the one in view when the refresh pill asks for it. Rooms are not
 * fetched here but by the list of a game once it mounts.
 */
import { computed, signal } from '@preact/signals';
import { useMemo } from 'preact/hooks';
import { logInfo } from '#core/log';
import type { PageProps } from '#core/pages';
import { unaryCall } from '#core/rpc';
import { lookupMessage } from '#l10n';
import type { HomePageTab } from '#proto/topic_channel/home_page_pb';
import { TopicChannel } from '#proto/topic_channel/topic_channel_pb';
import { LoadingView, NetworkErrorView } from '#ui/lists/StatePlaceholder';
import { BadgeTabBar } from '#ui/pages/BadgeTabBar';
import { BadgeTabPageView } from '#ui/pages/BadgeTabPageView';
import { createTabController } from '#ui/pages/tabs';
import { Picture } from '#ui/pictures/Picture';
import { CompactIconButton } from '#ui/press/CompactIconButton';
import { WithRefreshPill } from '../rooms/RefreshPill';
import { createRefreshPill } from '../rooms/refreshPill';
import { GameRoomList } from './GameRoomList';
import { createGameRooms, type GameRooms } from './gameRooms';

/** The games with rooms, each with its own list; a link names the one to begin with. */
function createGameTabs(firstId: string) {
  const games = signal<readonly GameRooms[]>([]);
  const state = signal<'loading' | 'ready' | 'failed'>('loading');
  const failure = signal<unknown>(undefined);
  const tabs = createTabController();

  async function load() {
    state.value = 'loading';
    try {
      const { tabList } = await unaryCall(TopicChannel.method.getHomePageHeaderInfoV3, {});
      games.value = tabList.map((tab: HomePageTab) => createGameRooms(tab));
      // A linked id that is not among the tabs gives -1, which Math.max turns into 0, the first
      // game. The tab is selected before the state becomes 'ready', so the pages are first drawn
      // at the right one.
      tabs.select(
        Math.max(
          0,
          tabList.findIndex((tab) => tab.id === firstId),
        ),
      );
      state.value = 'ready';
    } catch (error) {
      failure.value = error;
      state.value = 'failed';
      // The view takes the failure from the signals; the error is passed on as well, so a caller
      // can tell that loading did not succeed.
      throw error;
    }
  }
  // Undefined as long as there are no games.
  const current = computed(() => games.value[tabs.index.value]);
  async function refreshCurrentTab() {
    if (!current.peek()) logInfo('home', 'refreshByClickFloatButton,current page null');
    // Held before the request, so that somebody who switches tabs while it runs still gets the
    // game refreshed that was in view at the start.
    const shown = current.peek();
    // A failure here becomes undefined, and refresh then keeps the present filters but still
    // renews banners and rooms. The same happens when the answer no longer has this game.
    const fresh = await unaryCall(TopicChannel.method.getHomePageHeaderInfoV3, {}, { silent: true }).catch(() => undefined);
    await shown?.refresh(fresh?.tabList.find(({ id }) => id === shown.tab.id));
  }
  return { games, state, failure, tabs, load, refreshCurrentTab };
}

export default function GameRoomsPage({ parameters, page }: PageProps<'home/channel_list'>) {
  const { games, state, failure, tabs, load, refreshCurrentTab } = useMemo(() => createGameTabs(parameters.tab ?? ''), []);
  // Receives the function from the first render; that stays right because the tabs object is also
  // made just once.
  const pill = useMemo(() => createRefreshPill(refreshCurrentTab), []);
  // Runs during the first render rather than after it, so the request is under way before anything
  // is drawn. The rejection is dropped because load has already stored it for the error view.
  useMemo(() => void load().catch(() => {}), []);
  return (
    <div class="flex size-full flex-col bg-surface">
      <header class="flex min-h-14 shrink-0 items-center pt-[env(safe-area-inset-top)]">
        <CompactIconButton label={lookupMessage('control_back')} class="ms-4 size-8" onPress={() => page.close()}>
          <Picture name="assets/common/ic_general_return.webp" class="size-6" />
        </CompactIconButton>
        {games.value.length > 0 && (
          <BadgeTabBar
            controller={tabs}
            label={lookupMessage('room_page_tab_title_game')}
            tabs={games.value.map(({ tab }) => ({ label: tab.name }))}
            class="min-w-0 flex-1"
          />
        )}
      </header>
      {state.value === 'failed' ? (
        <NetworkErrorView error={failure.value} class="my-auto" onRetry={load} />
      ) : state.value === 'loading' ? (
        <LoadingView class="my-auto" />
      ) : (
        <WithRefreshPill pill={pill}>
          <BadgeTabPageView controller={tabs} pages={games.value.map((game) => () => <GameRoomList game={game} />)} />
        </WithRefreshPill>
      )}
    </div>
  );
}
