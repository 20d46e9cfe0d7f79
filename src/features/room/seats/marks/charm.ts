import { type Signal, signal } from '@preact/signals';
import { subscribePush } from '#core/push';
import { unaryCall } from '#core/rpc';
import { type Scope, watch } from '#core/scope';
import { Channel } from '#proto/channel/channel_pb';
import type { AsyncQueryInfoAfterJoinChannelResp } from '#proto/channel/joining_pb';
import { CounterState } from '#proto/channel/mic_space_pb';
import { GiftSrv } from '#proto/gift/gift_srv_pb';
import { GiftPushMessageSchema } from '#proto/gift/pushes_pb';
import type { OnMicCharm } from '#proto/gift/rankings_pb';
import type { OnRoomEvent } from '../../roomEvents';

interface Surroundings {
  on: OnRoomEvent;
  scope: Scope;
  more: Signal<AsyncQueryInfoAfterJoinChannelResp | undefined>;
}

/** What people have been given on their seats, while the room counts it. */
export function createCharm(channelId: bigint, { on, scope, more }: Surroundings) {
  const isCounting = signal(false);
  const charms = signal<ReadonlyMap<bigint, OnMicCharm>>(new Map());

  const show = (all: readonly OnMicCharm[]) => {
    charms.value = new Map(all.map((charm) => [charm.uid, charm]));
  };
  watch(scope, () => {
    const setting = more.value?.onMicCharmCounterSetting;
    if (setting) isCounting.value = setting.state === CounterState.COUNTER_STATE_ON;
  });
  watch(scope, () => {
    if (isCounting.value) {
      const request = unaryCall(GiftSrv.method.getOnMicCharm, { channelId }, { silent: true, signal: scope.signal });
      request.then(({ onMicCharm }) => show(onMicCharm)).catch(() => {}); // the next gift brings them
    }
  });
  on('onMicCharmCounterSettingChanged', ({ state }) => {
    isCounting.value = state === CounterState.COUNTER_STATE_ON;
  });
  subscribePush(
    GiftPushMessageSchema,
    ({ event }) => {
      if (event.case !== 'onMicCharmChange' || event.value.channelId !== channelId) return;
      const changed = new Map(charms.peek());
      for (const charm of event.value.changeList) {
        if (charm.value) changed.set(charm.uid, charm);
        else changed.delete(charm.uid);
      }
      charms.value = changed;
    },
    scope,
  );

  return {
    isCounting,
    charmOf: (uid: bigint): OnMicCharm | undefined => charms.value.get(uid),
    /** Starts from zero each time it is switched on. */
    switchCounter(on: boolean) {
      const state = on ? CounterState.COUNTER_STATE_ON : CounterState.COUNTER_STATE_OFF;
      return unaryCall(Channel.method.updateOnMicCharmCounter, { channelId, setting: { state } });
    },
  };
}
