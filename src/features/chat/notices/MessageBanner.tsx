import { useRef } from 'preact/hooks';
import { ChatFace } from '../list/ChatFace';
import { ChatPreview } from '../list/ChatPreview';
import { titleOf } from '../list/chatList';
import { getChatInfo } from '../store/chats';

const SWIPE = 10;

interface MessageBannerProps {
  sessionId: string;
  onOpen: () => void;
  onDismiss: () => void;
}

/** Who has just written, and what. A swipe upwards takes it away. */
export function MessageBanner({ sessionId, onOpen, onDismiss }: MessageBannerProps) {
  const start = useRef(0);
  const chat = getChatInfo(sessionId);
  return (
    <button
      type="button"
      class="pressable flex w-full touch-none items-center gap-3 rounded-card bg-surface px-3 py-2.5 text-start text-ink shadow-float"
      onPointerDown={(event) => {
        start.current = event.clientY;
      }}
      onPointerUp={(event) => event.clientY < start.current - SWIPE && onDismiss()}
      onClick={(event) => event.clientY >= start.current - SWIPE && onOpen()}
    >
      <ChatFace chat={chat} size={40} />
      <span class="flex min-w-0 flex-1 flex-col gap-1">
        <span dir="auto" class="truncate font-semibold text-sm">
          {titleOf(chat)}
        </span>
        <ChatPreview chat={chat} />
      </span>
    </button>
  );
}
