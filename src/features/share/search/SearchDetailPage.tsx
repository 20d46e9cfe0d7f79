import { useMemo } from 'preact/hooks';
import type { PageProps } from '#core/pages';
import { lookupMessage } from '#l10n';
import { PullRefreshList } from '#ui/PullRefreshList';
import { createPagedList } from '#ui/pagedList';
import { EmptyStateView } from '#ui/StatePlaceholder';
import { ThemedTopBar } from '#ui/ThemedTopBar';
import { views } from './results';
import { type Found, kinds, PAGE, type SearchKind, search } from './search';

/** All that was found of one kind. */
export default function SearchDetailPage({ parameters: { keyword = '', type } }: PageProps<'searchDetail'>) {
  const kind = kinds.find((known) => known === type) ?? 'user';
  return (
    <div class="flex size-full flex-col bg-surface">
      <ThemedTopBar title={keyword} />
      <Results key={kind} keyword={keyword} kind={kind} />
    </div>
  );
}

function Results<Kind extends SearchKind>({ keyword, kind }: { keyword: string; kind: Kind }) {
  const { keyOf, draw } = views[kind];
  const list = useMemo(
    () =>
      createPagedList<Found[Kind][number], number>({
        async load(offset = 0) {
          const items: readonly Found[Kind][number][] = (await search(keyword, [kind], offset))[kind];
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
