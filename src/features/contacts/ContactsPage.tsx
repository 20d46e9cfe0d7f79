/*
 * Shows the people a person knows in four lists, and their groups on a second tab. ContactsPage
 * holds the outer tabs and hands the page's scope to People, which makes the four lists once and
 * keeps them while it is mounted. Each list goes through PeopleList, which draws the rows and
 * decides which buttons stand at their end. Friends and followed people can be searched, and their
 * last keywords outlive the page in a map of the module. The numbers on the inner tabs come from a
 * separate request and may appear later than the lists.
 */
import type { ComponentChildren } from 'preact';
import { useState } from 'preact/hooks';
import { goBack, openPage, type PageProps } from '#core/pages';
import type { Scope } from '#core/scope';
import { currentUserId } from '#core/session';
import { groups } from '#features/groups';
import { GroupsOfMine } from '#features/groups/GroupsOfMine';
import { lookupMessage, type PlainMessageKey } from '#l10n';
import { PullRefreshList } from '#ui/lists/PullRefreshList';
import type { ShownList } from '#ui/lists/pagedList';
import { SettingRow } from '#ui/lists/rows';
import { EmptyStateView } from '#ui/lists/StatePlaceholder';
import { useFetched } from '#ui/lists/useFetched';
import { BadgeTabBar } from '#ui/pages/BadgeTabBar';
import { BadgeTabPageView } from '#ui/pages/BadgeTabPageView';
import { createTabController } from '#ui/pages/tabs';
import { Picture } from '#ui/pictures/Picture';
import { CompactIconButton } from '#ui/press/CompactIconButton';
import { SearchField } from '#ui/write/SearchField';
import { type Contact, Relation } from './contacts';
import { FollowButton } from './FollowButton';
import { myContactsCount, requestMyContactsCount } from './following';
import { createContactList, createFollowerList, createRecentPlayerList, loadRecentlyOnline } from './lists';
import { OnlineAvatar } from './OnlineAvatar';
import { PersonRow } from './PersonRow';

/** Everybody whom the person knows here, and their groups. */
export default function ContactsPage({ parameters, scope }: PageProps<'contacts'>) {
  // Either spelling of the parameter is taken, tabIndex first. A truthy value opens the groups,
  // while 0 or none opens the people. The initializer runs once, so later changes of the
  // parameters don't move the tab.
  const [tabs] = useState(() => createTabController((parameters.tabIndex ?? parameters.tab_index) ? 1 : 0));
  // Read from a signal, so the number on the tab follows when groups are joined or left. At 0 the
  // tab shows its bare name.
  const groupCount = groups.value.size;
  return (
    <div class="flex size-full flex-col bg-surface">
      <header class="flex shrink-0 items-center gap-1 px-2 pt-[env(safe-area-inset-top)]">
        <CompactIconButton label={lookupMessage('control_back')} class="size-10" onPress={goBack}>
          <Picture name="assets/my/ico_nav_back.webp" class="size-6" />
        </CompactIconButton>
        <BadgeTabBar
          large
          class="min-w-0 flex-1"
          controller={tabs}
          tabs={[
            { label: lookupMessage('home_create_tab_friend') },
            { label: `${lookupMessage('contact_title_tab_group')}${groupCount ? ` ${groupCount}` : ''}` },
          ]}
        />
        <CompactIconButton
          label={lookupMessage('invite_friends')}
          class="size-10"
          onPress={() => void openPage('invite_friend_with_search')}
        >
          <Picture name="assets/im/invitation.webp" class="size-6" />
        </CompactIconButton>
      </header>
      <BadgeTabPageView controller={tabs} pages={[() => <People first={parameters.index ?? 0} scope={scope} />, () => <GroupsOfMine />]} />
    </div>
  );
}

/** What was looked for in each list, for who comes back to it */
const soughtLast = new Map<string, string>();

function People({ first, scope }: { first: number; scope: Scope }) {
  // Holds the index from the page's parameters within 0 to 2: -1 opens the first list, 7 the
  // third.
  const [tabs] = useState(() => createTabController(Math.min(Math.max(first, 0), 2)));
  // The lists are made in the initializer because a new render must not replace them: loaded
  // people and the typed keyword would be lost. The request for the counts goes out once for the
  // same reason.
  const [{ friends, following, followers, players }] = useState(() => {
    void requestMyContactsCount();
    const searchable = (relations: readonly Relation[]) => {
      // The user's id is part of the key, so another account on the same device doesn't find this
      // one's keywords. The relations keep the two searchable lists apart.
      const key = `${currentUserId.peek()} ${relations}`;
      // Starts with the keyword from the last visit, or with undefined when there was none.
      const list = createContactList(relations, scope, soughtLast.get(key));
      // The keyword is read when the scope runs this callback, not when the list is made, so what
      // is kept is the text as it stood at that moment.
      scope.own(() => void soughtLast.set(key, list.keyword.peek()));
      return list;
    };
    // Friends are asked for under "following" too, because a friend is somebody whom the person
    // also follows. Leaving the relation out would hide everybody who follows back.
    return {
      friends: searchable([Relation.FRIEND]),
      following: searchable([Relation.FOLLOWING, Relation.FRIEND]),
      followers: createFollowerList(),
      players: createRecentPlayerList(),
    };
  });
  // Until the counts arrive the value is missing, and the empty object makes all four undefined
  // instead of throwing.
  const { friendsCount, followingCount, followerCount, recentPlayCount } = myContactsCount.value ?? {};
  // A count that is undefined or 0 leaves the bare text, so no tab claims a 0 while the counts are
  // still on their way. A count of 12 gives the text, a space and 12.
  const label = (text: string, count = 0) => ({ label: count ? `${text} ${count}` : text });
  return (
    <div class="flex size-full flex-col">
      <BadgeTabBar
        controller={tabs}
        class="px-1"
        tabs={[
          label(lookupMessage('friends'), friendsCount),
          label(lookupMessage('following'), followingCount),
          label(lookupMessage('followers'), followerCount),
          label(lookupMessage('recently_play'), recentPlayCount),
        ]}
      />
      <BadgeTabPageView
        controller={tabs}
        pages={[
          () => (
            <PeopleList
              list={friends}
              areFollowed
              header={
                <>
                  <SearchField value={friends.keyword} hint={lookupMessage('search_friend_tips')} class="mx-4 my-2" />
                  {!friends.keyword.value && <NearFriends />}
                </>
              }
              empty={
                friends.keyword.value ? (
                  <NobodyFound />
                ) : (
                  <EmptyStateView
                    picture="assets/default/empty_people.webp"
                    text={lookupMessage('no_friend_tip')}
                    action={lookupMessage('invite_friends')}
                    onAction={() => void openPage('invite_friend')}
                  />
                )
              }
            />
          ),
          () => (
            <PeopleList
              list={following}
              areFollowed
              header={<SearchField value={following.keyword} hint={lookupMessage('search_following_tips')} class="mx-4 my-2" />}
              empty={following.keyword.value ? <NobodyFound /> : <Nobody text="no_following_tip" />}
            />
          ),
          () => <PeopleList list={followers} mayBeStrangers empty={<Nobody text="no_follower_tip" />} />,
          () => <PeopleList list={players} empty={<Nobody text="no_recently_play" />} />,
        ]}
      />
    </div>
  );
}

/**
 * For a search without hits. It stays apart from Nobody, whose texts speak of having no people at
 * all and would be untrue while a keyword narrows the list.
 */
const NobodyFound = () => <EmptyStateView text={lookupMessage('search_empty')} />;
/**
 * The key is typed as a plain message, so the compiler turns down a text that isn't in the
 * messages.
 */
const Nobody = ({ text }: { text: PlainMessageKey }) => (
  <EmptyStateView picture="assets/default/empty_people.webp" text={lookupMessage(text)} />
);

/**
 * What sets the four lists apart; the rows themselves are the same.
 */
interface PeopleListProps {
  /**
   * The caller owns the list and keeps it between renders; PeopleList only shows it.
   */
  list: ShownList<Contact>;
  /** The person follows all of them: nothing needs to offer it. */
  areFollowed?: boolean;
  /** Who follows the person needn't be somebody with whom they talk. */
  mayBeStrangers?: boolean;
  header?: ComponentChildren;
  /**
   * The caller chooses it at each render, so it can change with the keyword.
   */
  empty: ComponentChildren;
}

/**
 * The follow button looks at the current relation, not at the list. Somebody who is unfollowed
 * elsewhere while still listed under areFollowed gets the button back, and can be followed again
 * from the same row.
 */
const PeopleList = ({ list, areFollowed, mayBeStrangers, header, empty }: PeopleListProps) => (
  <PullRefreshList list={list} header={header} empty={empty} class="h-full">
    {(contact) => (
      <PersonRow contact={contact}>
        {!mayBeStrangers && <ChatButton contact={contact} />}
        <FollowButton uid={contact.uid} source="contacts" onlyToFollow={areFollowed} />
      </PersonRow>
    )}
  </PullRefreshList>
);

/** Stands over the friends: the way to one's confidants, and with whom one has talked lately. */
const NearFriends = () => (
  <>
    <SettingRow
      icon={<Picture name="assets/close_friend/ico_friendtask.webp" class="size-12 shrink-0" />}
      title={lookupMessage('close_friend_tab_close')}
      onTap={() => void openPage('closeFriend', { index: 1 })}
    />
    <RecentlyOnline />
  </>
);

/** Faces of people with whom one has talked lately, and who are here now. A tap goes on with it. */
function RecentlyOnline() {
  // Covers both the time before the answer and an answer without people, so the heading never
  // stands over an empty strip.
  const people = useFetched(loadRecentlyOnline);
  if (!people?.length) return null;
  return (
    <section>
      <h2 class="px-4 pt-2 font-semibold text-ink-quiet text-sm">{lookupMessage('channel_share_recent_chats')}</h2>
      <ul class="scrollbar-none flex gap-3 overflow-x-auto px-4 py-3">
        {people.map(({ uid, nickName: name }) => (
          <li key={uid}>
            <button
              type="button"
              class="pressable flex w-14 flex-col items-center gap-1.5"
              onClick={() => void openPage('chat', { uid, name })}
            >
              <OnlineAvatar uid={uid} size={48} />
              <bdi class="w-full truncate text-center text-2xs text-ink-quiet">{name}</bdi>
            </button>
          </li>
        ))}
      </ul>
    </section>
  );
}

/**
 * The nickname goes along with the id, as it does from the faces above, so the chat is opened with
 * a name in either case.
 */
const ChatButton = ({ contact: { uid, nickname } }: { contact: Contact }) => (
  <CompactIconButton label={lookupMessage('chat_group')} class="size-10" onPress={() => void openPage('chat', { uid, name: nickname })}>
    <Picture name="assets/order/ico_other_chat.webp" class="size-6 text-ink-quiet" />
  </CompactIconButton>
);
