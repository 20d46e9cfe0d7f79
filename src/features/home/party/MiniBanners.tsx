import { useSignal } from '@preact/signals';
import { useEffect } from 'preact/hooks';
import { unaryCall } from '#core/rpc';
import type { Banner } from '#proto/topic_channel/banners_pb';
import { TopicChannel } from '#proto/topic_channel/topic_channel_pb';
import { PartyBanners } from './PartyBanners';

const HOME_PAGE_ACTIVITY = 18;

/** What is on these days, in a place of the size of a game. */
export function MiniBanners() {
  const banners = useSignal<readonly Banner[]>([]);
  useEffect(() => {
    unaryCall(TopicChannel.method.getBanners, { scenes: [HOME_PAGE_ACTIVITY] }, { silent: true }).then(
      ({ bannerList }) => {
        banners.value = bannerList[HOME_PAGE_ACTIVITY]?.banners ?? [];
      },
      () => {}, // then it is missing, and nothing else
    );
  }, []);
  if (!banners.value.length) return null;
  return (
    <div class="w-20.5 shrink-0 overflow-hidden rounded-card-small">
      <PartyBanners banners={banners.value} square />
    </div>
  );
}
