import type { ComponentChildren } from 'preact';
import { PullRefreshList } from '#ui/PullRefreshList';
import { EmptyStateView } from '#ui/StatePlaceholder';
import { PostListItem, TimelineItem } from '../PostListItem';
import type { Feed } from './feeds';

interface FeedListProps {
  feed: Feed;
  emptyText: string;
  header?: ComponentChildren;
  pinned?: ComponentChildren;
  /** One person's posts, or only those of people whom one follows */
  of?: 'person' | 'followed';
  toTop?: number;
}

export const FeedList = ({ feed, emptyText, header, pinned, of, toTop }: FeedListProps) => (
  <PullRefreshList list={feed} header={header} pinned={pinned} empty={<EmptyStateView text={emptyText} />} toTop={toTop} class="size-full">
    {(post) => (
      <div class="border-fill border-b-8 in-room:border-b in-room:border-divider">
        {of === 'person' ? <TimelineItem post={post} /> : <PostListItem post={post} onlyFollowed={of === 'followed'} />}
      </div>
    )}
  </PullRefreshList>
);
