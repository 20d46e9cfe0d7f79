/*
 * Renders a page of three tabs over three paged lists, which the page component creates once and
 * hands down to the tab contents. The newcomer tab can greet everybody it has loaded in one go and
 * then refreshes its list. The confidant tab filters through a signal that the list's loader
 * reads, and its empty view can send the person over to the first tab. Task cards above the lists
 * come from fetchTasks, looked up by task type. Newcomers and customers share one row component,
 * while confidants have a row of their own.
 */
import type { ComponentChildren } from 'preact';
import { useState } from 'preact/hooks';
import { openPage, type PageProps } from '#core/pages';
import { chats } from '#features/chat/store/chats';
import { sessionIdOf, userPeer } from '#features/chat/store/session';
import { rankOfCard, recordOfCard } from '#features/profile/gameCards/gameCard';
import { isIdentified } from '#features/profile/gameCards/tiles';
import { lookupMessage, type PlainMessageKey } from '#l10n';
import { type NewUser, TaskType } from '#proto/closefriend/closefriend_pb';
import type { TagCollection } from '#proto/core/tags/tags_pb';
import { PullRefreshList } from '#ui/lists/PullRefreshList';
import { EmptyStateView } from '#ui/lists/StatePlaceholder';
import { useFetched } from '#ui/lists/useFetched';
import { showLocalizedToast } from '#ui/overlay';
import { BadgeTabBar } from '#ui/pages/BadgeTabBar';
import { BadgeTabPageView } from '#ui/pages/BadgeTabPageView';
import { ThemedTopBar } from '#ui/pages/ThemedTopBar';
import { createTabController } from '#ui/pages/tabs';
import { NetworkImageView } from '#ui/pictures/NetworkImageView';
import { Picture } from '#ui/pictures/Picture';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { CompactIconButton } from '#ui/press/CompactIconButton';
import { Chip, GameTagChip } from '#ui/press/chips';
import { newContact, Relation } from '../contacts';
import { PersonRow } from '../PersonRow';
import { ConfidantRow } from './ConfidantRow';
import { explainInFull } from './explainConfidants';
import { greetAll } from './greetAll';
import { type ConfidantFilter, createConfidantList, createCustomerList, createNewcomerList, fetchTasks } from './lists';
import { SingleTask, TaskCard } from './TaskCard';

/** Whom one can take along here: newcomers to greet, confidants, and who has hired one to play. */
export default function CloseFriendsPage({ parameters: { index = 0 } }: PageProps<'closeFriend'>) {
  // Keeps the requested index within the three tabs: 7 becomes min(7, 2) = 2, and -1 becomes
  // max(-1, 0) = 0. The 2 has to grow with the number of tabs. The initializer runs on the first
  // render only, so a later change of the index parameter doesn't move the tabs.
  const [tabs] = useState(() => createTabController(Math.min(Math.max(index, 0), 2)));
  // Held in state so that a re-render keeps the loaded items and the signals beside them; building
  // the lists in the body would start again with new ones on each render. As the page owns them,
  // their contents don't depend on a tab's component staying mounted.
  const [lists] = useState(() => ({ newcomers: createNewcomerList(), confidants: createConfidantList(), customers: createCustomerList() }));
  return (
    <div class="flex size-full flex-col bg-surface">
      <ThemedTopBar
        title={lookupMessage('close_friend_tab_close')}
        actions={
          <CompactIconButton label={lookupMessage('close_friend_description_title')} class="size-10" onPress={explainInFull}>
            <Picture name="assets/close_friend/ic_question.webp" class="size-6" />
          </CompactIconButton>
        }
      />
      <BadgeTabBar
        controller={tabs}
        class="px-1"
        tabs={[
          { label: lookupMessage('close_friend_tab_new') },
          { label: lookupMessage('close_friend_tab_close') },
          { label: lookupMessage('close_friend_tab_customer') },
        ]}
      />
      <BadgeTabPageView
        controller={tabs}
        pages={[
          () => <Newcomers list={lists.newcomers} />,
          () => <Confidants list={lists.confidants} findMore={() => tabs.select(0)} />,
          () => (
            <PullRefreshList
              list={lists.customers}
              header={<Tasks type={TaskType.TASK_TYPE_CUSTOMER} />}
              empty={<EmptyStateView picture="assets/default/empty_people.webp" text={lookupMessage('apprentice_list_empty')} />}
              class="h-full"
            >
              {(customer) => (
                <Person person={customer}>
                  {chats.value.has(sessionIdOf(userPeer(customer.userInfo?.uid ?? 0n))) && (
                    <Picture name="assets/playmate/ico_playmates_talked.webp" class="size-4 shrink-0" />
                  )}
                  <GameTagChip highlighted>{lookupMessage('close_firends_order_times', { time: customer.orderNum })}</GameTagChip>
                </Person>
              )}
            </PullRefreshList>
          ),
        ]}
      />
    </div>
  );
}

/**
 * One card for each task of the given type. Nothing appears as long as there is no answer or when
 * the answer has no group of that type, so it can stand in a header without a check by the caller.
 */
const Tasks = ({ type }: { type: TaskType }) => (
  <>
    {useFetched(fetchTasks)
      ?.get(type)
      ?.map((task) => (
        <SingleTask key={task.taskName} task={task} />
      ))}
  </>
);

/**
 * The order here is the order of the chips. The first of each pair is the value that the loader
 * filters by, the second is the key of its label.
 */
const filters: readonly (readonly [ConfidantFilter, PlainMessageKey])[] = [
  ['all', 'chat_list_all'],
  ['open', 'close_friend_filter_open'],
  ['done', 'close_friend_filter_done'],
];

/**
 * The total is what the service reports for a request that carries no filter, not the number of
 * rows on screen. So the chips and the count at the foot remain when a filter fits nobody, and the
 * person can still switch back to all.
 */
function Confidants({ list, findMore }: { list: ReturnType<typeof createConfidantList>; findMore: () => void }) {
  const { filter, total } = list;
  const isAll = filter.value === 'all';
  // Asks whether the service has a group for newcomers, even one without tasks. It is undefined
  // until the tasks have arrived, and then the empty view simply has no button that leads to the
  // first tab.
  const mayFindMore = useFetched(fetchTasks)?.has(TaskType.TASK_TYPE_NEW_USER);
  return (
    <div class="flex h-full flex-col">
      {total.value > 0 && (
        <div class="scrollbar-none flex shrink-0 gap-2 overflow-x-auto px-4 py-2.5">
          {filters.map(([name, label]) => (
            <Chip
              key={name}
              selected={filter.value === name}
              onPress={() => {
                // Must be set before the restart, because the loader picks its items by the
                // filter's value at that moment. The loader reads it with peek(), so changing the
                // signal alone would fetch nothing.
                filter.value = name;
                void list.restart();
              }}
            >
              {lookupMessage(label)}
            </Chip>
          ))}
        </div>
      )}
      <PullRefreshList
        list={list}
        header={isAll && <TaskCard />}
        empty={
          isAll ? (
            <EmptyStateView
              picture="assets/default/empty_people.webp"
              text={lookupMessage('close_friend_no_friend')}
              {...(mayFindMore && { action: lookupMessage('close_friend_tab_new'), onAction: findMore })}
            />
          ) : (
            <EmptyStateView picture="assets/default/empty_people.webp" text={lookupMessage('apprentice_list_empty')} />
          )
        }
        class="min-h-0 flex-1"
      >
        {(confidant) => <ConfidantRow confidant={confidant} />}
      </PullRefreshList>
      {total.value > 0 && (
        <p class="shrink-0 rounded-t-card bg-gold/15 px-4 pt-4 pb-[calc(env(safe-area-inset-bottom)+16px)] text-center font-semibold text-base">
          {lookupMessage('close_friend_count', { n: total.value })}
        </p>
      )}
    </div>
  );
}

function Newcomers({ list }: { list: ReturnType<typeof createNewcomerList> }) {
  // Entries without user info drop out here, just as Person renders nothing for them. What remains
  // is both whom the greeting goes to and the condition for the two buttons: without a single uid,
  // neither is shown.
  const uids = list.items.value.flatMap(({ userInfo }) => userInfo?.uid ?? []);
  // Written by the same load that brings the items, so the words, the voices and the permission to
  // greet belong to the latest answer. It is undefined before the first one.
  const greeting = list.greeting.value;
  async function greet() {
    // The quiet look doesn't disable the button, so a press gets here even when greeting isn't
    // allowed, and the toast tells why nothing happens. A greeting that isn't there yet ends here
    // too.
    if (!greeting?.canSayHello) return showLocalizedToast('apprentice_list_send_all_limit_toast');
    // The sheet yields true once the greeting has been sent; with anything else the list stays as
    // it is. The refresh asks for the recommendations anew, and with them for a new canSayHello.
    if (await greetAll(uids, greeting)) await list.refresh();
  }
  return (
    <PullRefreshList
      list={list}
      class="h-full"
      empty={<EmptyStateView picture="assets/default/empty_people.webp" text={lookupMessage('apprentice_list_empty')} />}
      header={
        <>
          <Tasks type={TaskType.TASK_TYPE_NEW_USER} />
          <Tasks type={TaskType.TASK_type_SPECIAL} />
          {uids.length > 0 && (
            <div class="flex items-center justify-between gap-3 px-4 py-3">
              <CapsuleButton size="small" look="outline" onPress={list.refresh}>
                {lookupMessage('login_reg_recommend_user_refresh')}
              </CapsuleButton>
              <CapsuleButton size="small" look={greeting?.canSayHello ? 'dark' : 'quiet'} onPress={greet}>
                {lookupMessage('apprentice_list_send_all_button')}
              </CapsuleButton>
            </div>
          )}
        </>
      }
    >
      {(newcomer) => (
        <Person person={newcomer}>
          {newcomer.isNewUser && <Picture name="assets/close_friend/preview.webp" class="size-4 shrink-0" />}
          {newcomer.newUserTags.map(({ content, iconUrl, color }) => (
            <span
              key={content?.value}
              class="inline-flex items-center gap-0.5 rounded-full py-0.5 ps-1 pe-1.5 font-semibold text-2xs text-white"
              style={{ backgroundColor: color }}
            >
              <NetworkImageView address={iconUrl} class="size-3.5 shrink-0" />
              {content?.value}
            </span>
          ))}
        </Person>
      )}
    </PullRefreshList>
  );
}

/**
 * Takes just the two fields that newcomers and customers have in common, so that it serves both
 * lists. What the caller passes as children comes before the game among the facts. Without user
 * info there is nobody to name or to chat with, so the row is left out.
 */
function Person({ person: { userInfo, tags }, children }: { person: Pick<NewUser, 'userInfo' | 'tags'>; children?: ComponentChildren }) {
  if (!userInfo) return null;
  const { uid, nickname } = userInfo;
  return (
    <PersonRow
      contact={newContact(userInfo, Relation.RELATION_UNDEFINED)}
      facts={
        <>
          {children}
          {tags && <PlayedGame card={tags} />}
        </>
      }
    >
      <CapsuleButton
        size="small"
        look="dark"
        onPress={() => void openPage('chat', { uid, name: nickname, from_function: 'closeFriendPage' })}
      >
        {lookupMessage('close_friend_list_item_play')}
      </CapsuleButton>
    </PersonRow>
  );
}

/** What somebody plays, and how well */
function PlayedGame({ card }: { card: TagCollection }) {
  // Somebody may have no rank: the chip then has no icon and shows the game alone. Empty parts are
  // dropped before joining, so "Chess" with the rank "Gold" reads "Chess · Gold", and without a
  // rank just "Chess", with no dot left over. The highlight is decided separately, by the record
  // on the card.
  const rank = rankOfCard(card);
  return (
    <GameTagChip
      icon={rank?.name ? <Picture name={rank.picture} class="size-3.5" /> : undefined}
      highlighted={isIdentified(recordOfCard(card))}
    >
      {[card.localizedName, rank?.name].filter(Boolean).join(' · ')}
    </GameTagChip>
  );
}
