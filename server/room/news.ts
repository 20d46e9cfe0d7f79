/*
 * Sends events to everybody in a room and stores some of them in room_event for those who come
 * later. A stored event gets the next number of its room, and a chat message carries that number
 * as its seq.
 */
import { create, type MessageInitShape, toBinary } from '@bufbuild/protobuf';
import { type ChannelNotifyMessage, ChannelNotifyMessageSchema } from '#proto/channel/notify_pb';
import type { Service } from '#server/base/service';

const EVENTS_KEPT = 200;

type RoomEvent = NonNullable<MessageInitShape<typeof ChannelNotifyMessageSchema>['event']>;

const kept: readonly RoomEvent['case'][] = ['channelImMessage', 'championSendGameIdRemind'];

/** Tells everybody in the room. What is said is kept for those who come in later. */
export function tellRoom(service: Service, roomId: bigint, event: RoomEvent, isKept = kept.includes(event.case)): void {
  const message = create(ChannelNotifyMessageSchema, { event });
  // Keeping comes before pushing, because keepEvent writes seq into this same message object;
  // pushed first, a chat message would go out without it.
  if (isKept) keepEvent(service, roomId, message);
  service.pushToRoom(roomId, ChannelNotifyMessageSchema, message);
}

function keepEvent({ database, now }: Service, roomId: bigint, message: ChannelNotifyMessage): void {
  database.transaction(() => {
    const next = database.get<{ event_number: bigint }>(
      'UPDATE room SET event_number = event_number + 1 WHERE id = ? RETURNING event_number',
      [roomId],
    );
    // No such room: nothing is stored.
    if (!next) return;
    if (message.event.case === 'channelImMessage') message.event.value.seq = next.event_number;
    const event = toBinary(ChannelNotifyMessageSchema, message);
    database.run('INSERT INTO room_event VALUES (?, ?, ?, ?)', [roomId, next.event_number, now(), event]);
    // Event 250 removes numbers up to 50, which leaves 51 to 250.
    database.run('DELETE FROM room_event WHERE room_id = ? AND number <= ?', [roomId, next.event_number - BigInt(EVENTS_KEPT)]);
  });
}
