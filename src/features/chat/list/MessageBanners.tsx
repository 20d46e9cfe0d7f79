import { useBanners } from '#features/home/banners';
import { PartyBanners } from '#features/home/party/PartyBanners';

const MESSAGE_CENTER = 16;

/** What the service announces over the list of chats. */
export function MessageBanners() {
  const banners = useBanners(MESSAGE_CENTER);
  if (!banners.length) return null;
  return (
    <div class="px-4 py-2">
      <PartyBanners banners={banners} />
    </div>
  );
}
