/*
 * Draws the tab with all conversations. Hosts, known by missionPeers being set, can switch to a
 * second section with their mission chats; others get a plain heading. The main section stacks
 * prompts and entrances over a sticky tab row and a virtual list, all in one scroller, so the list
 * has to be told how much stands above it.
 */
import { useEffect, useRef, useState } from 'preact/hooks';
import { Virtualizer } from 'virtua';
import { openPage, type PageProps } from '#core/pages';
import { createNewMark } from '#core/store/newMark';
import { lookupMessage } from '#l10n';
import { SettingRow } from '#ui/lists/rows';
import { LoadingView } from '#ui/lists/StatePlaceholder';
import { useLowerEdge } from '#ui/lists/useLowerEdge';
import { BadgeTabBar } from '#ui/pages/BadgeTabBar';
import { createTabController, panelId, tabId } from '#ui/pages/tabs';
import { Picture } from '#ui/pictures/Picture';
import { CompactIconButton } from '#ui/press/CompactIconButton';
import { CountBadge } from '#ui/tell/badges';
import { greetingEntrance } from '../greetings/greetings';
import { NoticePrompt } from '../notices/NoticePrompt';
import { missionPeers } from '../spark/missions';
import { openHostCentre } from '../spark/welcomeHost';
import { isCaughtUp } from '../syncing/messaging';
import { ChatRow } from './ChatRow';
import { CustomerEntrances } from './CustomerEntrances';
import { allChats, missionChats, privateChats } from './chatList';
import { FollowersEntrance, GreetingEntrance } from './EntranceRows';
import { GatheredRow, isGathered } from './GatheredRow';
import { MessageBanners } from './MessageBanners';
import { NoChats } from './NoChats';

/** How high the row of tabs is, which stays while the list scrolls under it */
const TABS_HEIGHT = 48;

/** All conversations, and for hosts those in which they earn something. */
export default function MessageTab(_props: PageProps<'main'>) {
  // Chooses between the two sections; the filter within Conversations has a controller of its own.
  const [sections] = useState(() => createTabController());
  // An empty list still means a host, only undefined doesn't. The section is picked by isHost as
  // well as by the index, so somebody who stops being a host while on the missions lands back
  // among the conversations.
  const isHost = missionPeers.value !== undefined;
  return (
    <div class="flex size-full flex-col bg-surface">
      <header class="flex min-h-14 shrink-0 items-center justify-between px-4 pt-[env(safe-area-inset-top)]">
        {isHost ? (
          <BadgeTabBar
            large
            controller={sections}
            class="-ms-3.5 min-w-0 flex-1 pe-4"
            tabs={[{ label: lookupMessage('message_sub_tab_title_message') }, { label: <SparkLabel /> }]}
          />
        ) : (
          <h1 class="font-bold text-xl">{lookupMessage('message_sub_tab_title_message')}</h1>
        )}
        <Ways hasRoom={!isHost} />
      </header>
      {isHost && sections.index.value ? <Missions /> : <Conversations />}
    </div>
  );
}

/** With how many people a host has missions, which is no news; the account that tells of them doesn't count. */
function SparkLabel() {
  // One entry is the account that tells of the missions: 4 peers give 3 people. An empty or
  // missing list gives -1, which the test for more than zero hides along with 0.
  const people = (missionPeers.value?.length ?? 0) - 1;
  return (
    <>
      {lookupMessage('im_tab_title_spark_mission')}
      {people > 0 && <CountBadge count={people} class="ms-0.5 bg-ink-faint! align-top text-2xs!" />}
    </>
  );
}

/**
 * Unlike the main list this one puts all its rows into the document. The way to the host centre
 * stays on top even if there are no chats.
 */
function Missions() {
  const chats = missionChats.value;
  return (
    <div class="min-h-0 flex-1 overflow-y-auto overscroll-contain">
      <SettingRow
        icon={<Picture name="assets/im/chat_spark_coin_ic.png" class="size-8 shrink-0" />}
        title={lookupMessage('my_drawer_t_mate_center')}
        onTap={openHostCentre}
      />
      {chats.length === 0 && <NoChats text="chat_list_no_private" />}
      <ul>
        {chats.map((chat) => (
          <li key={chat.sessionId}>
            <ChatRow chat={chat} />
          </li>
        ))}
      </ul>
    </div>
  );
}

/** Whether somebody has found out what the hand is for */
const greetingsMark = createNewMark('say_hi_new_entrance_tips', { ofDevice: true });

/**
 * The greeting button depends on showEnter. Its worded hint needs more: the mark must still be
 * due, and hasRoom must hold, which it doesn't for hosts, whose tab bar takes up the header. On a
 * narrow container the hint is hidden by its class.
 */
function Ways({ hasRoom }: { hasRoom: boolean }) {
  function setGreetings() {
    // Cleared on the first press, whether or not the hint was visible, so the hint has done its
    // work from then on.
    greetingsMark.clear();
    void openPage('sayhi_edit_page');
  }
  return (
    <span class="flex shrink-0 items-center gap-3">
      {greetingEntrance.value?.showEnter && (
        <>
          {hasRoom && greetingsMark.isDue() && (
            <span class="-me-2 max-w-28 truncate rounded-full bg-accent px-2.5 py-1 font-semibold text-2xs text-on-accent @max-[23.75rem]:hidden">
              {lookupMessage('am_fix_translation_80')}
            </span>
          )}
          <CompactIconButton label={lookupMessage('am_fix_translation_80')} onPress={setGreetings}>
            <Picture name="assets/im/chat_sayhi_config_btn_on.webp" class="size-6" />
          </CompactIconButton>
        </>
      )}
      <CompactIconButton label={lookupMessage('home_friends_playing')} onPress={() => void openPage('home/online_friends')}>
        <Picture name="assets/im/im_game_room_normal.webp" class="size-6" />
      </CompactIconButton>
      <CompactIconButton label={lookupMessage('invite_friends')} onPress={() => void openPage('invite_friend_with_search')}>
        <Picture name="assets/im/invitation.webp" class="size-6" />
      </CompactIconButton>
      <CompactIconButton label={lookupMessage('my_friends')} onPress={() => void openPage('contacts', { tabIndex: 0, index: 0 })}>
        <Picture name="assets/home/addressbook.webp" class="size-6" />
      </CompactIconButton>
    </span>
  );
}

/** Everybody whom the person talks with, the latest first. */
function Conversations() {
  // Lives as long as this section is mounted: a host who goes to the missions and back starts
  // again with all chats.
  const [tabs] = useState(() => createTabController());
  // The one element that scrolls. The virtual list doesn't scroll by itself and measures against
  // this, so both must stay tied to the same ref.
  const scroller = useRef<HTMLDivElement>(null);
  const top = useRef<HTMLDivElement>(null);
  // Prompts and entrances appear and vanish on their own, so the lower edge of that block is
  // followed and not fixed. The list starts below it and the tab row: with an edge at 200 its
  // startMargin is 200 + 48 = 248. A wrong margin would make it draw the wrong rows for a scroll
  // position.
  const topEnd = useLowerEdge(top);
  const chosen = tabs.index.value;
  // If the chosen list is empty, isCaughtUp decides what stands in its place: a loading view while
  // messages are still being fetched, and only then the words that there are no chats. Otherwise a
  // fresh start would claim emptiness too early.
  const chats = chosen ? privateChats.value : allChats.value;
  useEffect(() => {
    // Both filters share the scroller, so without this the other list would open at the old one's
    // position. The ref is set by the time effects run, which makes the assertion hold.
    scroller.current!.scrollTop = 0;
  }, [chosen]);
  return (
    <div ref={scroller} class="relative min-h-0 flex-1 overflow-y-auto overscroll-contain">
      <div ref={top}>
        <SearchEntrance />
        <NoticePrompt place="list" />
        <MessageBanners />
        <FollowersEntrance />
        <GreetingEntrance />
        <CustomerEntrances />
      </div>
      <div class="sticky top-0 z-10 bg-surface px-1" style={{ height: TABS_HEIGHT }}>
        <BadgeTabBar controller={tabs} tabs={[{ label: lookupMessage('chat_list_all') }, { label: lookupMessage('chat_list_private') }]} />
      </div>
      <div role="tabpanel" id={panelId(tabs, chosen)} aria-labelledby={tabId(tabs, chosen)}>
        {chats.length ? (
          <Virtualizer data={chats} scrollRef={scroller} startMargin={topEnd.value + TABS_HEIGHT} as="ul" item="li">
            {(chat) =>
              isGathered(chat) ? <GatheredRow key={chat.chattingType} chat={chat} /> : <ChatRow key={chat.sessionId} chat={chat} />
            }
          </Virtualizer>
        ) : !isCaughtUp.value ? (
          <LoadingView />
        ) : (
          <NoChats text={chosen ? 'chat_list_no_private' : 'am_fix_translation_144'} />
        )}
      </div>
    </div>
  );
}

/**
 * Looks like a search field but is a button: typing happens on the page it opens.
 */
function SearchEntrance() {
  return (
    <div class="px-4 py-1">
      <button
        type="button"
        class="pressable flex min-h-10 w-full items-center gap-2 rounded-full bg-fill px-4 text-ink-quiet text-sm"
        onClick={() => void openPage('searchChat', {}, { transition: 'fadeIn' })}
      >
        <Picture name="assets/common/general_search@3x.webp" class="size-5 shrink-0" />
        <span class="truncate">{lookupMessage('search_chat_entrance_hint')}</span>
      </button>
    </div>
  );
}
