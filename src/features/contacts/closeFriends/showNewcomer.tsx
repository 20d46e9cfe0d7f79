/*
 * Tells of a newcomer in a banner card, or does nothing while the app is in the background, such
 * banners are not wanted or the page `channel_video_1v1` is in the stack.
 */
import { openPage, routeStackContains } from '#core/pages';
import type { Scope } from '#core/scope';
import { wantsBanner } from '#features/notices/wanted';
import { lookupMessage } from '#l10n';
import { isForeground } from '#platform/foreground';
import { showNotice } from '#ui/overlay/banner';
import { AvatarImage } from '#ui/pictures/AvatarImage';
import { BannerCard } from '#ui/tell/BannerCard';

/** Tells for a moment that somebody new has come. A tap leads into the conversation with them. */
export function showNewcomer(session: Scope, uid: bigint, name: string): void {
  // The three are looked up once, at the call: a newcomer turned away here is not kept for later.
  if (!isForeground.peek() || !wantsBanner('strangers') || routeStackContains('channel_video_1v1')) return;
  const draw = (close: () => void) => (
    <BannerCard
      key={`newcomer ${uid}`}
      onDismiss={close}
      onOpen={() => {
        // The banner goes first and doesn't wait for the page to open.
        close();
        void openPage('chat', { uid, name, from_function: 'closeFriendPage' });
      }}
    >
      <AvatarImage uid={uid} size={40} />
      <span class="flex min-w-0 flex-1 flex-col gap-1">
        <span class="line-clamp-2 font-semibold text-sm">{lookupMessage('close_friend_push_title')}</span>
        <span class="line-clamp-2 text-accent text-xs">{lookupMessage('close_friend_push_content')}</span>
      </span>
    </BannerCard>
  );
  void showNotice(draw, { about: session });
}
