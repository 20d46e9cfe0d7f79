/*
 * Lays out four tabs side by side and keeps three things in step: the tab controller, the
 * discoverSubTab signal that links set, and the lists below. A tap goes to discoverSubTab, and an
 * effect carries it from there to the controller. A second effect follows the controller and
 * refreshes a feed that has something new once its tab is shown. The feeds are made here and not
 * in their pages, because the dots on the tabs and the refreshing need them too.
 */
import { useSignal, useSignalEffect } from '@preact/signals';
import { useMemo } from 'preact/hooks';
import { openPage, type PageProps } from '#core/pages';
import { discoverSubTab, selectDiscoverSubTab } from '#core/pages/home';
import { useBanners } from '#features/home/banners';
import { PartyBanners } from '#features/home/party/PartyBanners';
import { TeamWall } from '#features/teams/TeamWall';
import { lookupMessage } from '#l10n';
import { BadgeTabBar } from '#ui/pages/BadgeTabBar';
import { BadgeTabPageView } from '#ui/pages/BadgeTabPageView';
import { createTabController } from '#ui/pages/tabs';
import { Picture } from '#ui/pictures/Picture';
import { TapGuard } from '#ui/press/TapGuard';
import { UploadNotices } from '../creator/UploadNotice';
import { InteractionBell } from '../interactions/InteractionBell';
import { NewPostButton } from '../NewPostButton';
import { FeedList } from './FeedList';
import { createFollowFeed, createTrendFeed } from './feeds';
import { isFollowedNew } from './followedNews';
import { TopicList } from './TopicList';

/**
 * The order counts: tab labels, pages and tap counters are matched to these names by position, so
 * a new section needs its place in each of them.
 */
const sections = ['follow', 'trend', 'topic', 'playWall'] as const;
/** From where a post is written, for the statistics */
const postedFrom = {
  follow: 'mainDiscoverTabFollow',
  trend: 'mainDiscoverTabTrend',
  topic: 'mainDiscoverTabTopic',
  playWall: 'mainDiscoverTab',
};

/** Over the posts of everybody */
const BANNERS = 17;

/** What people write: those one follows, everybody, and by what it is about; and who looks for a team. */
export default function DiscoverTab({ scope, page }: PageProps) {
  // Made once for the life of the tab. Feeds made anew at each render would lose the posts they
  // have loaded.
  const feeds = useMemo(() => ({ follow: createFollowFeed(scope), trend: createTrendFeed(scope) }), []);
  // Opens on index 1, the posts of everybody, until discoverSubTab names another section.
  const tabs = useMemo(() => createTabController(sections.indexOf('trend')), []);
  const banners = useBanners(BANNERS);
  // Links choose a tab by its name; the person's choice is told back.
  useSignalEffect(() => {
    // A name that is not among the sections gives -1 and leaves the open tab as it is; "topic"
    // gives 2.
    const wanted = (sections as readonly string[]).indexOf(discoverSubTab.value);
    // The index is peeked at so that this effect runs for a changed name only. If it also ran for
    // a changed index, it would pull the person back to the tab named last.
    if (wanted >= 0 && wanted !== tabs.index.peek()) tabs.select(wanted);
  });

  // What is new comes with the tab that tells of it.
  useSignalEffect(() => {
    // The index is the one signal read with .value here. The others are peeked at, or else a
    // refresh that changes them would start this effect again.
    const section = sections[tabs.index.value];
    // A follow feed that is not "ready" is left alone, even when there is something new.
    if (section === 'follow' && isFollowedNew.peek() && feeds.follow.state.peek() === 'ready') void feeds.follow.refresh();
    if (section === 'trend' && feeds.trend.isOld.peek()) void feeds.trend.refresh();
  });

  /** A tap on the tab that is open already brings its list back to the top, with what is new there. */
  const taps = useSignal([0, 0, 0, 0]);
  // Handles first and repeated taps alike, and tells them apart by the section that was chosen
  // before.
  function tap(index: number) {
    const section = sections[index]!;
    // Has to come before selectDiscoverSubTab below: after it, each tap would look like a second
    // one.
    if (section === discoverSubTab.peek()) {
      // A new array, since a signal does not notice a change within the old one. A second tap on
      // index 1 turns [0, 0, 0, 0] into [0, 1, 0, 0], and just that page gets another toTop.
      taps.value = taps.peek().map((count, tab) => (tab === index ? count + 1 : count));
      // The other two sections have no feed here; they learn of the tap through their toTop alone.
      if (section === 'follow' || section === 'trend') void feeds[section].refresh();
    }
    selectDiscoverSubTab(section);
  }

  // The banners stand over the posts of everybody only, and their padding is left out when there
  // are none. The button for a new post is missing on playWall, which lists teams and not posts.
  return (
    <div class="relative flex size-full flex-col [--ground:var(--color-night)]">
      <header class="flex shrink-0 items-center px-2 pt-[env(safe-area-inset-top)]">
        <BadgeTabBar
          large
          controller={tabs}
          label={lookupMessage('home_tab_ugc')}
          tabs={[
            { label: lookupMessage('ugc_tab_followed'), dot: isFollowedNew.value },
            { label: lookupMessage('tab_discover_trend_moment'), dot: feeds.trend.isOld.value },
            { label: lookupMessage('ugc_topic_collection_title') },
            { label: lookupMessage('tab_discover_play_wall') },
          ]}
          onTap={tap}
          class="min-w-0 flex-1"
        />
        <InteractionBell />
      </header>
      <TapGuard
        class="mx-4 mb-2 flex min-h-10 shrink-0 items-center gap-2 rounded-full bg-fill px-4 text-ink-quiet text-sm"
        onTap={() => openPage('search', { from: 'discover_page' }, { transition: 'fadeIn' })}
      >
        <Picture name="assets/common/general_search@3x.webp" class="size-5 shrink-0" />
        <span class="truncate">{lookupMessage('search_hint')}</span>
      </TapGuard>
      <UploadNotices />
      <BadgeTabPageView
        controller={tabs}
        class="min-h-0 flex-1"
        pages={[
          () => <FeedList feed={feeds.follow} of="followed" emptyText={lookupMessage('ugc_page_following_empty')} toTop={taps.value[0]} />,
          () => (
            <FeedList
              feed={feeds.trend}
              of="all"
              header={
                banners.length > 0 && (
                  <div class="px-4 pb-2">
                    <PartyBanners banners={banners} />
                  </div>
                )
              }
              emptyText={lookupMessage('ugc_page_recommend_empty')}
              toTop={taps.value[1]}
            />
          ),
          () => <TopicList toTop={taps.value[2]} />,
          () => <TeamWall scope={scope} page={page} toTop={taps.value[3]} />,
        ]}
      />
      {sections[tabs.index.value] !== 'playWall' && <NewPostButton from={postedFrom[sections[tabs.index.value]!]} />}
    </div>
  );
}
