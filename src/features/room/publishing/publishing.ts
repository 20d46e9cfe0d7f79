import { computed, effect, signal } from '@preact/signals';
import { secondsUntil } from '#core/countdown';
import { unaryCall } from '#core/rpc';
import { type Scope, setScopedTimeout } from '#core/scope';
import { userSettingGetInt, userSettingSet } from '#core/store/userSettings';
import { ChannelAdminRole, MicMode } from '#proto/core/enums_pb';
import { PublishChannelRespPublishResult as Result, TopicChannel } from '#proto/topic_channel/topic_channel_pb';
import type { Chat } from '../messages/chat';
import type { Roles } from '../roles/roles';
import type { OnRoomEvent } from '../roomEvents';
import type { RoomInfo } from '../roomInfo';

const TIP_AFTER_MS = 2_000;
const TIP_SHOWN_MS = 30_000;
const MOST_TIPS = 3;
const TIPS = 'publishChannelTips';

const teamModes: readonly MicMode[] = [MicMode.HIGH_AUDIO_QUALITY_MODE, MicMode.MINI_GAME_MODE];

interface Surroundings {
  on: OnRoomEvent;
  scope: Scope;
  roles: Roles;
  info: RoomInfo;
  chat: Pick<Chat, 'notice'>;
}

export interface Publication {
  tabId: number;
  secondaryTabIds: number[];
  channelName: string;
}

const inSeconds = (seconds: number) => Date.now() + seconds * 1000;

/** Rooms for games call for company: for a while they come first in the lists. */
export function createPublishing(channelId: bigint, { on, scope, roles, info, chat }: Surroundings) {
  const shownUntil = signal(0);
  const pausedUntil = signal(0);
  const shownFor = secondsUntil(() => shownUntil.value, scope);
  const pausedFor = secondsUntil(() => pausedUntil.value, scope);
  const isTipShown = signal(false);
  const mayPublish = computed(
    () => teamModes.includes(info.micMode.value) && (roles.isOwner.value || roles.mine.value === ChannelAdminRole.SUPER_ADMIN),
  );

  const hideTip = () => {
    isTipShown.value = false;
  };
  function showTip() {
    if (!mayPublish.peek() || shownFor.peek() || pausedFor.peek()) return;
    isTipShown.value = true;
    userSettingSet(TIPS, userSettingGetInt(TIPS) + 1);
    setScopedTimeout(scope, hideTip, TIP_SHOWN_MS);
  }
  const stopWaiting = scope.own(
    effect(() => {
      const more = info.more.value;
      if (!more) return;
      pausedUntil.value = inSeconds(more.publishCountdown);
      if (roles.isOwner.peek() && userSettingGetInt(TIPS) < MOST_TIPS) setScopedTimeout(scope, showTip, TIP_AFTER_MS);
      queueMicrotask(() => stopWaiting());
    }),
  );

  on('channelPublish', ({ event, countdown }) => {
    if (!roles.isOwner.peek()) return;
    if (event.case === 'cancel') {
      shownUntil.value = 0;
      pausedUntil.value = inSeconds(countdown);
    }
    chat.notice({ about: 'publishingStopped' });
  });

  return {
    mayPublish,
    /** Seconds for which the room is still shown first; 0 when it isn't. */
    shownFor,
    /** Seconds until it may be published again. */
    pausedFor,
    isTipShown,
    hideTip,
    async publish(publication: Publication): Promise<Result> {
      hideTip();
      const answer = await unaryCall(TopicChannel.method.publishChannel, { channelId, ...publication });
      shownUntil.value = answer.publishResult === Result.OK ? inSeconds(answer.lifeCountdown) : 0;
      pausedUntil.value = inSeconds(answer.countdown);
      return answer.publishResult;
    },
    cancel: () => unaryCall(TopicChannel.method.cancelPublishChannel, { channelId }),
  };
}

export type Publishing = ReturnType<typeof createPublishing>;
