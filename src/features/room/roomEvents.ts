import { logError, logInfo } from '#core/log';
import { subscribePush } from '#core/push';
import type { Scope } from '#core/scope';
import { type ChannelNotifyMessage, ChannelNotifyMessageSchema } from '#proto/channel/notify_pb';

type Event = ChannelNotifyMessage['event'];
type RoomEventName = NonNullable<Event['case']>;
type RoomEventValue<Name extends RoomEventName> = Extract<Event, { case: Name }>['value'];

/** Calls the handler with each event of this kind that happens in the room, until the room's scope ends. */
export type OnRoomEvent = <Name extends RoomEventName>(name: Name, handler: (value: RoomEventValue<Name>) => void) => void;

/** Receives what the service tells everybody in the room: one record with many kinds, read once for all who listen. */
export function listenToRoom(scope: Scope): OnRoomEvent {
  const handlers = new Map<RoomEventName, ((value: never) => void)[]>();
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
  return (name, handler) => void handlers.set(name, [...(handlers.get(name) ?? []), handler]);
}
