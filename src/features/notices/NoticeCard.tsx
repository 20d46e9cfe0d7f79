/*
 * Lays out one in-app notice as a banner: a picture, a title with an optional game tag, the text
 * and sometimes an action at its side. showNotices renders it and passes both callbacks, and the
 * card keeps no state of its own. A new follower can be followed back right there, while a flash
 * order gets a mere label without a handler.
 */
import { contactOf, followAndTell, isFollowing } from '#features/contacts';
import { lookupMessage } from '#l10n';
import { type InAppNotification, PushType } from '#proto/offline_push/offline_push_pb';
import { AvatarImage } from '#ui/pictures/AvatarImage';
import { NetworkImageView } from '#ui/pictures/NetworkImageView';
import { Picture } from '#ui/pictures/Picture';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { GameTagChip } from '#ui/press/chips';
import { BannerCard } from '#ui/tell/BannerCard';

interface NoticeCardProps {
  notice: InAppNotification;
  /**
   * Needn't close the card, which calls close itself before this.
   */
  onOpen: () => void;
  close: () => void;
}

/** Who has just done something, and what. A tap leads there, a swipe upwards takes it away. */
export function NoticeCard({ notice: { uid, title, content, iconUrl, pushType, data }, onOpen, close }: NoticeCardProps) {
  // Reads the contact through value, not peek, so the card follows a relation that changes while
  // it is up. An unknown contact counts as relation 0.
  const isFollower = pushType === PushType.PUSH_TYPE_FOLLOW && !isFollowing(contactOf(uid).value?.relation ?? 0);
  // The tag is drawn inside the title's row, so a notice with a blank title shows none even when
  // data carries one.
  const { game_tag_default_value: game } = data;
  return (
    <BannerCard
      onDismiss={close}
      onOpen={() => {
        close();
        onOpen();
      }}
      action={
        isFollower ? (
          <FollowBack uid={uid} close={close} />
        ) : (
          pushType === PushType.PUSH_TYPE_FLASHORDER && (
            <span class="me-3 shrink-0 rounded-full bg-accent px-3 py-1 font-semibold text-on-accent text-xs">
              {lookupMessage('flash_order_push_check_button')}
            </span>
          )
        )
      }
    >
      {iconUrl ? (
        <NetworkImageView address={iconUrl} class="size-10 shrink-0 rounded-chip" />
      ) : uid ? (
        <AvatarImage uid={uid} size={40} />
      ) : (
        <Picture name="assets/my/icon_customer_service.png" class="size-10 shrink-0 p-2" />
      )}
      <span class="flex min-w-0 flex-1 flex-col gap-1">
        {title.trim() && (
          <span class="flex items-center gap-2">
            <span dir="auto" class="truncate font-semibold text-sm">
              {title}
            </span>
            {game && <GameTagChip>{game}</GameTagChip>}
          </span>
        )}
        <span dir="auto" class="line-clamp-2 text-ink-quiet text-xs">
          {data.in_app_content || content}
        </span>
      </span>
    </BannerCard>
  );
}

/**
 * Closes the card only once followAndTell has succeeded; if its promise is rejected, close isn't
 * called and the card stays.
 */
const FollowBack = ({ uid, close }: { uid: bigint; close: () => void }) => (
  <CapsuleButton look="dark" size="small" class="me-3 shrink-0" onPress={() => followAndTell(uid, 'follow_push_pop').then(close)}>
    {lookupMessage('follow_back')}
  </CapsuleButton>
);
