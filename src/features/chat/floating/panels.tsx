import type { Signal } from '@preact/signals';
import type { ComponentChildren } from 'preact';
import { useState } from 'preact/hooks';
import { openPage } from '#core/pages';
import { OnlineAvatar } from '#features/contacts/OnlineAvatar';
import { lookupMessage } from '#l10n';
import { CountBadge } from '#ui/badges';
import { CompactIconButton } from '#ui/CompactIconButton';
import { PullRefreshList } from '#ui/PullRefreshList';
import { Picture } from '#ui/pictures/Picture';
import { EmptyStateView } from '#ui/StatePlaceholder';
import { chatTimeText } from '../conversation/messageTime';
import { AutoGreetingRow } from '../greetings/AutoGreetingRow';
import { createNewcomers } from '../greetings/GreetingInboxPage';
import { NewcomerCard } from '../greetings/NewcomerCard';
import { ChatPreview } from '../list/ChatPreview';
import { peerIdOf, receivedGreetings, titleOf } from '../list/chatList';

export const PanelTitle = ({ children, action }: { children: ComponentChildren; action?: ComponentChildren }) => (
  <header class="flex min-h-12 shrink-0 items-center gap-2 ps-4 pe-2 text-sm">
    <h2 class="flex min-w-0 flex-1 items-center gap-1 font-semibold">{children}</h2>
    {action}
  </header>
);

/** Newcomers who wait to be greeted */
export function NewcomersPanel() {
  const [list] = useState(createNewcomers);
  const nobody = (
    <>
      <EmptyStateView text={lookupMessage('am_fix_translation_144')} />
      <p class="px-4 text-2xs text-ink-quiet">{lookupMessage('am_fix_translation_145')}</p>
    </>
  );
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

/** Who has greeted the person. A tap opens the conversation here. */
export function GreetingsPanel({ selected }: { selected: Signal<string | undefined> }) {
  const chats = receivedGreetings.value;
  return (
    <>
      <PanelTitle>
        {lookupMessage('im_greeting_title')} ({chats.length})
      </PanelTitle>
      {!chats.length && <EmptyStateView text={lookupMessage('im_greeting_empty_tips')} />}
      <ul class="flex min-h-0 flex-1 flex-col gap-2 overflow-y-auto px-2 pb-4">
        {chats.map((chat) => (
          <li key={chat.sessionId}>
            <button
              type="button"
              class="pressable flex w-full items-center gap-2.5 rounded-card-small bg-surface px-2.5 py-2 text-start"
              onClick={() => {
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
