import { pushRouteLink } from '#core/pages';
import { track } from '#core/tracking/track';
import type { Banner } from '#proto/topic_channel/banners_pb';
import { BannerPicture } from '#ui/BannerPicture';
import { LoopingCarousel } from '#ui/LoopingCarousel';
import { TapGuard } from '#ui/TapGuard';

/** Pictures that lead somewhere, one after the other. */
export function PartyBanners({ banners }: { banners: readonly Banner[] }) {
  function open({ bannerId, jumpUri }: Banner) {
    track('click_banner', { id: Number(bannerId) });
    if (jumpUri) void pushRouteLink(jumpUri);
  }
  return (
    <LoopingCarousel items={banners} label={banners[0]?.name ?? ''} dots interval={5000}>
      {(banner) => (
        <TapGuard class="block w-full" onTap={() => open(banner)}>
          <BannerPicture address={banner.imageUri} label={banner.name} />
        </TapGuard>
      )}
    </LoopingCarousel>
  );
}
