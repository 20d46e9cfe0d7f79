import type { InAppNotification } from '#proto/offline_push/offline_push_pb';
import { BannerCard } from '#ui/BannerCard';
import { AvatarImage } from '#ui/pictures/AvatarImage';

interface NoticeCardProps {
  notice: InAppNotification;
  onOpen: () => void;
  close: () => void;
}

/** Who has just done something, and what. A tap leads there, a swipe upwards takes it away. */
export function NoticeCard({ notice: { uid, title, content }, onOpen, close }: NoticeCardProps) {
  return (
    <BannerCard
      onDismiss={close}
      onOpen={() => {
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
    </BannerCard>
  );
}
