import { Channel } from '#proto/channel/channel_pb';
import { pictureUrl } from '#server/pictures/pictures';
import type { Router } from '#server/service';

/** What goes on beside a room, shown at its edge: a picture and the page that it opens. */
const activities = [{ icon: 'trophy', url: '/omcCommonality/leaderboard/?tab=1' }];

export function routes(router: Router) {
  router.rpc(Channel.method.getChannelActivities, () => ({
    activities: activities.map(({ icon, url }) => ({ iconUrl: pictureUrl(icon), content: { case: 'h5', value: { url } } })),
  }));
}
