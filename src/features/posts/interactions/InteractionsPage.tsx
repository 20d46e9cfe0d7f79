/*
 * Shows interactions in four tabs, one for everything and three for single kinds, each with its
 * own list. The counts of what is new come from shared signals: they set the dots on the tabs, and
 * a rise reloads the list of everything. The lists of one kind mark themselves as read once they
 * are loaded, but the list of everything does so when the page closes, so that opening the page
 * doesn't clear the dots at once.
 */
import { useEffect, useState } from 'preact/hooks';
import { openPage, type PageProps } from '#core/pages';
import { lookupMessage } from '#l10n';
import { MsgType } from '#proto/core/enums_pb';
import { ReadStatus } from '#proto/ugc/feeds/feeds_pb';
import { PullRefreshList } from '#ui/lists/PullRefreshList';
import { EmptyStateView } from '#ui/lists/StatePlaceholder';
import { BadgeTabBar } from '#ui/pages/BadgeTabBar';
import { BadgeTabPageView } from '#ui/pages/BadgeTabPageView';
import { ThemedTopBar } from '#ui/pages/ThemedTopBar';
import { createTabController } from '#ui/pages/tabs';
import { Picture } from '#ui/pictures/Picture';
import { CompactIconButton } from '#ui/press/CompactIconButton';
import { InteractionRow } from './InteractionRow';
import { createInteractionList, type InteractionList } from './interactions';
import { NewsHeading } from './NewsHeading';
import { newInteractionCount, newInteractions } from './news';

/** Which tab a link means by its number; 1 are followers, who have a page of their own. */
const tabOfLink: readonly number[] = [0, 0, 3, 1, 2];

/** What others did with the person's posts and comments, and where they were mentioned. */
export default function InteractionsPage({ parameters: { tab_index = 0 }, scope }: PageProps<'ugcInteract'>) {
  // Translates the number from the link into a place in the tab bar: 2 leads to mentions at 3, 3
  // to comments at 1, and 4 to likes at 2. Numbers outside the table lead to the first tab.
  const [tabs] = useState(() => createTabController(tabOfLink[tab_index] ?? 0));
  // State with an initializer makes the lists once. Each subscribes to deleted posts on the scope,
  // so they must not be made again on every render.
  const [[all, comments, likes, mentions]] = useState(
    () =>
      [
        createInteractionList(MsgType.NEW_ALL_V2, scope),
        createInteractionList(MsgType.NEW_COMMENT, scope),
        createInteractionList(MsgType.NEW_ATTITUDE, scope),
        createInteractionList(MsgType.NEW_AT, scope),
      ] as const,
  );
  // Somebody may answer while the page is open.
  useEffect(() => {
    // A signal calls its subscriber at once with the current value. Starting from that same value
    // keeps this first call from reloading the list. Later a rise from 3 to 5 reloads, a fall to 0
    // doesn't, and a rise to 1 after that does again.
    let before = newInteractionCount.peek();
    return newInteractionCount.subscribe((count) => {
      if (count > before) void all.refresh();
      before = count;
    });
  }, []);
  // Until the page closes, each tab tells what is new there.
  useEffect(() => all.markRead, []);
  // Reading the signal here redraws the dots as soon as a kind is marked as read.
  const { newCommentCount, newAttitudeCount, newAtCount } = newInteractions.value;
  return (
    <div class="flex size-full flex-col bg-surface">
      <ThemedTopBar
        title={lookupMessage('im_organized_msg_banner_interact')}
        actions={
          <CompactIconButton label={lookupMessage('ugc_post_moments_related_title')} onPress={() => void openPage('ugcKeywordPost')}>
            <Picture name="assets/ugc/ic_24_ugc_history.webp" class="size-6" />
          </CompactIconButton>
        }
      />
      <BadgeTabBar
        controller={tabs}
        class="px-1"
        tabs={[
          { label: lookupMessage('ugc_interactive_tab_title_all') },
          { label: lookupMessage('ugc_interactive_tab_title_comment'), dot: newCommentCount > 0 },
          { label: lookupMessage('ugc_interactive_tab_title_like'), dot: newAttitudeCount > 0 },
          { label: lookupMessage('ugc_interactive_tab_title_at'), dot: newAtCount > 0 },
        ]}
      />
      <BadgeTabPageView
        controller={tabs}
        pages={[
          () => <Interactions list={all} />,
          () => <Interactions list={comments} readAtOnce />,
          () => <Interactions list={likes} readAtOnce />,
          () => <Interactions list={mentions} readAtOnce />,
        ]}
      />
    </div>
  );
}

function Interactions({ list, readAtOnce = false }: { list: InteractionList; readAtOnce?: boolean }) {
  const state = list.state.value;
  // Waits for ready, because the id to mark up to is known only after the first page has come;
  // before that, markRead does nothing. It runs again each time the state comes back to ready.
  useEffect(() => {
    if (readAtOnce && state === 'ready') list.markRead();
  }, [state]);
  // The place where the older part begins. Two unread entries before a read one give 2, so the
  // headings stand over entries 0 and 2; with nothing read it is -1 and just the heading for new
  // ones appears.
  const firstRead = list.items.value.findIndex(({ readStatus }) => readStatus === ReadStatus.READED);
  return (
    <PullRefreshList
      list={list}
      class="h-full"
      empty={<EmptyStateView picture="assets/default/empty_people.webp" text={lookupMessage('ugc_interactive_empty_desc')} />}
    >
      {(interaction, index) => (
        <>
          <NewsHeading index={index} firstSeen={firstRead} />
          <InteractionRow interaction={interaction} />
        </>
      )}
    </PullRefreshList>
  );
}
