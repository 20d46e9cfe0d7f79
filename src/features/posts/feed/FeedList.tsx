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
  atItems?: boolean;
}

export const FeedList = ({ feed, emptyText, of, ...list }: FeedListProps) => (
  <PullRefreshList {...list} list={feed} empty={<EmptyStateView text={emptyText} />} class="size-full">
    {(post) => (
      <div class="border-fill border-b-8 in-room:border-b in-room:border-divider">
        {of === 'person' ? <TimelineItem post={post} /> : <PostListItem post={post} onlyFollowed={of === 'followed'} />}
      </div>
    )}
  </PullRefreshList>
);
