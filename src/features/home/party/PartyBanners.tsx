import { pushRouteLink, withQuery } from '#core/pages';
import { track } from '#core/tracking/track';
import type { Banner } from '#proto/topic_channel/banners_pb';
import { BannerPicture } from '#ui/pages/BannerPicture';
import { LoopingCarousel } from '#ui/pages/LoopingCarousel';
import { NetworkImageView } from '#ui/pictures/NetworkImageView';
import { TapGuard } from '#ui/press/TapGuard';

function open({ bannerId, jumpUri }: Banner) {
  track('click_banner', { id: Number(bannerId) });
  // The tournament is told that people came by a banner.
  if (jumpUri) void pushRouteLink(jumpUri.includes('championship') ? withQuery(jumpUri, 'from_function=banner') : jumpUri);
}

/** Pictures that lead somewhere, one after the other: as wide as the page, or squares of the size of a game. */
export const PartyBanners = ({ banners, square = false }: { banners: readonly Banner[]; square?: boolean }) => (
  <LoopingCarousel items={banners} label={banners[0]?.name ?? ''} dots interval={square ? 5000 : 3000}>
    {(banner) => (
      <TapGuard class="block w-full" onTap={() => open(banner)}>
        {square ? (
          <NetworkImageView address={banner.imageUri} label={banner.name} class="aspect-square w-full bg-white/10" />
        ) : (
          <BannerPicture address={banner.imageUri} label={banner.name} />
        )}
      </TapGuard>
    )}
  </LoopingCarousel>
);
