/*
 * Draws the banner for one conversation: face, title, a preview of the latest message, and a mark
 * when the message calls somebody. It changes nothing itself; opening and dismissing are left to
 * the callbacks.
 */
import { Picture } from '#ui/pictures/Picture';
import { BannerCard } from '#ui/tell/BannerCard';
import { MarkedFace } from '../list/ChatFace';
import { ChatPreview } from '../list/ChatPreview';
import { titleOf } from '../list/chatList';
import { latestOf } from '../list/preview';
import { getChatInfo } from '../store/chats';
import { calledBy } from '../store/mentions';

interface MessageBannerProps {
  /**
   * Only the id is passed in; the chat is looked up while drawing.
   */
  sessionId: string;
  onOpen: () => void;
  onDismiss: () => void;
}

/** Who has just written, and what. A swipe upwards takes it away. */
export function MessageBanner({ sessionId, onOpen, onDismiss }: MessageBannerProps) {
  const chat = latestOf(getChatInfo(sessionId));
  // Without a payload there is no mark. For 'me' it has the danger colour, for any other call the
  // faint one.
  const called = chat.payload && calledBy(chat.payload);
  return (
    <BannerCard onOpen={onOpen} onDismiss={onDismiss}>
      <MarkedFace chat={chat} size={40} />
      <span class="flex min-w-0 flex-1 flex-col gap-1">
        <span dir="auto" class="truncate font-semibold text-sm">
          {titleOf(chat)}
        </span>
        <span class="flex items-center gap-2.5">
          <ChatPreview chat={chat} />
          {called && (
            <Picture name="assets/im/ic_at.webp" class={`size-4 shrink-0 ${called === 'me' ? 'text-danger' : 'text-ink-faint'}`} />
          )}
        </span>
      </span>
    </BannerCard>
  );
}
