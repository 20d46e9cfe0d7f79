import { computed, useSignal } from '@preact/signals';
import { useEffect, useMemo } from 'preact/hooks';
import type { OpenPage, PageProps } from '#core/pages';
import { currentHomeTab, type HomeTab, homeTabs } from '#core/pages/home';
import { prepareVisits } from '#features/home/lastVisit';
import { SafePart } from '#ui/lists/SafePart';
import { homeFirst } from './homeFirst';
import { MainTabBar } from './MainTabBar';
import { brokenPage } from './PageNotice';
import { type LoadView, loadView, PageView } from './PageView';

/** What stands in each tab. */
const tabViews: Readonly<Record<HomeTab, LoadView>> = {
  entertainment: async () => {
    const [tab] = await Promise.all([import('#features/home/HomeTab'), prepareVisits()]);
    return tab;
  },
  message: () => import('#features/chat/list/MessageTab'),
  discover: () => import('#features/posts/feed/DiscoverTab'),
  me: () => import('#features/profile/me/MeTab'),
  party: () => import('#features/home/partyNow/PartyNowPage'),
};

/** The code of the tab that comes first. Without it, the tab asks for it again. */
export const fetchChosenTab = (): Promise<unknown> => loadView('main', tabViews[currentHomeTab.peek()]).catch(() => undefined);

/** Dark from the first moment on, also while their code is on its way. */
const darkTabs: ReadonlySet<HomeTab> = new Set(['entertainment', 'discover', 'party']);

/** Home: five tabs over their bar. A tab is built when it is first chosen and keeps its state from then on. */
export default function MainPage({ page }: PageProps<'main'>) {
  const visited = useSignal<readonly HomeTab[]>([]);
  const current = currentHomeTab.value;
  if (!visited.value.includes(current)) visited.value = [...visited.value, current];
  useEffect(() => {
    void homeFirst()
      .then(() => import('#features/home/shownTabs'))
      .then(({ followTabs }) => page.scope.ended || followTabs(page));
  }, []);
  return (
    <div data-title="Vemo" class="flex size-full flex-col">
      <div class="relative min-h-0 flex-1">
        {homeTabs
          .filter((tab) => visited.value.includes(tab))
          .map((tab) => (
            <div
              key={tab}
              inert={tab !== current}
              class={`layer ${darkTabs.has(tab) ? 'in-room bg-night' : ''}`}
              data-state={tab === current ? 'shown' : 'covered'}
            >
              <SafePart name={tab} instead={brokenPage}>
                <TabContent tab={tab} main={page} />
              </SafePart>
            </div>
          ))}
      </div>
      <MainTabBar />
    </div>
  );
}

function TabContent({ tab, main }: { tab: HomeTab; main: OpenPage }) {
  // A tab is a page of its own kind: it is on top only while it is the chosen one.
  const page = useMemo(() => ({ ...main, isOnTop: computed(() => main.isOnTop.value && currentHomeTab.value === tab) }), [main, tab]);
  return <PageView page={page} load={tabViews[tab]} />;
}
