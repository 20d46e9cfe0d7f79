/*
 * Draws a header row of entrances above the party page, with a reminder of orders between them
 * when one is waiting or running. The state behind tasks and rankings comes from `createEntrances`
 * and is refreshed whenever this page comes to the top. Buttons in the header share `Entrance`,
 * which adds a red dot where there is news.
 */
import { useSignalEffect } from '@preact/signals';
import { useMemo } from 'preact/hooks';
import { openPage, type PageProps } from '#core/pages';
import { waitingOrderIds } from '#features/companions/orders/waitingOrderIds';
import { runningId } from '#features/companions/quickOrder/runningId';
import { lookupMessage } from '#l10n';
import { partOnDemand } from '#ui/partOnDemand';
import type { PictureName } from '#ui/pictures/names';
import { Picture } from '#ui/pictures/Picture';
import { CompactIconButton } from '#ui/press/CompactIconButton';
import { RedDot } from '#ui/tell/badges';
import { createEntrances } from './entrances';
import PartyPage from './party/PartyPage';

/**
 * Its code is imported separately and only on demand, so the tab can be drawn without it.
 */
const OrderReminder = partOnDemand(() => import('#features/companions/orders/OrderReminder'));

/** The first tab of home: the ways to tasks, rankings, search and an own room over the party. */
export default function HomeTab(props: PageProps) {
  // The empty dependency list keeps one set of entrances while the tab is mounted, so the signals
  // drawn below are the ones that `refresh` belongs to.
  const { taskCentre, hasNewTasks, hasNewRanking, openTasks, openRanking, refresh } = useMemo(() => createEntrances(props.scope), []);
  // Reading `isOnTop` subscribes the effect, so it runs at the first drawing and again whenever
  // another page covers this one or goes away. A failed refresh is dropped without a message, and
  // the header stays usable.
  useSignalEffect(() => {
    if (props.page.isOnTop.value) void refresh().catch(() => {});
  });
  // The reminder below has two reasons with different rules: a waiting order shows it even while
  // another page lies on top, a running quick order only while this page is on top.
  return (
    <div class="in-room relative flex size-full flex-col bg-night text-white">
      <Picture
        name="assets/home/new_home_page_top_bg_dark.png"
        fit="cover"
        class="absolute inset-x-0 top-0 h-auto w-full mask-linear-[to_bottom,black_40%,transparent]"
      />
      <header class="relative flex min-h-12 shrink-0 items-center gap-3 px-4 pt-[env(safe-area-inset-top)]">
        <h1 class="me-auto font-bold text-xl">{lookupMessage('home_tab_entertainment')}</h1>
        {taskCentre.value && (
          <Entrance
            key="tasks" // coming late, it must not take the place of the others
            label={lookupMessage('close_friend_tab_task')}
            picture={hasNewTasks.value ? 'assets/component/home_daily_task/data.json' : 'assets/home/home_task_center_ic.png'}
            dot={hasNewTasks.value}
            onPress={openTasks}
          />
        )}
        <Entrance
          label={lookupMessage('ladder_player_list_page_title')}
          picture="assets/ladder_players/im_game.webp"
          onPress={() => openPage('ladderPlayers')}
        />
        <Entrance
          label={lookupMessage('channel_ranking_list_title')}
          picture="assets/home/home_tab_rank.png"
          dot={hasNewRanking()}
          onPress={openRanking}
        />
        <Entrance
          label={lookupMessage('search_input_tips')}
          picture="assets/home/home_tab_search.png"
          onPress={() => openPage('search', { from: 'party_page' })}
        />
        <Entrance
          label={lookupMessage('home_create_room')}
          picture="assets/home/home_tab_create_room.png"
          onPress={() => openPage('createRoomAndPost', { tab_index: 0 })}
        />
      </header>
      {(waitingOrderIds.value.length > 0 || (props.page.isOnTop.value && runningId() !== '')) && <OrderReminder />}
      <PartyPage {...props} />
    </div>
  );
}

/**
 * The dot sits at the end corner, which is the left one in right-to-left languages, and counts on
 * the button being positioned.
 */
function Entrance({ label, picture, dot, onPress }: { label: string; picture: PictureName; dot?: boolean; onPress: () => unknown }) {
  // What `onPress` gives back, such as the promise of `openPage`, is dropped here, so an action
  // has to deal with its own failures.
  return (
    <CompactIconButton label={label} class="size-8" onPress={() => void onPress()}>
      <Picture name={picture} class="size-6" />
      {dot && <RedDot size={8} class="absolute inset-e-0 top-0" />}
    </CompactIconButton>
  );
}
