/*
 * Shows the visitors in a paged list that can be pulled to refresh, and marks them all as read on
 * leaving. Each row takes its highlight from the read flag that came with its page of data, not
 * from the shared visitors signal, so clearing that signal does not change rows already on screen.
 */
import { useEffect, useMemo } from 'preact/hooks';
import type { PageProps } from '#core/pages';
import { unaryCall } from '#core/rpc';
import { chatTimeText } from '#features/chat/conversation/messageTime';
import { PersonRow } from '#features/contacts/PersonRow';
import { WornMedals } from '#features/people/WornMedals';
import { lookupMessage } from '#l10n';
import { Profile } from '#proto/profile/profile_pb';
import type { Visitor } from '#proto/profile/visitors_pb';
import { PullRefreshList } from '#ui/lists/PullRefreshList';
import { createPagedList } from '#ui/lists/pagedList';
import { EmptyStateView } from '#ui/lists/StatePlaceholder';
import { ThemedTopBar } from '#ui/pages/ThemedTopBar';
import { markVisitorsRead } from './visitors';

const PAGE = 20;

/** Who has looked at one's profile, the latest first. What is new stands on a ground of its own until the page closes. */
export default function VisitorsPage(_: PageProps<'myVisitors'>) {
  // Kept for the life of the page; a new list on each render would lose the pages already loaded.
  const list = useMemo(
    () =>
      createPagedList<Visitor, bigint>({
        keyOf: ({ uid }) => uid,
        // loadMore is the service's cursor. The first page asks with 0n, and a 0n in the answer
        // turns into undefined, meaning there is no further page.
        async load(loadMore = 0n) {
          const answer = await unaryCall(Profile.method.getVisitors, { loadMore, count: PAGE });
          return { items: answer.visitors, next: answer.loadMore || undefined };
        },
      }),
    [],
  );
  // The arrow returns markVisitorsRead instead of calling it, so it runs as the cleanup when the
  // page unmounts, not when it opens.
  useEffect(() => markVisitorsRead, []);
  return (
    <div class="flex size-full flex-col bg-surface">
      <ThemedTopBar title={lookupMessage('my_visitors_page_title')} />
      <PullRefreshList
        list={list}
        empty={
          <EmptyStateView picture="assets/default/empty_visitors.webp" text={lookupMessage('my_visitors_page_empty_desc')} class="pt-20" />
        }
      >
        {(visitor) => <VisitorRow visitor={visitor} />}
      </PullRefreshList>
    </div>
  );
}

/**
 * The number of visits appears from the second one on; a single visit shows just its time.
 */
const VisitorRow = ({ visitor }: { visitor: Visitor }) => (
  <div class={visitor.read ? '' : 'bg-fill'}>
    <PersonRow
      contact={visitor}
      facts={
        <>
          {visitor.country && <span title={visitor.country.localizedName}>{visitor.country.flag}</span>}
          <WornMedals uid={visitor.uid} />
        </>
      }
    >
      <span class="flex shrink-0 flex-col items-end gap-1">
        <span class="text-2xs text-ink-quiet">{chatTimeText(Number(visitor.visitAt))}</span>
        {visitor.visitTimes > 1 && (
          <span class="font-semibold text-sm">{lookupMessage('my_visitors_page_cell_times', { times: visitor.visitTimes })}</span>
        )}
      </span>
    </PersonRow>
  </div>
);
