import { signal } from '@preact/signals';
import { logError, logInfo } from '#core/log';
import { catchUp, subscribePush, subscribeRoomPush } from '#core/push';
import type { Scope } from '#core/scope';
import { type ChannelNotifyMessage, ChannelNotifyMessageSchema } from '#proto/channel/notify_pb';

type Event = ChannelNotifyMessage['event'];
type RoomEventName = NonNullable<Event['case']>;
type RoomEventValue<Name extends RoomEventName> = Extract<Event, { case: Name }>['value'];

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

  subscribeRoomPush(channelId, scope, () => {
    for (const refresh of refreshes) void catchUp(refresh, scope);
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
