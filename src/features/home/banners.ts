import { unaryCall } from '#core/rpc';
import type { Banner } from '#proto/topic_channel/banners_pb';
import { TopicChannel } from '#proto/topic_channel/topic_channel_pb';
import { useFetched } from '#ui/lists/useFetched';

/** The pictures that lead somewhere which the service has for one place of the app, by its number. */
export async function bannersAt(place: number, signal?: AbortSignal): Promise<readonly Banner[]> {
  const { bannerList } = await unaryCall(TopicChannel.method.getBanners, { scenes: [place] }, { silent: true, signal });
  return bannerList[place]?.banners ?? [];
}

/** The same for a view. When they don't come, it does without. */
export const useBanners = (place: number): readonly Banner[] => useFetched(() => bannersAt(place), [place]) ?? [];
