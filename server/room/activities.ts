import { App, DiamondLevel } from '#proto/app/app_pb';
import { ControlH5Attribute } from '#proto/channel/activities_pb';
import { Channel } from '#proto/channel/channel_pb';
import { ChannelNotifyMessageSchema } from '#proto/channel/notify_pb';
import { MicMode } from '#proto/core/enums_pb';
import { TabInfoGameType } from '#proto/topic_channel/tab_pb';
import { callerOf, languageOf } from '#server/base/caller';
import { createLimit } from '#server/base/limits';
import type { Router, Service } from '#server/base/service';
import { named } from '#server/configuration/names';
import { roomTabOf } from '#server/configuration/tabs';
import type { RoomGift } from '#server/gifts/giving';
import { coverUrl } from '#server/pictures/pictures';
import { bonusUntil, walletInRoom } from '#server/wallet/orders';
import { balanceOf } from '#server/wallet/wallet';
import { waitingRewards } from '#server/web/tasksPage';
import { webLink } from '#server/web/webLink';
import { gradients } from '#ui/pictures/plugin/colours';
import { roomOf } from './rooms';

/** A picture at the edge of a room that leads to the tasks of today. */
const tasks = (language: string) => ({
  iconUrl: coverUrl('check-mark-button', gradients.play, 'square'),
  content: { case: 'h5' as const, value: { url: '/omcCommonality/tasks/', gameName: { defaultValue: named('Tasks of today', language) } } },
});
/** A page that lies there itself, and tells how far the person is with them */
const progress = {
  canClose: true,
  content: { case: 'activity' as const, value: { url: '/omcCommonality/tasks/mark/', controlH5Attribute: [ControlH5Attribute.APPEAR] } },
};

/** For players there is more, paid in crystals. */
const teamTasks = (language: string) => ({
  iconUrl: coverUrl('gem-stone', gradients.party, 'square'),
  content: {
    case: 'h5' as const,
    value: { url: '/omcCommonality/wapp/ac-mlbb-rank/', gameName: { defaultValue: named('Tasks for teams', language) } },
  },
});
/** From so many crystals on, somebody is no beginner any more. */
const LEVELS: readonly (readonly [bigint, DiamondLevel])[] = [
  [500n, DiamondLevel.ADVANCED],
  [50n, DiamondLevel.INTERMEDIATE],
  [0n, DiamondLevel.ELEMENTARY],
];

/** To give something is a task of the day. */
export const countForTasks = (service: Service, { sender }: RoomGift): void =>
  service.pushToUser(sender, ChannelNotifyMessageSchema, { event: { case: 'refreashChannelActivity', value: {} } });

export function routes(router: Router, service: Service) {
  // Where people do more than talk, there is less room.
  const reminded = createLimit(1, 24 * 60, service.now);
  router.rpc(Channel.method.getChannelActivities, ({ channelId }, context) => {
    const room = roomOf(service, channelId);
    if (Number(room.mic_mode) === MicMode.ENTERTAINMENT_MODE) {
      const uid = callerOf(context);
      if (bonusUntil(service, uid) && reminded.takes(String(uid))) {
        const value = { url: webLink(walletInRoom) };
        service.pushToUser(uid, ChannelNotifyMessageSchema, { event: { case: 'limitedTopUpNotify', value } });
      }
      return { h5Activity: progress };
    }
    const isForTeams = roomTabOf(room.tab_id)?.game === TabInfoGameType.GAME_MLBB;
    const language = languageOf(context);
    return { h5Game: isForTeams ? [teamTasks(language)] : [], activities: [tasks(language)] };
  });
  router.rpc(App.method.getUserMLBBFreeDiamond, (_request, context) => {
    const uid = callerOf(context);
    const total = balanceOf(service, uid, 'amethyst');
    return {
      total: Number(total),
      missionFinishedUndone: waitingRewards(service, uid, 'team'),
      diamondLevel: LEVELS.find(([least]) => total >= least)?.[1],
    };
  });
}
