import { computed, signal } from '@preact/signals';
import { secondsUntil } from '#core/countdown';
import { logWarn } from '#core/log';
import { unaryCall } from '#core/rpc';
import { setScopedTimeout, watch } from '#core/scope';
import { type HowOften, isDue, noteShown } from '#core/store/howOften';
import { appVersion } from '#core/version';
import { ChannelType } from '#proto/core/enums_pb';
import { PublishChannelRespPublishResult as Result, TopicChannel } from '#proto/topic_channel/topic_channel_pb';
import type { Ground } from '../ground/ground';
import { HOME_CREATE_ROOM } from '../ground/sources';
import { idsOf } from '../top/choicesText';
import { takeWish } from './wish';

const TIP_AFTER_MS = 2_000;
const TIP_SHOWN_MS = 30_000;
const threeTimes: HowOften = { key: 'publishChannelTipsLast', countKey: `${appVersion}publishChannelTips`, inAll: 3 };

export interface Publication {
  tabId: number;
  secondaryTabIds: number[];
  channelName: string;
}

const inSeconds = (seconds: number) => Date.now() + seconds * 1000;

type Needed = 'id' | 'chat' | 'info' | 'on' | 'roles' | 'scope' | 'source';

/** Rooms for games call for company: for a while they come first in the lists. */
export function createPublishing({ id: channelId, chat, info, on, roles, scope, source }: Pick<Ground, Needed>) {
  const shownUntil = signal(0);
  const pausedUntil = signal(0);
  const shownFor = secondsUntil(() => shownUntil.value, scope);
  const pausedFor = secondsUntil(() => pausedUntil.value, scope);
  const isTipShown = signal(false);
  const mayPublish = computed(() => info.type === ChannelType.PERSONAL && info.has('players') && roles.isHead.value);

  const hideTip = () => {
    isTipShown.value = false;
  };
  function showTip() {
    if (!mayPublish.peek() || info.isLocked.peek() || shownFor.peek() || pausedFor.peek()) return;
    isTipShown.value = true;
    noteShown(threeTimes);
    setScopedTimeout(scope, hideTip, TIP_SHOWN_MS);
  }
  /** Calls for company without a question, since the owner has looked for a room in vain. */
  async function publishByItself() {
    const secondaryTabIds = idsOf(info.choices.peek());
    const result = await publish({ tabId: info.tabId.peek(), secondaryTabIds, channelName: info.name.peek() });
    if (result !== Result.OK) return showTip(); // they can still do so themselves, and are asked what keeps it hidden
    isTipShown.value = true;
    setScopedTimeout(scope, hideTip, TIP_SHOWN_MS);
  }

  let hasOffered = false;
  watch(scope, () => {
    const more = info.more.value;
    if (!more) return;
    shownUntil.value = inSeconds(more.publishLife);
    pausedUntil.value = inSeconds(more.publishCountdown);
    if (roles.isOwner.peek() && mayPublish.peek() && takeWish(channelId)) {
      hasOffered = true;
      if (more.publishLife || more.publishCountdown) return;
      publishByItself().catch((error) => logWarn('channel_live_manager', 'the room was not published', error));
    }
    // Whoever has just filled in the form has said there who may come.
    if (hasOffered || source === HOME_CREATE_ROOM || !roles.isOwner.peek() || !isDue(threeTimes)) return;
    hasOffered = true;
    setScopedTimeout(scope, showTip, TIP_AFTER_MS);
  });

  async function publish(publication: Publication): Promise<Result> {
    hideTip();
    const answer = await unaryCall(TopicChannel.method.publishChannel, { channelId, ...publication });
    shownUntil.value = answer.publishResult === Result.OK ? inSeconds(answer.lifeCountdown) : 0;
    pausedUntil.value = inSeconds(answer.countdown);
    return answer.publishResult;
  }

  on('channelPublish', ({ event, countdown }) => {
    if (event.case === 'cancel') {
      shownUntil.value = 0;
      pausedUntil.value = inSeconds(countdown);
    }
    if (roles.isOwner.peek()) chat.notice({ about: 'publishingStopped' });
  });

  return {
    mayPublish,
    /** Seconds for which the room is still shown first; 0 when it isn't. */
    shownFor,
    /** Seconds until it may be published again. */
    pausedFor,
    isTipShown,
    hideTip,
    publish,
    async cancel(): Promise<void> {
      if (!shownFor.peek()) return; // for a room that isn't shown it would mean that only friends may find it
      await unaryCall(TopicChannel.method.cancelPublishChannel, { channelId });
      shownUntil.value = 0;
    },
  };
}

export type Publishing = ReturnType<typeof createPublishing>;
