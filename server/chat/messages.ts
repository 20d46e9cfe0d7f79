import { create, fromBinary, type MessageInitShape, toBinary } from '@bufbuild/protobuf';
import { type MessageStatus, type Payload, PayloadSchema } from '#proto/messenger/message_pb';
import { ImNotifyMessageSchema } from '#proto/messenger/notify_pb';
import { PeerType } from '#proto/messenger/peer_pb';
import type { Service } from '#server/base/service';
import { isPersonal } from './kinds';
import { type MessageRow, placeOf, putInStream } from './streams';

/** Who sends a message, or gets it */
export interface End {
  type: PeerType;
  id: bigint;
}
export const user = (id: bigint): End => ({ type: PeerType.USER, id });
export const group = (id: bigint): End => ({ type: PeerType.GROUP, id });

/** What else is somebody's own word: a text with a link, an answer to a team card */
const saidToo: readonly Payload['content']['case'][] = ['linkContentMessage', 'tapWantedMessage'];

export interface NewMessage {
  sender: End;
  receiver: End;
  payload: MessageInitShape<typeof PayloadSchema>;
  /** The device that numbers its messages. */
  device?: string;
  clientId?: bigint;
  clientTime?: bigint;
  /** Who gets it, when it isn't for both ends: a command to one person's own devices. */
  owners?: readonly End[];
  /** There is nothing new in it. While something older waits, it counts as new all the same: devices take what comes as read for news that all before it is. */
  isRead?: boolean;
}

const hasUnread = ({ database }: Service, sender: End, receiver: End): boolean =>
  Boolean(
    database.get(
      `SELECT 1 FROM message WHERE receiver = ?1 AND sender = ?2 AND receiver_kind = ?3 AND NOT read
         AND EXISTS (SELECT 1 FROM message_stream WHERE message_id = id AND kind = ?3 AND owner = ?1)`,
      [receiver.id, sender.id, receiver.type],
    ),
  );

const streamsOf = (sender: End, receiver: End) =>
  receiver.type === PeerType.GROUP ? [receiver] : [sender, receiver].filter((end) => end.type === PeerType.USER);

/** Stores a message for all who get it and pushes it to their devices. Sent twice by the same device, it is still one. */
export function sendMessage(service: Service, message: NewMessage) {
  const {
    sender,
    receiver,
    payload,
    device = '',
    clientId = 0n,
    clientTime = 0n,
    owners = streamsOf(sender, receiver),
    isRead = false,
  } = message;
  const { database, now } = service;
  const { messageId, isNew } = database.transaction(() => {
    const before =
      clientId &&
      database.get<{ id: bigint }>(
        // Older versions didn't say which device it was. Without the last condition, the index of these messages isn't used.
        "SELECT id FROM message WHERE sender = ? AND device IN (?, '') AND client_id = ? AND client_time = ? AND client_id > 0",
        [sender.id, device, clientId, clientTime],
      );
    if (before) return { messageId: before.id, isNew: false };
    const isSaid = isPersonal(payload.content?.case) || saidToo.includes(payload.content?.case);
    const { id } = database.get<{ id: bigint }>(
      `INSERT INTO message (sender_kind, sender, receiver_kind, receiver, payload, device, client_id, client_time, sent_at, read, said)
       VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?) RETURNING id`,
      [
        sender.type,
        sender.id,
        receiver.type,
        receiver.id,
        toBinary(PayloadSchema, create(PayloadSchema, payload)),
        device,
        clientId,
        clientTime,
        now(),
        isRead && !hasUnread(service, sender, receiver),
        isSaid,
      ],
    )!;
    for (const owner of owners) putInStream(service, owner, id);
    if (isSaid && sender.type === PeerType.USER && receiver.type === PeerType.USER) service.wrote(sender.id, receiver.id);
    return { messageId: id, isNew: true };
  });
  return { messageId, ...placeOf(service, owners[0]!, messageId), isNew };
}

/** Marks what `sender` wrote to `reader` as read, up to a message, and tells the sender and the reader's other devices. */
export function markRead(service: Service, reader: bigint, sender: bigint, upTo: bigint): void {
  service.database.transaction(() => {
    const read = service.database.all<{ id: bigint }>(
      'UPDATE message SET read = 1 WHERE receiver = ? AND sender = ? AND receiver_kind = ? AND id <= ? AND NOT read RETURNING id',
      [reader, sender, PeerType.USER, upTo],
    );
    if (!read.length) return;
    service.pushToUser(sender, ImNotifyMessageSchema, { notice: { case: 'read', value: { target: reader, messageId: upTo } } });
    const latest = read.reduce((newest, { id }) => (id > newest ? id : newest), 0n);
    putInStream(service, user(reader), latest);
  });
}

/** Keeps how far somebody has read in a group, and tells their other devices. */
export function markGroupRead(service: Service, reader: bigint, groupId: bigint, upTo: bigint): void {
  service.database.run('INSERT INTO group_read VALUES (?1, ?2, ?3) ON CONFLICT DO UPDATE SET up_to = max(up_to, ?3)', [
    groupId,
    reader,
    upTo,
  ]);
  service.pushToUser(reader, ImNotifyMessageSchema, { notice: { case: 'read', value: { target: groupId, messageId: upTo } } });
}

export interface StoredMessage {
  id: bigint;
  sender: End;
  receiver: End;
  payload: Payload;
  status: MessageStatus;
}

export function messageOf({ database }: Service, id: bigint): StoredMessage | undefined {
  const row = database.get<MessageRow>('SELECT * FROM message WHERE id = ?', [id]);
  return (
    row && {
      id,
      sender: { type: Number(row.sender_kind), id: row.sender },
      receiver: { type: Number(row.receiver_kind), id: row.receiver },
      payload: fromBinary(PayloadSchema, row.payload),
      status: Number(row.status),
    }
  );
}

/** Gives a message another content, such as an invitation that has been answered, and tells everybody who has it. */
export function changeContent(service: Service, messageId: bigint, content: MessageInitShape<typeof PayloadSchema>['content']): void {
  const { database } = service;
  database.transaction(() => {
    database.run('UPDATE message SET payload = ? WHERE id = ?', [toBinary(PayloadSchema, create(PayloadSchema, { content })), messageId]);
    const owners = database.all<{ kind: bigint; owner: bigint }>('SELECT kind, owner FROM message_stream WHERE message_id = ?', [
      messageId,
    ]);
    for (const { kind, owner } of owners) putInStream(service, { type: Number(kind), id: owner }, messageId);
  });
}
