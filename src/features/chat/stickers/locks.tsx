import { pushRouteLink } from '#core/pages';
import type { StickerListV2Group, StickerLockInfo } from '#proto/emoji/emoji_pb';
import { NetworkImageView } from '#ui/pictures/NetworkImageView';
import { Picture } from '#ui/pictures/Picture';

const saysSomething = (lock: StickerLockInfo | undefined): lock is StickerLockInfo =>
  Boolean(lock?.locked && (lock.bannerText || lock.bannerBgUrl));

/** Says what opens a group of stickers, or the first of them that is closed, and leads there. */
export function LockBanner({ group: { lockInfo, stickerList } }: { group: StickerListV2Group }) {
  const lock = [lockInfo, ...stickerList.map((sticker) => sticker.lockInfo)].find(saysSomething);
  if (!lock) return null;
  const { bannerText, bannerBgUrl, bannerJumpUrl } = lock;
  return (
    <button
      type="button"
      class="pressable relative isolate flex min-h-9 w-full shrink-0 items-center gap-2 bg-golden px-4 text-deep text-xs"
      onClick={() => void (bannerJumpUrl && pushRouteLink(bannerJumpUrl))}
    >
      <NetworkImageView address={bannerBgUrl} class="absolute inset-0 -z-10" />
      <span class="min-w-0 flex-1 truncate text-start font-semibold">{bannerText}</span>
      <Picture name="assets/my/ic_arrow_gray_normal_bright.webp" class="size-3" />
    </button>
  );
}

/** The rank that opens a group of stickers. Conversations show only what the service names. */
export function LockBadge({ lock: { badgeUrl, locked, jumpUrl }, inRoom }: { lock: StickerLockInfo; inRoom: boolean }) {
  const place = 'absolute end-0.5 bottom-0.5 h-2.5';
  if (badgeUrl) return <NetworkImageView address={badgeUrl} class={`w-2.5 ${place}`} />;
  if (!locked || !inRoom) return null;
  return <Picture name={jumpUrl.includes('vip_home') ? 'assets/vip/vip_icon.webp' : 'assets/channel/ic_noble.webp'} class={place} />;
}
