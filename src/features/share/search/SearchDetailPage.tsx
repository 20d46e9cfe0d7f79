/*
 * Shows the full results for one keyword and one kind, page by page. The kind comes from the
 * page's parameters and decides the path: posts go to FoundPosts, with two feeds under tabs, while
 * other kinds go to Results, which loads by offset and draws rows with the functions that views
 * holds for that kind.
 */
import { useMemo, useState } from 'preact/hooks';
import type { PageProps } from '#core/pages';
import type { Scope } from '#core/scope';
import { FeedList } from '#features/posts/feed/FeedList';
import { createKeywordFeed } from '#features/posts/feed/feeds';
import { lookupMessage } from '#l10n';
import { Sort } from '#proto/ugc/feeds/feeds_pb';
import { PullRefreshList } from '#ui/lists/PullRefreshList';
import { createPagedList } from '#ui/lists/pagedList';
import { EmptyStateView } from '#ui/lists/StatePlaceholder';
import { BadgeTabBar } from '#ui/pages/BadgeTabBar';
import { BadgeTabPageView } from '#ui/pages/BadgeTabPageView';
import { ThemedTopBar } from '#ui/pages/ThemedTopBar';
import { createTabController } from '#ui/pages/tabs';
import { views } from './results';
import { type Found, kinds, PAGE, type SearchKind, search } from './search';

/** All that was found of one kind. */
export default function SearchDetailPage({ parameters: { keyword = '', type }, scope }: PageProps<'searchDetail'>) {
  // Links also write it in full: "SearchKind.channel".
  const kind = kinds.find((known) => known === type?.split('.').at(-1)) ?? 'user';
  // The key on Results matters: its list is made once per mounted component, so only a fresh
  // component gets a list for another kind. As for the kind itself, "SearchKind.channel" is split
  // at the dot and matched as "channel"; a missing or unknown type falls back to "user".
  return (
    <div class="in-room flex size-full flex-col bg-surface [--color-panel:var(--color-night)]">
      <ThemedTopBar title={keyword} />
      {kind === 'post' ? <FoundPosts keyword={keyword} scope={scope} /> : <Results key={kind} keyword={keyword} kind={kind} />}
    </div>
  );
}

/** Posts that have the words: the best or the newest first */
function FoundPosts({ keyword, scope }: { keyword: string; scope: Scope }) {
  const [tabs] = useState(() => createTabController());
  // Both feeds are made once and kept, so switching tabs or redrawing doesn't replace them.
  const [[popular, latest]] = useState(
    () => [createKeywordFeed(keyword, Sort.SORT_POPULAR, scope), createKeywordFeed(keyword, Sort.SORT_LATEST, scope)] as const,
  );
  const emptyText = lookupMessage('search_empty');
  return (
    <>
      <BadgeTabBar
        controller={tabs}
        class="px-1"
        tabs={[{ label: lookupMessage('ugc_tab_topic_popular') }, { label: lookupMessage('ugc_tab_topic_latest') }]}
      />
      <BadgeTabPageView
        controller={tabs}
        pages={[() => <FeedList feed={popular} emptyText={emptyText} />, () => <FeedList feed={latest} emptyText={emptyText} />]}
      />
    </>
  );
}

/**
 * The type parameter ties the items to the key and draw functions of the same kind.
 */
function Results<Kind extends SearchKind>({ keyword, kind }: { keyword: string; kind: Kind }) {
  const { keyOf, draw } = views[kind];
  const list = useMemo(
    () =>
      createPagedList<Found[Kind][number], number>({
        async load(offset = 0) {
          const items: readonly Found[Kind][number][] = (await search(keyword, [kind], offset))[kind];
          // The offset moves on by whole pages: 0, PAGE, then twice PAGE. A page that isn't full
          // is the last one, so when the total is an exact multiple of PAGE, one more load comes
          // back empty and ends the list.
          return { items: [...items], next: items.length < PAGE ? undefined : offset + PAGE };
        },
        keyOf,
      }),
    [],
  );
  return (
    <PullRefreshList list={list} class="min-h-0 flex-1" empty={<EmptyStateView text={lookupMessage('search_empty')} />}>
      {draw}
    </PullRefreshList>
  );
}
