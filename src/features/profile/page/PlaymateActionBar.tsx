/*
 * Draws three buttons for a proposed player. The outer two close the page with 'miss' or 'like'
 * and do nothing else, so acting on the answer is left to whoever opened the page. The middle one
 * starts a chat and gives no answer.
 */
import type { OpenPage } from '#core/pages/stack';
import { toChatByUid } from '#features/chat';
import { lookupMessage } from '#l10n';
import { Picture } from '#ui/pictures/Picture';
import { CompactIconButton } from '#ui/press/CompactIconButton';

interface PlaymateActionBarProps {
  uid: bigint;
  nickname: string;
  /** Closes with "like" or "miss": what the person thinks of a player whom somebody has proposed to them. */
  page: OpenPage;
}

/**
 * The bottom padding is the larger of 12px and the device's safe area: an inset of 34px gives
 * 34px, none gives 12px.
 */
export const PlaymateActionBar = ({ uid, nickname, page }: PlaymateActionBarProps) => (
  <div class="flex shrink-0 items-center justify-center gap-11 bg-surface px-4 pt-3 pb-[max(12px,env(safe-area-inset-bottom))] shadow-sm">
    <CompactIconButton label={lookupMessage('next_one')} onPress={() => page.close('miss')}>
      <Picture name="assets/playmate/icon_miss.webp" class="size-15" />
    </CompactIconButton>
    <CompactIconButton label={lookupMessage('my_chat')} onPress={() => toChatByUid(uid, { name: nickname })}>
      <Picture name="assets/playmate/icon_talk.webp" class="size-11.5" />
    </CompactIconButton>
    <CompactIconButton label={lookupMessage('channel_user_say_hi')} onPress={() => page.close('like')}>
      <Picture name="assets/playmate/icon_follow.webp" class="size-15" />
    </CompactIconButton>
  </div>
);
