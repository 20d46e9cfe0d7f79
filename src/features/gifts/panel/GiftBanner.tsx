import { pushRouteLink } from '#core/pages';
import { lookupMessage } from '#l10n';
import { formatIgnoringPound } from '#l10n/serverText';
import { type Gift, GiftType } from '#proto/gift/gift_pb';
import { NetworkImageView } from '#ui/pictures/NetworkImageView';
import { Picture } from '#ui/pictures/Picture';
import { TapGuard } from '#ui/TapGuard';

interface GiftBannerProps {
  gift: Gift | undefined;
  close: () => void;
}

/** What is special about the chosen gift, above the panel. */
export function GiftBanner({ gift, close }: GiftBannerProps) {
  if (gift?.giftType === GiftType.GIFT_TYPE_BACK_COINS_MYSTERY && gift.bannerWinMultiplier > 0) return <LuckyBanner gift={gift} />;
  if (!gift?.banner) return null;
  const { backgroundUri, leadingUri, text, jumpDesc, jumpUri } = gift.banner;
  const staysOpen = [GiftType.GIFT_TYPE_MYSTERY, GiftType.GIFT_TYPE_LUCKY_MYSTERY, GiftType.GIFT_TYPE_SELF_OPEN].includes(gift.giftType);
  return (
    <TapGuard
      class="relative mx-4 mb-2 flex h-12 items-center gap-2.5 overflow-hidden rounded-card-small ps-17 pe-3 font-semibold text-[11px]"
      onTap={() => {
        if (!staysOpen) close();
        void pushRouteLink(jumpUri);
      }}
    >
      <NetworkImageView address={backgroundUri} fit="fill" class="absolute! inset-0 size-full" />
      <NetworkImageView address={leadingUri} fit="contain" class="absolute! inset-s-3 h-full w-15.5" />
      <span class="relative min-w-0 flex-1 truncate text-start">{formatIgnoringPound(text)}</span>
      <span class="relative shrink-0">{formatIgnoringPound(jumpDesc)}</span>
      <Picture name="assets/channel/ic_gift_banner_arrow.webp" class="relative size-3" />
    </TapGuard>
  );
}

/** Tells how much a lucky gift can win. The panel covers its lower edge. */
function LuckyBanner({ gift: { bannerWinMultiplier } }: { gift: Gift }) {
  const most = `x ${bannerWinMultiplier}`;
  const [before = '', after = ''] = lookupMessage('lucky_gift_desc_banner_content', { time: '\n' }).split('\n');
  return (
    <div class="-mb-7.5 relative h-26.5 overflow-hidden rounded-t-card-small">
      <Picture name="assets/channel/lucky_gift_top_banner.png" fit="cover" class="size-full" />
      <p class="absolute inset-s-7.5 top-3.5 w-55 font-bold text-xl italic leading-6">
        {before}
        <b dir="ltr" class="whitespace-nowrap text-[#FFF01B]">
          {most}
        </b>
        {after}
      </p>
    </div>
  );
}
