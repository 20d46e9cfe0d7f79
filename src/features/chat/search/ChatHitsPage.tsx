/*
 * Lists all hits of one kind, page by page, with a search bar to change the word. The page's
 * parameters choose the kind and the first keyword; createHits ties that keyword to a paged list
 * whose load calls find with an offset. A changed keyword refreshes the list after a short pause,
 * and each hit is drawn by the row that fits its shape.
 */
import { signal } from '@preact/signals';
import { useState } from 'preact/hooks';
import { openPage, type PageProps } from '#core/pages';
import { type Scope, setScopedTimeout, watch } from '#core/scope';
import { lookupMessage } from '#l10n';
import { PeerType } from '#proto/messenger/peer_pb';
import { PullRefreshList } from '#ui/lists/PullRefreshList';
import { createPagedList } from '#ui/lists/pagedList';
import { EmptyStateView } from '#ui/lists/StatePlaceholder';
import { SearchBar } from '#ui/write/SearchBar';
import type { ChatInfo } from '../store/chats';
import type { ChatMessage } from '../store/message';
import { type ChatRecord, findChatRecords, findChats, findInConversation } from './chatSearch';
import { ChatHit, MessageHit, RecordHit } from './hits';

/**
 * Also the sign that there may be more: a page with fewer items is the last one.
 */
const PAGE = 20;
const TYPING_MS = 200;

/**
 * Each hit is wrapped under its own property name, by which keyOf and the page tell the kinds
 * apart.
 */
type Found = { chat: ChatInfo } | { record: ChatRecord } | { message: ChatMessage };

const keyOf = (found: Found): string => {
  if ('chat' in found) return found.chat.sessionId;
  return 'record' in found ? found.record.sessionId : found.message.key;
};

/** What is found of one kind: "user", "group", "message", or the messages of one conversation. */
async function find(source: string, sessionId: string, keyword: string, from: number): Promise<Found[]> {
  // load has trimmed the keyword, so one of mere spaces ends here too and finds nothing.
  if (!keyword) return [];
  // A given conversation goes before source, which is also "message" when RecordHit opens this
  // page.
  if (sessionId) return (await findInConversation(sessionId, keyword, PAGE, from)).map((message) => ({ message }));
  if (source === 'message') return (await findChatRecords(keyword, PAGE, from)).map((record) => ({ record }));
  const kind = source === 'group' ? PeerType.GROUP : PeerType.USER;
  // findChats gives all matches at once, so the page is cut out here: from 20 takes places 20 to
  // 39.
  return findChats(keyword, kind)
    .slice(from, from + PAGE)
    .map((chat) => ({ chat }));
}

function createHits(source: string, sessionId: string, first: string, scope: Scope) {
  const keyword = signal(first);
  const list = createPagedList<Found>({
    keyOf,
    async load(from = 0) {
      const items = await find(source, sessionId, keyword.peek().trim(), from);
      // With 20 items at 0 the next page starts at 20; with 7 there is none. Exactly 20 hits in
      // all cost one more load, which comes back empty. For records the offset counts
      // conversations, not messages.
      return { items, next: items.length === PAGE ? from + PAGE : undefined };
    },
  });
  // The untouched first keyword starts no timer while the list is new. Going back to that keyword
  // later does refresh, since the list is no longer new. The state is only peeked at, so that
  // loading does not set this off again.
  watch(scope, () =>
    keyword.value === first && list.state.peek() === 'new' ? undefined : setScopedTimeout(scope, list.refresh, TYPING_MS),
  );
  return { keyword, list };
}

const hints = {
  user: 'search_sub_chat_users_hint',
  group: 'search_sub_chat_groups_hint',
  message: 'search_sub_chat_chat_record_hint',
} as const;

/** All that is found of one kind, or in one conversation. */
export default function ChatHitsPage({ parameters, scope }: PageProps<'searchSubChat' | 'searchThirdChat'>) {
  const { source = 'user', search_sub_session_id: sessionId = '', search_sub_keywords: first = '' } = parameters;
  // The initialiser runs once, so keyword and list outlive each render; parameters that change
  // later do not reach them.
  const [{ keyword, list }] = useState(() => createHits(source, sessionId, first, scope));
  const text = keyword.value.trim();
  return (
    <div class="flex size-full flex-col bg-surface">
      <SearchBar
        keyword={keyword}
        hint={lookupMessage(hints[source as keyof typeof hints] ?? hints.message)}
        onCancel={() => openPage('main', { tab: 'message' })}
      />
      <PullRefreshList list={list} empty={<EmptyStateView text={lookupMessage('search_empty')} />} class="min-h-0 flex-1">
        {(found) => {
          if ('chat' in found) return <ChatHit chat={found.chat} keyword={text} />;
          if ('record' in found) return <RecordHit record={found.record} keyword={text} />;
          return <MessageHit message={found.message} keyword={text} />;
        }}
      </PullRefreshList>
    </div>
  );
}
