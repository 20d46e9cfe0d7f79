import { useLayoutEffect, useRef } from 'preact/hooks';
import { Virtualizer, type VirtualizerHandle } from 'virtua';

import { LoadingMark } from '#ui/LoadingMark';
import { MessageRow } from '../cards/MessageRow';
import type { Conversation } from './conversation';
import { messageTimeText } from './messageTime';
import { startsNewTime } from './visibility';

/** How near to an end, in pixels, the next page is fetched */
const NEAR = 1200;

/** The messages of a conversation, the newest at the bottom. Only what is in view is in the document. */
export function MessageList({ conversation }: { conversation: Conversation }) {
  const scroller = useRef<HTMLDivElement>(null);
  const list = useRef<VirtualizerHandle>(null);
  const followsEnd = useRef(true);
  const first = useRef<string | undefined>(undefined);

  const messages = conversation.messages.value;
  // What comes before the first one must not push away what is being read.
  const isGrowingUp = first.current !== undefined && messages[0]?.key !== first.current;
  const last = messages.at(-1);

  useLayoutEffect(() => {
    first.current = messages[0]?.key;
  }, [messages]);
  useLayoutEffect(() => {
    if (followsEnd.current && messages.length) list.current?.scrollToIndex(messages.length - 1, { align: 'end' });
  }, [last?.key, conversation.isLoaded.value]);

  function follow() {
    const { scrollTop, scrollHeight, clientHeight } = scroller.current!;
    const below = scrollHeight - scrollTop - clientHeight;
    followsEnd.current = below < 40 && !conversation.hasNewer.peek();
    if (scrollTop < NEAR) void conversation.loadOlder();
    if (below < NEAR) void conversation.loadNewer();
  }

  return (
    <div ref={scroller} class="flex min-h-0 flex-1 flex-col overflow-y-auto overscroll-contain" onScroll={follow}>
      <div class="grow" />
      {conversation.hasOlder.value && conversation.isLoaded.value && (
        <LoadingMark size={20} class="my-3 shrink-0 self-center text-accent" />
      )}
      <Virtualizer ref={list} data={messages} scrollRef={scroller} shift={isGrowingUp} as="ol" item="li">
        {(message, index) => (
          <div key={message.key}>
            {startsNewTime(message, messages[index - 1]) && (
              <p class="pt-3 pb-1 text-center text-ink-faint text-xs">{messageTimeText(message.time)}</p>
            )}
            <MessageRow message={message} />
          </div>
        )}
      </Virtualizer>
    </div>
  );
}
