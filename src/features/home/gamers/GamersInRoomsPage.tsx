/*
 * Draws the people found in rooms as one tab and one list per game. The state lives in the object
 * from createGamers: load fetches the games and the filters, selects a tab and sets state, which
 * decides between the failure, loading, empty and tabbed views. A changed filter goes through
 * wish, which restarts the list in view and marks the others as new. Returning to the page or
 * switching tabs refreshes the list shown.
 */
import { useEffect, useMemo } from 'preact/hooks';
import type { PageProps } from '#core/pages';
import { loadPhrases } from '#features/people/phrases';
import { lookupMessage } from '#l10n';
import { PullRefreshList } from '#ui/lists/PullRefreshList';
import { EmptyStateView, LoadingView, NetworkErrorView } from '#ui/lists/StatePlaceholder';
import { useFetched } from '#ui/lists/useFetched';
import { BadgeTabBar } from '#ui/pages/BadgeTabBar';
import { BadgeTabPageView } from '#ui/pages/BadgeTabPageView';
import { ThemedTopBar } from '#ui/pages/ThemedTopBar';
import { FilterButton, optionName, showFilterSheet } from '../filters/FilterSheet';
import { countActive, newGroup } from '../filters/filters';
import { GamerCard } from './GamerCard';
import { createGamers } from './gamers';

/** People who play right now, and the rooms where one can join them. */
export default function GamersInRoomsPage({ parameters, page }: PageProps<'home/in_room_gamers'>) {
  // Made once per mounted page, so the lists outlive redraws and a later change of the parameter
  // has no effect. An id that matches no game gives -1 in load, which becomes tab 0.
  const gamers = useMemo(() => createGamers(parameters.mlbb_channel_mode ?? ''), []);
  const phrases = useFetched(loadPhrases) ?? [];
  // `groups` is read through `gamers` at each use, because load replaces the filters object behind
  // that getter and a reference held from before would belong to the old one.
  const { state, failure, tabs, games, load, wish } = gamers;
  useEffect(() => void load(), []);

  // Whoever comes back, from a room or another game, finds who is there now.
  const isOnTop = page.isOnTop.value;
  // Undefined until load has filled the games. Reading both signals here redraws the page when the
  // tab or the games change, which gives the effect below its new list.
  const current = games.value[tabs.index.value]?.list;
  useEffect(() => {
    // Also runs when load delivers the first list and when another tab is selected. A list that is
    // already loading is left alone, so the same people are not asked for twice.
    if (isOnTop && current && current.state.peek() !== 'loading') void current.refresh();
  }, [isOnTop, current]);

  async function openFilters() {
    const next = await showFilterSheet(gamers.groups.peek());
    // A sheet that yields nothing leaves wishes and lists untouched.
    if (next) wish(next);
  }
  // Builds every group again from its filter alone, so earlier choices are not carried over, and
  // goes through wish so that the lists reload too.
  const reset = () => wish(gamers.groups.peek().map(({ filter }) => newGroup(filter)));

  return (
    <div class="flex size-full flex-col bg-surface">
      <ThemedTopBar
        title={lookupMessage('in_room_gamers_page_title')}
        actions={state.value === 'ready' && <FilterButton groups={gamers.groups.value} onPress={openFilters} />}
      />
      {state.value === 'failed' ? (
        <NetworkErrorView error={failure.value} class="my-auto" onRetry={load} />
      ) : state.value === 'loading' ? (
        <LoadingView class="my-auto" />
      ) : !games.value.length ? (
        <EmptyStateView picture="assets/default/empty_orders.webp" class="my-auto" />
      ) : (
        <>
          <BadgeTabBar
            controller={tabs}
            label={lookupMessage('in_room_gamers_page_title')}
            tabs={games.value.map(({ name }) => ({ label: optionName(name) }))}
            class="px-2"
          />
          <BadgeTabPageView
            controller={tabs}
            pages={games.value.map(({ list }) => () => (
              <PullRefreshList
                list={list}
                class="h-full"
                empty={
                  countActive(gamers.groups.value) ? (
                    <EmptyStateView
                      picture="assets/default/empty_orders.webp"
                      text={lookupMessage('home_select_person_empty')}
                      action={lookupMessage('in_room_gamers_filter_reset')}
                      onAction={reset}
                    />
                  ) : (
                    <EmptyStateView picture="assets/default/empty_orders.webp" text={lookupMessage('home_select_person_empty')} />
                  )
                }
              >
                {(gamer) => (
                  <div class="px-4 pt-3">
                    <GamerCard gamer={gamer} phrases={phrases} />
                  </div>
                )}
              </PullRefreshList>
            ))}
          />
        </>
      )}
    </div>
  );
}
