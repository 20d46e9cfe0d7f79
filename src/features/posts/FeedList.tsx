/*
 * Shows a feed of posts as a list that can be pulled to refresh, with an optional header and the
 * caller's text for an empty feed. Each post sits in its own bordered block.
 */
import type { ComponentChildren } from 'preact';
import { PullRefreshList } from '#ui/PullRefreshList';
import { EmptyStateView } from '#ui/StatePlaceholder';
import type { Feed } from './feeds';
import { PostListItem } from './PostListItem';

interface FeedListProps {
  feed: Feed;
  emptyText: string;
  header?: ComponentChildren;
}

export const FeedList = ({ feed, emptyText, header }: FeedListProps) => (
  <PullRefreshList list={feed} header={header} empty={<EmptyStateView text={emptyText} />} class="size-full">
    {(post) => (
      <div class="border-fill border-b-8 in-room:border-b in-room:border-divider">
        <PostListItem post={post} />
      </div>
    )}
  </PullRefreshList>
);
