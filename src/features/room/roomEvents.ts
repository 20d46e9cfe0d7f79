import { signal } from '@preact/signals';
import { logError, logInfo, logWarn } from '#core/log';
import { subscribePush, subscribeRoomPush } from '#core/push';
import { isAnswerLost, ServiceError } from '#core/rpc';
import { type Scope, setScopedTimeout } from '#core/scope';
import { type ChannelNotifyMessage, ChannelNotifyMessageSchema } from '#proto/channel/notify_pb';

type Event = ChannelNotifyMessage['event'];
type RoomEventName = NonNullable<Event['case']>;
type RoomEventValue<Name extends RoomEventName> = Extract<Event, { case: Name }>['value'];

const AGAIN_MS = 3000;

/** Calls the handler with each event of this kind that happens in the room, until the room's scope ends. */
export type OnRoomEvent = <Name extends RoomEventName>(name: Name, handler: (value: RoomEventValue<Name>) => void) => void;

/**
 * Receives what the service tells everybody in the room: one record with many kinds, read once for all who listen.
 * `whenHeard` runs its function each time the room begins to be heard, for the first time or after a lost connection:
 * whoever keeps a state fetches there what they may have missed. Where no answer comes, it runs again after a while.
 */
export function listenToRoom(channelId: bigint, scope: Scope) {
  const handlers = new Map<RoomEventName, ((value: never) => void)[]>();
  const refreshes: (() => unknown)[] = [];
  const isConnected = signal(false);

  subscribePush(
    ChannelNotifyMessageSchema,
    ({ event }) => {
      if (!event.case) return;
      logInfo('channel_live_manager', `[公屏推送接收] type: ${event.case}`);
      for (const handler of handlers.get(event.case) ?? []) {
        try {
          handler(event.value as never);
        } catch (error) {
          logError('channel_live_manager', `a listener of ${event.case} failed`, error);
        }
      }
    },
    scope,
  );

  async function run(refresh: () => unknown, pause = AGAIN_MS) {
    try {
      await refresh();
    } catch (error) {
      if (scope.ended) return;
      logWarn('channel_live_manager', 'a part of the room may be out of date', error);
      // Else what a slow network has lost would be missing for as long as the person stays.
      const isLost = error instanceof ServiceError && isAnswerLost(error);
      if (isLost) setScopedTimeout(scope, () => void run(refresh, pause * 2), pause);
    }
  }
  subscribeRoomPush(channelId, scope, () => {
    for (const refresh of refreshes) void run(refresh);
    isConnected.value = true;
  });

  const on: OnRoomEvent = (name, handler) => void handlers.set(name, [...(handlers.get(name) ?? []), handler]);
  return {
    on,
    whenHeard: (refresh: () => unknown): void => void refreshes.push(refresh),
    /** The first push can arrive from now on. */
    isConnected,
  };
}
