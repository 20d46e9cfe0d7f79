import { useSignal } from '@preact/signals';
import { useEffect } from 'preact/hooks';
import { unaryCall } from '#core/rpc';
import { PartyBanners } from '#features/home/party/PartyBanners';
import type { Banner } from '#proto/topic_channel/banners_pb';
import { TopicChannel } from '#proto/topic_channel/topic_channel_pb';

const MESSAGE_CENTER = 16;

/** What the service announces over the list of chats. */
export function MessageBanners() {
  const banners = useSignal<readonly Banner[]>([]);
  useEffect(() => {
    unaryCall(TopicChannel.method.getBanners, { scenes: [MESSAGE_CENTER] }, { silent: true }).then(
      ({ bannerList }) => {
        banners.value = bannerList[MESSAGE_CENTER]?.banners ?? [];
      },
      () => {}, // the chats do without
    );
  }, []);
  if (!banners.value.length) return null;
  return (
    <div class="px-4 py-2">
      <PartyBanners banners={banners.value} />
    </div>
  );
}
