import { computed, effect, signal } from '@preact/signals';
import { unaryCall } from '#core/rpc';
import { type Scope, setScopedInterval, setScopedTimeout } from '#core/scope';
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

/** A signal of seconds that runs down to 0. */
function createCountdown(scope: Scope) {
  const left = signal(0);
  let stop = () => {};
  return {
    left,
    set(seconds: number) {
      stop();
      left.value = Math.max(0, seconds);
      if (left.peek()) {
        stop = setScopedInterval(
          scope,
          () => {
            left.value -= 1;
            if (left.peek() <= 0) stop();
          },
          1000,
        );
      }
    },
  };
}

/** Rooms for games call for company: for a while they come first in the lists. */
export function createPublishing(channelId: bigint, { on, scope, roles, info, chat }: Surroundings) {
  const shown = createCountdown(scope);
  const pause = createCountdown(scope);
  const isTipShown = signal(false);
  const mayPublish = computed(
    () => teamModes.includes(info.micMode.value) && (roles.isOwner.value || roles.mine.value === ChannelAdminRole.SUPER_ADMIN),
  );

  const hideTip = () => {
    isTipShown.value = false;
  };
  function showTip() {
    if (!mayPublish.peek() || shown.left.peek() || pause.left.peek()) return;
    isTipShown.value = true;
    userSettingSet(TIPS, userSettingGetInt(TIPS) + 1);
    setScopedTimeout(scope, hideTip, TIP_SHOWN_MS);
  }
  const stopWaiting = scope.own(
    effect(() => {
      const more = info.more.value;
      if (!more) return;
      pause.set(more.publishCountdown);
      if (roles.isOwner.peek() && userSettingGetInt(TIPS) < MOST_TIPS) setScopedTimeout(scope, showTip, TIP_AFTER_MS);
      queueMicrotask(() => stopWaiting());
    }),
  );

  on('channelPublish', ({ event, countdown }) => {
    if (!roles.isOwner.peek()) return;
    if (event.case === 'cancel') {
      shown.set(0);
      pause.set(countdown);
    }
    chat.notice({ about: 'publishingStopped' });
  });

  return {
    mayPublish,
    /** Seconds for which the room is still shown first; 0 when it isn't. */
    shownFor: shown.left,
    /** Seconds until it may be published again. */
    pausedFor: pause.left,
    isTipShown,
    hideTip,
    async publish(publication: Publication): Promise<Result> {
      hideTip();
      const answer = await unaryCall(TopicChannel.method.publishChannel, { channelId, ...publication });
      shown.set(answer.publishResult === Result.OK ? answer.lifeCountdown : 0);
      pause.set(answer.countdown);
      return answer.publishResult;
    },
    cancel: () => unaryCall(TopicChannel.method.cancelPublishChannel, { channelId }),
  };
}

export type Publishing = ReturnType<typeof createPublishing>;
