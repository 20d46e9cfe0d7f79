import { useBanners } from '../banners';
import { PartyBanners } from './PartyBanners';

const HOME_PAGE_ACTIVITY = 18;

/** What is on these days, in a place of the size of a game. */
export function MiniBanners() {
  const banners = useBanners(HOME_PAGE_ACTIVITY);
  if (!banners.length) return null;
  return (
    <div class="w-20.5 shrink-0 overflow-hidden rounded-card-small">
      <PartyBanners banners={banners} square />
    </div>
  );
}
