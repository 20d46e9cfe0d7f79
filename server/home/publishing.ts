import { create } from '@bufbuild/protobuf';
import { ChannelInfoSchema } from '#proto/core/channel_pb';
import { PublishChannelRespPublishResult as Result, TopicChannel } from '#proto/topic_channel/topic_channel_pb';
import { callerOf } from '#server/caller';
import { roomTabOf } from '#server/configuration/tabs';
import { needManager, roomOf, tellRoom } from '#server/room/rooms';
import { changeSettings, Named } from '#server/room/settings';
import type { Router, Service } from '#server/service';
import { setListed, switchTab } from './ownRoom';
import { endWaitFor } from './quickMatch';

const SHOWN_MS = 5 * 60_000;
const PAUSE_MS = 60_000;
const seconds = (ms: number) => Math.max(0, Math.ceil(ms / 1000));

const publicationOf = ({ database, now }: Service, roomId: bigint) => {
  const kept = database.get<{ until: bigint; again_at: bigint }>('SELECT * FROM room_publication WHERE room_id = ?', [roomId]);
  return { life: seconds(Number(kept?.until ?? 0) - now()), countdown: seconds(Number(kept?.again_at ?? 0) - now()) };
};

/** Seconds until the owner may call for company again. */
export const publishCountdownOf = (service: Service, roomId: bigint): number => publicationOf(service, roomId).countdown;

/** Stops looking for company, as its owner is told. */
export function endPublication(service: Service, roomId: bigint): void {
  const { life, countdown } = publicationOf(service, roomId);
  if (!life) return;
  service.database.run('UPDATE room_publication SET until = 0 WHERE room_id = ?', [roomId]);
  tellRoom(service, roomId, { case: 'channelPublish', value: { countdown, event: { case: 'cancel', value: {} } } });
}

export function routes(router: Router, service: Service) {
  const { database, now } = service;

  router.rpc(TopicChannel.method.publishChannel, ({ channelId, tabId, secondaryTabIds, channelName }, context) => {
    const uid = callerOf(context);
    const room = roomOf(service, channelId);
    needManager(service, room, uid);
    if (room.password) return { publishResult: Result.PRIVACY };
    const { countdown } = publicationOf(service, channelId);
    if (countdown) return { publishResult: Result.IN_COUNTDOWN, countdown };
    database.transaction(() => {
      if (channelName.trim()) changeSettings(service, room, uid, Named.name, create(ChannelInfoSchema, { name: channelName }));
      const tab = roomTabOf(tabId);
      if (tab) switchTab(service, room, tab, secondaryTabIds);
      setListed(service, channelId, true);
      endWaitFor(service, channelId);
      database.run('INSERT OR REPLACE INTO room_publication VALUES (?, ?, ?)', [channelId, now() + SHOWN_MS, now() + PAUSE_MS]);
    });
    return { publishResult: Result.OK, countdown: seconds(PAUSE_MS), lifeCountdown: seconds(SHOWN_MS) };
  });
  router.rpc(TopicChannel.method.cancelPublishChannel, ({ channelId }, context) => {
    needManager(service, roomOf(service, channelId), callerOf(context));
    setListed(service, channelId, false);
    endPublication(service, channelId);
    return {};
  });
}
