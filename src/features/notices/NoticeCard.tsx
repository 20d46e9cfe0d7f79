import { useRef } from 'preact/hooks';
import type { InAppNotification } from '#proto/offline_push/offline_push_pb';
import { AvatarImage } from '#ui/pictures/AvatarImage';

const SWIPE = 10;

interface NoticeCardProps {
  notice: InAppNotification;
  onOpen: () => void;
  close: () => void;
}

/** Who has just done something, and what. A tap leads there, a swipe upwards takes it away. */
export function NoticeCard({ notice: { uid, title, content }, onOpen, close }: NoticeCardProps) {
  const start = useRef(0);
  return (
    <button
      type="button"
      class="pressable flex w-full touch-none items-center gap-3 rounded-card bg-surface px-3 py-2.5 text-start text-ink shadow-float"
      onPointerDown={(event) => {
        start.current = event.clientY;
      }}
      onPointerUp={(event) => event.clientY < start.current - SWIPE && close()}
      onClick={(event) => {
        if (event.detail && event.clientY < start.current - SWIPE) return;
        close();
        onOpen();
      }}
    >
      <AvatarImage uid={uid} size={40} />
      <span class="flex min-w-0 flex-1 flex-col gap-1">
        <span dir="auto" class="truncate font-semibold text-sm">
          {title}
        </span>
        <span dir="auto" class="line-clamp-2 text-ink-quiet text-xs">
          {content}
        </span>
      </span>
    </button>
  );
}
