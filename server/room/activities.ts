import { ControlH5Attribute } from '#proto/channel/activities_pb';
import { Channel } from '#proto/channel/channel_pb';
import { ChannelNotifyMessageSchema } from '#proto/channel/notify_pb';
import { MicMode } from '#proto/core/enums_pb';
import type { RoomGift } from '#server/gifts/giving';
import { pictureUrl } from '#server/pictures/pictures';
import type { Router, Service } from '#server/service';
import { roomOf } from './rooms';

/** A picture at the edge of a room that leads to the tasks of today. */
const tasks = {
  iconUrl: pictureUrl('glowing-star'),
  content: { case: 'h5' as const, value: { url: '/omcCommonality/tasks/' } },
};
/** A page that lies there itself, and tells how far the person is with them */
const progress = {
  canClose: true,
  content: { case: 'activity' as const, value: { url: '/omcCommonality/tasks/mark/', controlH5Attribute: [ControlH5Attribute.APPEAR] } },
};

/** To give something is a task of the day. */
export const countForTasks = (service: Service, { sender }: RoomGift): void =>
  service.pushToUser(sender, ChannelNotifyMessageSchema, { event: { case: 'refreashChannelActivity', value: {} } });

export function routes(router: Router, service: Service) {
  // Where people do more than talk, there is less room.
  router.rpc(Channel.method.getChannelActivities, ({ channelId }) =>
    Number(roomOf(service, channelId).mic_mode) === MicMode.ENTERTAINMENT_MODE ? { h5Activity: progress } : { activities: [tasks] },
  );
}
