/*
 * Shows a feed of posts as a list that can be pulled to refresh. It decides two things itself, how
 * a post is drawn and what stands in an empty list, and leaves loading and scrolling to
 * PullRefreshList and the feed.
 */
import type { ComponentChildren } from 'preact';
import { lookupMessage } from '#l10n';
import { PullRefreshList } from '#ui/lists/PullRefreshList';
import { EmptyStateView, StatePlaceholder } from '#ui/lists/StatePlaceholder';
import { PostListItem, TimelineItem } from '../PostListItem';
import { type Feed, isPinned } from './feeds';

interface FeedListProps {
  feed: Feed;
  emptyText: string;
  header?: ComponentChildren;
  pinned?: ComponentChildren;
  instead?: ComponentChildren;
  /** One person's posts, only those of people whom one follows, or everybody's */
  of?: 'person' | 'followed' | 'all';
  toTop?: number;
  atItems?: boolean;
  /** Offers to write something where nothing stands yet. */
  onWrite?: (() => unknown) | undefined;
}

/**
 * What is not named here, such as header, toTop and atItems, goes on to PullRefreshList as it is.
 * Without "of", posts look as they do for everybody, but none is marked as pinned.
 */
export const FeedList = ({ feed, emptyText, of, onWrite, ...list }: FeedListProps) => (
  <PullRefreshList
    {...list}
    list={feed}
    empty={
      onWrite ? (
        <StatePlaceholder
          picture="assets/my/user_home_no_trend.png"
          title={emptyText}
          action={lookupMessage('personal_my_moment_empty_button')}
          onAction={onWrite}
        />
      ) : (
        <EmptyStateView picture="assets/default/empty_posts.webp" text={emptyText} />
      )
    }
    class="size-full"
  >
    {(post) => (
      <div class="border-fill border-b-8 in-room:border-b in-room:border-divider">
        {of === 'person' ? (
          <TimelineItem post={post} />
        ) : (
          <PostListItem post={post} onlyFollowed={of === 'followed'} pinned={of === 'all' && isPinned(post)} />
        )}
      </div>
    )}
  </PullRefreshList>
);
