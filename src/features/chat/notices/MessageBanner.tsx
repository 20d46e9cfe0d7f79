import { BannerCard } from '#ui/tell/BannerCard';
import { ChatFace } from '../list/ChatFace';
import { ChatPreview } from '../list/ChatPreview';
import { titleOf } from '../list/chatList';
import { getChatInfo } from '../store/chats';

interface MessageBannerProps {
  sessionId: string;
  onOpen: () => void;
  onDismiss: () => void;
}

/** Who has just written, and what. A swipe upwards takes it away. */
export function MessageBanner({ sessionId, onOpen, onDismiss }: MessageBannerProps) {
  const chat = getChatInfo(sessionId);
  return (
    <BannerCard onOpen={onOpen} onDismiss={onDismiss}>
      <ChatFace chat={chat} size={40} />
      <span class="flex min-w-0 flex-1 flex-col gap-1">
        <span dir="auto" class="truncate font-semibold text-sm">
          {titleOf(chat)}
        </span>
        <ChatPreview chat={chat} />
      </span>
    </BannerCard>
  );
}
