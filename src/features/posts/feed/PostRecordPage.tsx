/*
 * Shows two feeds under two tabs, one of commented and one of liked posts. One controller joins
 * the tab bar to the pages, so labels and pages must stand in the same order.
 */
import { useState } from 'preact/hooks';
import type { PageProps } from '#core/pages';
import { lookupMessage } from '#l10n';
import { BadgeTabBar } from '#ui/pages/BadgeTabBar';
import { BadgeTabPageView } from '#ui/pages/BadgeTabPageView';
import { ThemedTopBar } from '#ui/pages/ThemedTopBar';
import { createTabController } from '#ui/pages/tabs';
import { FeedList } from './FeedList';
import { createCommentedFeed, createLikedFeed } from './feeds';

/** The posts that the person has commented on, and those that they like. */
export default function PostRecordPage({ scope }: PageProps<'ugcKeywordPost'>) {
  const [tabs] = useState(() => createTabController());
  // useState serves as a store that is filled once: its setter is dropped, and [0] takes the pair
  // out. Both feeds therefore outlive each render and a change of tab, with the scope of the first
  // render.
  const [commented, liked] = useState(() => [createCommentedFeed(scope), createLikedFeed(scope)] as const)[0];
  return (
    <div class="in-room flex size-full flex-col bg-surface [--color-panel:var(--color-night)]">
      <ThemedTopBar title={lookupMessage('ugc_post_moments_related_title')} />
      <BadgeTabBar
        controller={tabs}
        class="px-1"
        tabs={[{ label: lookupMessage('ugc_tab_commented') }, { label: lookupMessage('ugc_tab_liked') }]}
      />
      <BadgeTabPageView
        controller={tabs}
        pages={[
          () => <FeedList feed={commented} emptyText={lookupMessage('ugc_page_comment_empty')} />,
          () => <FeedList feed={liked} emptyText={lookupMessage('ugc_page_like_empty')} />,
        ]}
      />
    </div>
  );
}
