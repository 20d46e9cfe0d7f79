/*
 * Lists followers with the time when they began to follow, and separates the new ones from those
 * seen before. The time of the last visit is read before the list is marked as seen, and the first
 * follower at or before that time gives the place of the dividing heading.
 */
import { useEffect, useState } from 'preact/hooks';
import type { PageProps } from '#core/pages';
import { NewsHeading } from '#features/posts/interactions/NewsHeading';
import { writtenText } from '#features/posts/timeText';
import { lookupMessage } from '#l10n';
import { PullRefreshList } from '#ui/lists/PullRefreshList';
import { EmptyStateView } from '#ui/lists/StatePlaceholder';
import { ThemedTopBar } from '#ui/pages/ThemedTopBar';
import { FollowButton } from './FollowButton';
import { createFollowerList } from './lists';
import { followersSeenAt, markFollowersSeen } from './newFollowers';
import { PersonRow } from './PersonRow';

/** Who has begun to follow the person, and when: first those who are news. */
export default function NewFollowersPage(_props: PageProps<'ugcFollow'>) {
  const [list] = useState(createFollowerList);
  // Kept from the first render, so that marking the followers as seen below doesn't move the
  // headings while the page is open.
  const [seenAt] = useState(followersSeenAt);
  const state = list.state.value;
  useEffect(() => {
    // Waits for the list to be ready; if loading fails, the followers remain news for the next
    // visit.
    if (state === 'ready') markFollowersSeen();
  }, [state]);
  // With seenAt 100 and times 130, 110 and 90 the result is 2, so the first two are news. It is -1
  // when nobody in the list was seen before. The split holds as long as the newest come first.
  const firstSeen = list.items.value.findIndex(({ createTs }) => createTs <= seenAt);
  return (
    <div class="flex size-full flex-col bg-surface">
      <ThemedTopBar title={lookupMessage('ugc_follow_page_title')} />
      <PullRefreshList
        list={list}
        class="min-h-0 flex-1"
        empty={<EmptyStateView picture="assets/default/empty_people.webp" text={lookupMessage('ugc_interactive_empty_desc')} />}
      >
        {(contact, index) => (
          <>
            <NewsHeading index={index} firstSeen={firstSeen} />
            <PersonRow
              contact={contact}
              facts={
                <span class="text-ink-quiet text-xs">
                  {lookupMessage('ugc_interactive_section_follow_desc')} · {writtenText(contact.createTs)}
                </span>
              }
            >
              <FollowButton uid={contact.uid} source="new_followers" />
            </PersonRow>
          </>
        )}
      </PullRefreshList>
    </div>
  );
}
