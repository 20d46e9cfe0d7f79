import { useComputed, useSignal, useSignalEffect } from '@preact/signals';
import { memo } from 'preact/compat';
import { useCallback, useLayoutEffect, useRef } from 'preact/hooks';
import { Virtualizer, type VirtualizerHandle } from 'virtua';
import { mentionPlainText } from '#core/mentions';
import type { OpenPage } from '#core/pages';
import { contactOf, hasDeletedAccount, Relation } from '#features/contacts';
import { lookupMessage } from '#l10n';
import { isForeground } from '#platform/foreground';
import { PeerType } from '#proto/messenger/peer_pb';
import { LoadingMark } from '#ui/lists/LoadingMark';
import { SafePart } from '#ui/lists/SafePart';
import { SpokenNews } from '#ui/tell/SpokenNews';
import { VisibilityWatch } from '#ui/tell/VisibilityWatch';
import { MessageRow } from '../cards/MessageRow';
import { SafetyTip } from '../cards/TipNotice';
import { kinds } from '../store/kinds';
import { lastMessageText } from '../store/lastMessageText';
import { type ChatMessage, isMine, MessageStatus } from '../store/message';
import { countsAsUnread, startsNewTime } from '../store/visibility';
import { isCaughtUp } from '../syncing/messaging';
import type { Conversation } from './conversation';
import { JumpButtons } from './JumpButtons';
import { LatestPost } from './LatestPost';
import { messageTimeText } from './messageTime';
import { PeerGameCard } from './PeerGameCard';
import { FIRST_PAGE } from './stretch';

/** How near to an end, in pixels, the next page is fetched */
const NEAR = 1500;
/** How far from the newest message one still counts as reading along */
const AT_END = 10;

/** About as high as a message is: so many are drawn as fit, and no more */
const ROW = 76;

/** What was read last stays in view over the unread messages. */
const ABOVE_UNREAD = 80;

/** The messages of a conversation, the newest at the bottom. Only what is in view is in the document. */
export function MessageList({ conversation, page }: { conversation: Conversation; page: OpenPage }) {
  const scroller = useRef<HTMLDivElement>(null);
  const list = useRef<VirtualizerHandle>(null);
  const isAtEnd = useSignal(false);
  const isFar = useSignal(false);
  /** How far one could scroll when the list was last laid out */
  const reach = useRef(0);

  const messages = conversation.messages.value;
  const isWaiting = !conversation.isLoaded.value || (!messages.length && !isCaughtUp.value);
  const isGrowingUp = useGrowth(messages);
  const opened = useRef(false);
  const firstUnread = conversation.firstUnread.value;
  /** Nothing while the person reads far from the end: what is fetched on the way down is no news. */
  const latest = useComputed(() => (conversation.hasNewer.value ? [] : conversation.messages.value));

  function look() {
    if (!scroller.current) return; // the browser tells of the last bit of scrolling when the page is gone
    const { scrollTop, scrollHeight, clientHeight } = scroller.current;
    const below = scrollHeight - scrollTop - clientHeight;
    // What has just grown is not what the person has scrolled away from.
    const hasGrown = scrollHeight - clientHeight !== reach.current;
    // Nor is an end what stands there before the messages have come.
    isAtEnd.value = opened.current && (below <= AT_END || (hasGrown && isAtEnd.peek())) && !conversation.hasNewer.peek();
    isFar.value = conversation.hasNewer.peek() || below > clientHeight;
    if (scrollTop < NEAR) void conversation.loadOlder();
    if (below < NEAR) void conversation.loadNewer();
  }

  /** The message that the person was brought to: it stays in view until they scroll themselves. */
  const held = useRef<string | undefined>(undefined);
  const letGo = () => {
    held.current = undefined;
  };
  function showHeld() {
    const place = conversation.messages.peek().findIndex(({ key }) => key === held.current);
    if (place >= 0) list.current?.scrollToIndex(place, { align: 'center' });
    return place >= 0;
  }

  // It opens where the unread messages begin. It follows new ones while the end is in view, and one's own always.
  useLayoutEffect(() => {
    if (!messages.length) return undefined;
    const start = opened.current ? -1 : messages.findIndex(({ serverId }) => serverId === firstUnread);
    if (start >= 0) list.current!.scrollToIndex(start, { align: 'start', offset: -ABOVE_UNREAD });
    else if (!opened.current || isAtEnd.peek() || messages.at(-1)!.status === MessageStatus.sending) {
      letGo();
      list.current!.scrollToIndex(messages.length - 1, { align: 'end' });
      isAtEnd.value = !conversation.hasNewer.peek();
    }
    opened.current = true;
    const next = requestAnimationFrame(look);
    return () => cancelAnimationFrame(next);
  }, [messages.at(-1)?.key]);

  // The end stays in view when a keyboard or a panel takes room, and when a picture has loaded.
  useLayoutEffect(() => {
    const element = scroller.current!;
    const follow = () => {
      reach.current = element.scrollHeight - element.clientHeight;
      if (!showHeld() && isAtEnd.peek()) element.scrollTop = reach.current;
      look();
    };
    const observer = new ResizeObserver(follow);
    for (const box of [element, element.querySelector('ol')!]) observer.observe(box);
    return () => observer.disconnect();
  }, []);

  useSignalEffect(() => {
    const message = conversation.wanted.value;
    if (!message) return;
    conversation.wanted.value = undefined;
    if (message.key === conversation.messages.peek().at(-1)?.key) {
      requestAnimationFrame(() => list.current?.scrollToIndex(conversation.messages.peek().length - 1, { align: 'end' }));
      return;
    }
    held.current = message.key;
    requestAnimationFrame(showHeld);
  });

  useSignalEffect(() => {
    const isSeen = isAtEnd.value && page.isOnTop.value && isForeground.value;
    if (isSeen && conversation.unread.messages.value) void conversation.unread.markRead();
    else if (!isForeground.value) void conversation.unread.keep();
  });
  const see = useCallback((message: ChatMessage) => {
    if (page.isOnTop.peek() && isForeground.peek()) conversation.unread.see(message);
  }, []);

  return (
    <div class="relative flex min-h-0 flex-1 flex-col">
      <div
        ref={scroller}
        role="log"
        aria-live="off"
        aria-label={lookupMessage('search_chat_result_chat_record_title')}
        // biome-ignore lint/a11y/noNoninteractiveTabindex: keys scroll it
        tabIndex={0}
        class="flex min-h-0 flex-1 flex-col overflow-y-auto overscroll-contain [overflow-anchor:none]"
        onKeyDown={moveByKeys}
        onScroll={look}
        onPointerDown={letGo}
        onWheel={letGo}
      >
        {isWaiting ? <LoadingMark size={32} class="m-auto animate-appear-late text-accent" /> : <div class="grow" />}
        {conversation.hasOlder.value && <LoadingMark size={20} class="my-3 shrink-0 self-center text-accent" />}
        {!messages.length && <Beginning conversation={conversation} />}
        <Virtualizer
          ref={list}
          data={messages}
          scrollRef={scroller}
          shift={isGrowingUp}
          itemSize={ROW}
          ssrCount={FIRST_PAGE}
          as="ol"
          item="li"
        >
          {(message, index) => (
            <Item key={message.key} message={message} before={messages[index - 1]} conversation={conversation} onSeen={see} />
          )}
        </Virtualizer>
      </div>
      <SpokenNews items={latest} wordsOf={spokenMessage} />
      {!isWaiting && <JumpButtons conversation={conversation} isAtEnd={isAtEnd} isFar={isFar} />}
    </div>
  );
}

/** The arrow keys lead from the list to its messages, the newest in sight first, and from one to the next. */
function moveByKeys(event: KeyboardEvent & { currentTarget: HTMLElement }) {
  const { key, currentTarget: place } = event;
  const target = event.target as HTMLElement;
  const step = { ArrowUp: -1, ArrowDown: 1 }[key];
  if (!step || (target !== place && !('message' in target.dataset))) return;
  const all = [...place.querySelectorAll<HTMLElement>('[data-message]')];
  const end = place.getBoundingClientRect().bottom;
  const next = target === place ? all.findLast((one) => one.getBoundingClientRect().top < end) : all[all.indexOf(target) + step];
  if (!next) return;
  event.preventDefault();
  next.focus({ preventScroll: true });
  next.scrollIntoView({ block: 'nearest' });
}

/** What a new message says to who hears the conversation */
function spokenMessage(message: ChatMessage): string | undefined {
  const { kind, payload, sender } = message;
  if (kind === 'tip' || kind === 'unknown') return undefined;
  const words = kind === 'imGiftMessage' ? lookupMessage('present_tab_gift') : mentionPlainText(lastMessageText(payload));
  return words && kinds[kind].isSaid && !isMine(message) ? `${sender.name}: ${words}` : words;
}

interface ItemProps {
  message: ChatMessage;
  before: ChatMessage | undefined;
  conversation: Conversation;
  onSeen: (message: ChatMessage) => void;
}

/** Drawn again only when the message changes, however the list moves. */
const Item = memo(({ message, before, conversation, onSeen }: ItemProps) => (
  <div class={`transition-colors duration-500 ${conversation.marked.value === message.key ? 'bg-accent/15' : ''}`}>
    {!before && <Beginning conversation={conversation} />}
    {!message.isLocal && message.serverId === conversation.firstUnread.value && <UnreadDivider />}
    {(before || !conversation.hasOlder.value) && startsNewTime(message, before) && (
      <p class="pt-3 pb-1 text-center text-ink-quiet text-xs">{messageTimeText(message.time)}</p>
    )}
    <SafePart name={`message ${message.kind}`}>
      <MessageRow message={message} chat={conversation} />
    </SafePart>
    {countsAsUnread(message) && <VisibilityWatch onChange={(visible) => visible && onSeen(message)}>{null}</VisibilityWatch>}
  </div>
));

const Beginning = ({ conversation: { peer, hasOlder } }: Pick<ItemProps, 'conversation'>) =>
  hasOlder.value || peer.type !== PeerType.USER || hasDeletedAccount(peer.id) ? null : (
    <>
      <PeerGameCard uid={peer.id} />
      <LatestPost uid={peer.id} />
      {contactOf(peer.id).value?.relation !== Relation.FRIEND && <SafetyTip />}
    </>
  );

/** Whether older messages have just come before the first one: they must not push away what is being read. */
function useGrowth(messages: readonly ChatMessage[]): boolean {
  const first = useRef<string | undefined>(undefined);
  const before = first.current;
  useLayoutEffect(() => {
    first.current = messages[0]?.key;
  }, [messages]);
  return before !== undefined && messages[0]?.key !== before && messages.some(({ key }) => key === before);
}

const UnreadDivider = () => (
  <p class="flex items-center justify-center gap-4 py-2 text-2xs text-ink-quiet">
    <span class="h-px w-22 bg-ink/10" />
    {lookupMessage('im_unread')}
    <span class="h-px w-22 bg-ink/10" />
  </p>
);
