/*
 * Keeps a map from uid to charm for one room and hands it out through `charmOf`. Whether it counts
 * is set by the room's info and by a room event. Switching on loads the whole map once, pushes
 * about gifts then change single entries, and switching off empties it. Writers replace `charms`,
 * while `charmOf` reads `shown`, which follows it in the room's beat.
 */
import { signal } from '@preact/signals';
import { subscribePush } from '#core/push';
import { unaryCall } from '#core/rpc';
import { watch } from '#core/scope';
import { Channel } from '#proto/channel/channel_pb';
import { CounterState } from '#proto/channel/mic_space_pb';
import { GiftSrv } from '#proto/gift/gift_srv_pb';
import { GiftPushMessageSchema } from '#proto/gift/pushes_pb';
import type { OnMicCharm } from '#proto/gift/rankings_pb';
import { followInBeat } from '../../ground/beat';
import type { Ground } from '../../ground/ground';

/** What people have been given on their seats, while the room counts it. */
export function createCharm(ground: Pick<Ground, 'id' | 'beat' | 'info' | 'on' | 'scope' | 'seats' | 'whenHeard'>) {
  const { id: channelId, beat, info, on, scope, seats, whenHeard } = ground;
  const isCounting = signal(false);
  const charms = signal<ReadonlyMap<bigint, OnMicCharm>>(new Map());
  const shown = followInBeat(charms, beat, scope);

  async function refresh() {
    if (!isCounting.peek()) return;
    const { onMicCharm } = await unaryCall(GiftSrv.method.getOnMicCharm, { channelId }, { silent: true, signal: scope.signal });
    // Asked again because counting may have been switched off during the request: a late answer
    // would refill the map that was just emptied.
    if (isCounting.peek()) charms.value = new Map(onMicCharm.map((charm) => [charm.uid, charm]));
  }
  whenHeard(refresh);
  watch(scope, () => {
    if (isCounting.value)
      refresh().catch(() => {}); // the next gift brings them
    else charms.value = new Map();
  });
  watch(scope, () => {
    const setting = info.more.value?.onMicCharmCounterSetting;
    // Room info without this setting leaves the last known state as it is.
    if (setting) isCounting.value = setting.state === CounterState.COUNTER_STATE_ON;
  });
  on('onMicCharmCounterSettingChanged', ({ state }) => {
    isCounting.value = state === CounterState.COUNTER_STATE_ON;
  });
  subscribePush(
    GiftPushMessageSchema,
    ({ event }) => {
      if (event.case !== 'onMicCharmChange' || event.value.channelId !== channelId) return;
      // The signal tells its readers only about a new object, so the change is made on a copy.
      const changed = new Map(charms.peek());
      for (const charm of event.value.changeList) {
        // A charm of zero takes the entry out, so `charmOf` gives undefined for it.
        if (charm.value) changed.set(charm.uid, charm);
        else changed.delete(charm.uid);
      }
      charms.value = changed;
    },
    scope,
  );
  // Whoever comes back to a seat begins from zero.
  watch(scope, () => {
    const seated = new Set(seats.all.value.map(({ micUid }) => micUid));
    // Peeked, so that this runs when the seats change and not at each gift. With charms for 1n and
    // 2n and only 2n and 3n seated, 2n is left.
    const left = [...charms.peek()].filter(([uid]) => seated.has(uid));
    if (left.length < charms.peek().size) charms.value = new Map(left);
  });

  return {
    isCounting,
    charmOf: (uid: bigint): OnMicCharm | undefined => shown.value.get(uid),
    /** Starts from zero each time it is switched on. */
    switchCounter(on: boolean) {
      const state = on ? CounterState.COUNTER_STATE_ON : CounterState.COUNTER_STATE_OFF;
      // Only asks the service: `isCounting` stays as it is until the room event or the room info
      // brings the new state.
      return unaryCall(Channel.method.updateOnMicCharmCounter, { channelId, setting: { state } });
    },
  };
}
