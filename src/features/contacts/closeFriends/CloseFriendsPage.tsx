import type { ComponentChildren } from 'preact';
import { useState } from 'preact/hooks';
import { openPage, type PageProps } from '#core/pages';
import { rankOfCard } from '#features/profile/gameCards/gameCard';
import { lookupMessage } from '#l10n';
import type { NewUser } from '#proto/closefriend/closefriend_pb';
import type { TagCollection } from '#proto/core/tags/tags_pb';
import { BadgeTabBar } from '#ui/BadgeTabBar';
import { BadgeTabPageView } from '#ui/BadgeTabPageView';
import { CapsuleButton } from '#ui/CapsuleButton';
import { CompactIconButton } from '#ui/CompactIconButton';
import { GameTagChip } from '#ui/chips';
import { PullRefreshList } from '#ui/PullRefreshList';
import { Picture } from '#ui/pictures/Picture';
import { EmptyStateView } from '#ui/StatePlaceholder';
import { ThemedTopBar } from '#ui/ThemedTopBar';
import { createTabController } from '#ui/tabs';
import { newContact, Relation } from '../contacts';
import { PersonRow } from '../PersonRow';
import { ConfidantRow } from './ConfidantRow';
import { explainInFull } from './explainConfidants';
import { greetAll } from './greetAll';
import { createConfidantList, createCustomerList, createNewcomerList } from './lists';
import { TaskCard } from './TaskCard';

/** Whom one can take along here: newcomers to greet, confidants, and who has hired one to play. */
export default function CloseFriendsPage({ parameters: { index = 0 } }: PageProps<'closeFriend'>) {
  const [tabs] = useState(() => createTabController(Math.min(Math.max(index, 0), 2)));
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
          () => (
            <PullRefreshList
              list={lists.confidants}
              header={<TaskCard />}
              empty={
                <EmptyStateView
                  text={lookupMessage('close_friend_no_friend')}
                  action={lookupMessage('close_friend_tab_new')}
                  onAction={() => tabs.select(0)}
                />
              }
              class="h-full"
            >
              {(confidant) => <ConfidantRow confidant={confidant} />}
            </PullRefreshList>
          ),
          () => (
            <PullRefreshList list={lists.customers} empty={<EmptyStateView text={lookupMessage('apprentice_list_empty')} />} class="h-full">
              {(customer) => (
                <Person person={customer}>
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

function Newcomers({ list }: { list: ReturnType<typeof createNewcomerList> }) {
  const uids = list.items.value.flatMap(({ userInfo }) => userInfo?.uid ?? []);
  return (
    <PullRefreshList
      list={list}
      class="h-full"
      empty={<EmptyStateView text={lookupMessage('apprentice_list_empty')} />}
      header={
        uids.length > 0 && (
          <div class="flex items-center justify-between gap-3 px-4 py-3">
            <CapsuleButton size="small" look="outline" onPress={list.refresh}>
              {lookupMessage('login_reg_recommend_user_refresh')}
            </CapsuleButton>
            <CapsuleButton size="small" look="dark" onPress={async () => void ((await greetAll(uids)) && list.refresh())}>
              {lookupMessage('apprentice_list_send_all_button')}
            </CapsuleButton>
          </div>
        )
      }
    >
      {(newcomer) => (
        <Person person={newcomer}>
          {newcomer.isNewUser && <Picture name="assets/close_friend/preview.webp" class="size-4 shrink-0" />}
        </Person>
      )}
    </PullRefreshList>
  );
}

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
  const rank = rankOfCard(card);
  return (
    <GameTagChip icon={rank?.name ? <Picture name={rank.picture} class="size-3.5" /> : undefined}>
      {[card.localizedName, rank?.name].filter(Boolean).join(' · ')}
    </GameTagChip>
  );
}
