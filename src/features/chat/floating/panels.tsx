/*
 * Holds the title row shared by the right-hand side of the floating chat, and the three panels
 * that can stand there in place of a conversation. Newcomers are answered in place on their cards.
 * Customers and greetings instead write a session id into the selected signal, whereupon the
 * parent swaps the panel for that conversation. The first two panels page through lists they
 * create on mount, while the greetings come straight from a shared signal.
 */
import type { Signal } from '@preact/signals';
import type { ComponentChildren } from 'preact';
import { useState } from 'preact/hooks';
import { openPage } from '#core/pages';
import { createNewcomerList } from '#features/contacts/closeFriends/lists';
import { OnlineAvatar } from '#features/contacts/OnlineAvatar';
import { GenderSign } from '#features/people/GenderSign';
import { lookupMessage } from '#l10n';
import { PullRefreshList } from '#ui/lists/PullRefreshList';
import { EmptyStateView } from '#ui/lists/StatePlaceholder';
import { Picture } from '#ui/pictures/Picture';
import { CompactIconButton } from '#ui/press/CompactIconButton';
import { CountBadge } from '#ui/tell/badges';
import { chatTimeText } from '../conversation/messageTime';
import { AutoGreetingRow } from '../greetings/AutoGreetingRow';
import { NewcomerCard } from '../greetings/NewcomerCard';
import { createWaitingNewcomers } from '../greetings/waitingNewcomers';
import { ChatPreview } from '../list/ChatPreview';
import { peerIdOf, receivedGreetings, titleOf } from '../list/chatList';
import { sessionIdOf, userPeer } from '../store/session';

/**
 * The title takes the remaining width and may shrink, so a long name is cut off before it can push
 * the action out of the row. Without an action the right side stays empty.
 */
export const PanelTitle = ({ children, action }: { children: ComponentChildren; action?: ComponentChildren }) => (
  <header class="flex min-h-12 shrink-0 items-center gap-2 ps-4 pe-2 text-sm">
    <h2 class="flex min-w-0 flex-1 items-center gap-1 font-semibold">{children}</h2>
    {action}
  </header>
);

/** Newcomers who wait to be greeted */
export function NewcomersPanel() {
  // The function itself is passed, not its result, so the list is created once on mount and not on
  // each render.
  const [list] = useState(createWaitingNewcomers);
  // Shown by the list in place of cards. The title row and the automatic greeting switch above it
  // stay, so the person can still prepare a greeting while nobody waits.
  const nobody = (
    <>
      <EmptyStateView picture="assets/default/empty_messages.webp" text={lookupMessage('am_fix_translation_144')} />
      <p class="px-4 text-2xs text-ink-quiet">{lookupMessage('am_fix_translation_145')}</p>
    </>
  );
  // The cards take their greetings from the same list object as the newcomers, so a refresh after
  // an answer can renew both. As list.refresh is handed over as a bare function, it has to work
  // without its receiver.
  return (
    <>
      <PanelTitle
        action={
          <CompactIconButton label={lookupMessage('am_fix_translation_104')} onPress={() => void openPage('sayhi_edit_page')}>
            <Picture name="assets/im/icon_say_hi_edit.webp" class="size-5" />
          </CompactIconButton>
        }
      >
        {lookupMessage('am_fix_translation_137')}
      </PanelTitle>
      <AutoGreetingRow />
      <PullRefreshList list={list} class="min-h-0 flex-1" empty={nobody}>
        {(newcomer) => <NewcomerCard newcomer={newcomer} greetings={list.greetings()} onAnswered={list.refresh} />}
      </PullRefreshList>
    </>
  );
}

/** Newcomers who may want to play with a companion. A tap opens the conversation here. */
export function CustomersPanel({ selected }: { selected: Signal<string | undefined> }) {
  // Created once on mount, like the list of waiting newcomers. Leaving for a conversation unmounts
  // this panel, so coming back starts with a new list.
  const [list] = useState(createNewcomerList);
  // An entry without userInfo draws nothing, as there would be neither an id to open nor a name to
  // show.
  return (
    <>
      <PanelTitle>{lookupMessage('close_friend_im_title')}</PanelTitle>
      <PullRefreshList
        list={list}
        class="min-h-0 flex-1"
        empty={<EmptyStateView picture="assets/default/empty_people.webp" text={lookupMessage('close_friend_new_playmate_empty_data')} />}
      >
        {({ userInfo }) =>
          userInfo && (
            <button
              type="button"
              class="pressable mx-2 mb-2.5 flex w-[calc(100%-1rem)] items-center gap-2.5 rounded-card-small bg-surface px-2.5 py-2 text-start"
              onClick={() => {
                // The nickname goes along with the uid because this may be somebody without a chat
                // so far. The write makes Messages replace this panel with the conversation, and
                // the rail adds the person on top if the chat list lacks them.
                selected.value = sessionIdOf(userPeer(userInfo.uid, userInfo.nickname));
              }}
            >
              <OnlineAvatar uid={userInfo.uid} size={42} />
              <span class="flex min-w-0 flex-1 items-center gap-1 text-sm">
                <bdi class="truncate">{userInfo.nickname}</bdi>
                <GenderSign gender={userInfo.gender} class="size-3.5 shrink-0" />
              </span>
              <span class="shrink-0 rounded-full bg-ink px-3 py-1 font-semibold text-surface text-xs">
                {lookupMessage('close_friend_list_item_play')}
              </span>
            </button>
          )
        }
      </PullRefreshList>
    </>
  );
}

/** Who has greeted the person. A tap opens the conversation here. */
export function GreetingsPanel({ selected }: { selected: Signal<string | undefined> }) {
  // Reading the signal during render keeps the panel current. The number in the title and the rows
  // come from the same array, so they agree.
  const chats = receivedGreetings.value;
  // With no greetings the title shows (0), and the empty view stands above a list without rows.
  return (
    <>
      <PanelTitle>
        {lookupMessage('im_greeting_title')} ({chats.length})
      </PanelTitle>
      {!chats.length && <EmptyStateView picture="assets/default/empty_messages.webp" text={lookupMessage('im_greeting_empty_tips')} />}
      <ul class="flex min-h-0 flex-1 flex-col gap-2 overflow-y-auto px-2 pb-4">
        {chats.map((chat) => (
          <li key={chat.sessionId}>
            <button
              type="button"
              class="pressable flex w-full items-center gap-2.5 rounded-card-small bg-surface px-2.5 py-2 text-start"
              onClick={() => {
                // From here on the selection is this chat's own session id and no longer
                // GREETINGS, so the entry of the greeting box in the rail stops looking pressed.
                selected.value = chat.sessionId;
              }}
            >
              <span class="relative">
                <OnlineAvatar uid={peerIdOf(chat)} size={42} />
                {chat.unreadCount > 0 && <CountBadge count={chat.unreadCount} class="absolute -end-1 -top-1" />}
              </span>
              <span class="flex min-w-0 flex-1 flex-col gap-1">
                <span class="flex items-center gap-2 text-xs">
                  <bdi class="min-w-0 flex-1 truncate">{titleOf(chat)}</bdi>
                  <time class="shrink-0 text-2xs text-ink-quiet">{chatTimeText(chat.msgTime)}</time>
                </span>
                <ChatPreview chat={chat} />
              </span>
            </button>
          </li>
        ))}
      </ul>
    </>
  );
}
