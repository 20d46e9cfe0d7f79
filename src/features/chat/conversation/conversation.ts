import { computed, type ReadonlySignal, signal } from '@preact/signals';
import { type Scope, setScopedTimeout } from '#core/scope';
import { chats, saveChatInfo } from '../store/chats';
import { kinds } from '../store/kinds';
import { type ChatMessage, isMine } from '../store/message';
import { loadByServerId } from '../store/messageStore';
import { type ChatPeer, sessionIdOf } from '../store/session';
import { createDraft } from './draft';
import { createStretch } from './stretch';
import { keepTips } from './tips';
import { createUnread } from './unread';

/** How long a message that one has jumped to stays marked */
const MARKED_FOR = 5_000;
const SOUGHT_FOR = 3_000;

/**
 * An open conversation, kept up to date until the scope ends: `conversation(userPeer(7n), scope).messages`. It opens at
 * the first unread message, or at the one whose server id is given.
 */
export function conversation(peer: ChatPeer, scope: Scope, { at, keyword }: { at?: bigint; keyword?: string } = {}) {
  const sessionId = sessionIdOf(peer);
  const stretch = createStretch(sessionId, scope);
  const unread = createUnread(sessionId, scope);
  /** What was unread when the conversation was opened */
  const unseen = signal<readonly ChatMessage[]>([]);
  /** Where the unread messages began when the conversation was opened */
  const firstUnread = signal<bigint | undefined>(undefined);
  /** The message that the list has to bring into view */
  const wanted = signal<ChatMessage | undefined>(undefined);
  const marked = signal<string | undefined>(undefined);
  const sought = signal<{ key: string; keyword: string } | undefined>(undefined);

  async function open() {
    const showUnread = async () => {
      await unread.load();
      unseen.value = unread.messages.peek();
      firstUnread.value = unread.messages.peek()[0]?.serverId;
    };
    // What has been read opens at its end, and needn't wait to know where.
    const isRead = !at && chats.peek().get(sessionId)?.unreadCount === 0;
    const unreadShown = showUnread();
    if (!isRead) await unreadShown;
    const isThere = at && (await loadByServerId(sessionId, at));
    await stretch.load(isThere ? at : firstUnread.peek());
    await unreadShown;
    if (at && reveal(at) && keyword) showSought(keyword);
    const chat = chats.peek().get(sessionId);
    if (chat) await saveChatInfo({ ...chat, openedAt: Date.now() });
  }

  function reveal(serverId: bigint): boolean {
    const message = stretch.messages.peek().find((found) => found.serverId === serverId && !found.isLocal);
    if (!message) return false;
    wanted.value = message;
    marked.value = message.key;
    const unmark = () => {
      if (marked.peek() === message.key) marked.value = undefined;
    };
    setScopedTimeout(scope, unmark, MARKED_FOR);
    return true;
  }

  /** Shows for a moment where the word stands that led the person here. */
  function showSought(word: string) {
    sought.value = { key: marked.peek()!, keyword: word };
    setScopedTimeout(scope, () => (sought.value = undefined), SOUGHT_FOR);
  }

  keepTips(sessionId, () => stretch.messages.peek(), scope);
  void open();

  return {
    ...stretch,
    peer,
    sessionId,
    unread,
    unseen: unseen as ReadonlySignal<readonly ChatMessage[]>,
    firstUnread: firstUnread as ReadonlySignal<bigint | undefined>,
    /** The person hasn't said anything here yet, and may like some words to begin with. */
    isSilent: computed(
      () => stretch.isLoaded.value && !stretch.messages.value.some((message) => isMine(message) && kinds[message.kind].isSaid),
    ),
    draft: createDraft(peer, scope),
    wanted,
    /** The message in which a word that was searched for stands out */
    sought: sought as ReadonlySignal<{ key: string; keyword: string } | undefined>,
    /** The key of the message that stands out */
    marked: marked as ReadonlySignal<string | undefined>,

    /** Brings a message into view, wherever in the past it is. Gives whether it is there. */
    async jumpTo(serverId: bigint): Promise<boolean> {
      if (reveal(serverId)) return true;
      if (!(await loadByServerId(sessionId, serverId))) return false;
      await stretch.load(serverId);
      return reveal(serverId);
    },
    async jumpToLatest() {
      if (stretch.hasNewer.peek()) await stretch.load();
      wanted.value = stretch.messages.peek().at(-1);
    },
  };
}

export type Conversation = ReturnType<typeof conversation>;
