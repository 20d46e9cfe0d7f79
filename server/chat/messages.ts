import { create, fromBinary, type MessageInitShape, toBinary } from '@bufbuild/protobuf';
import { MessageStatus, type Payload, PayloadSchema } from '#proto/messenger/message_pb';
import type { SyncMode } from '#proto/messenger/messenger_pb';
import { ImNotifyMessageSchema, type SyncMessageSchema } from '#proto/messenger/notify_pb';
import { PeerType } from '#proto/messenger/peer_pb';
import { groupNames, memberOf, membersOf } from '#server/groups/groups';
import { userInfosOf } from '#server/profile/people';
import type { Service } from '#server/service';
import { isTranslated, translate } from './readerLanguage';

export interface End {
  type: PeerType;
  id: bigint;
}
export const user = (id: bigint): End => ({ type: PeerType.USER, id });
export const group = (id: bigint): End => ({ type: PeerType.GROUP, id });

interface Entry {
  sequence: bigint;
  /** The owner of this stream has deleted it for themselves. */
  removed: bigint;
  id: bigint;
  sender_kind: bigint;
  sender: bigint;
  receiver_kind: bigint;
  receiver: bigint;
  payload: Uint8Array;
  client_id: bigint;
  client_time: bigint;
  sent_at: bigint;
  status: bigint;
  read: bigint;
}

/** What people say and show themselves; everything else comes from the service alone. */
export const personal: ReadonlySet<Payload['content']['case']> = new Set<Payload['content']['case']>([
  'atMessage',
  'audioMessage',
  'championGameInvite',
  'channelShareMessage',
  'commonShareMessage',
  'commonShareMessageV2',
  'gameTagMessage',
  'gifEmojiMessage',
  'imageMessage',
  'powerEmoji',
  'question',
  'replyMessage',
  'textMessage',
  'videoMessage',
]);

/** What else is somebody's own word: a text with a link, an answer to a team card */
const saidToo: readonly Payload['content']['case'][] = ['linkContentMessage', 'tapWantedMessage'];

const MESSAGES_PER_SYNC = 100;
/** The app reads the times of messages in nanoseconds. */
const nanoseconds = (milliseconds: bigint) => milliseconds * 1_000_000n;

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

/** Puts a message at the end of a stream. One that is there already moves: the app takes it as news about it. */
function append({ database }: Service, { type, id }: End, messageId: bigint): bigint {
  const { sequence } = database.get<{ sequence: bigint }>(
    'SELECT coalesce(max(sequence), 0) + 1 AS sequence FROM message_stream WHERE kind = ? AND owner = ?',
    [type, id],
  )!;
  database.run('DELETE FROM message_stream WHERE message_id = ?3 AND kind = ?1 AND owner = ?2', [type, id, messageId]);
  database.run('INSERT INTO message_stream (kind, owner, sequence, message_id) VALUES (?, ?, ?, ?)', [type, id, sequence, messageId]);
  return sequence;
}

function entriesToRecords(service: Service, entries: readonly Entry[], reader: bigint): MessageInitShape<typeof SyncMessageSchema>[] {
  const idsOf = (type: PeerType) =>
    entries.flatMap(({ sender_kind, sender, receiver_kind, receiver }) => [
      ...(Number(sender_kind) === type ? [sender] : []),
      ...(Number(receiver_kind) === type ? [receiver] : []),
    ]);
  const people = new Map(userInfosOf(service, [...new Set(idsOf(PeerType.USER))]).map(({ uid, nickname }) => [uid, nickname]));
  const groups = groupNames(service, [...new Set(idsOf(PeerType.GROUP))]);
  const peer = (kind: bigint, id: bigint) => ({
    id,
    type: Number(kind),
    name: (Number(kind) === PeerType.GROUP ? groups : people).get(id),
  });
  return entries.map((entry) => ({
    sequenceId: entry.sequence,
    message: {
      sender: peer(entry.sender_kind, entry.sender),
      receiver: peer(entry.receiver_kind, entry.receiver),
      payload: payloadOf(service, entry, reader),
      clientMessageId: entry.client_id,
      clientSendAt: entry.client_time,
      messageId: entry.id,
      sentAt: nanoseconds(entry.sent_at),
      haveRead: Boolean(entry.read),
      messageStatus: entry.removed ? MessageStatus.MESSAGE_STATUS_DELETE : Number(entry.status),
    },
  }));
}

const languageOf = (service: Service, uid: bigint) => userInfosOf(service, [uid])[0]?.language || 'en';

/** What was taken back is told to nobody any more, nor quoted. */
function payloadOf(service: Service, { status, payload }: Entry, reader: bigint): Payload {
  const { database } = service;
  if (status) return create(PayloadSchema);
  const read = fromBinary(PayloadSchema, payload);
  if (isTranslated(read)) translate(read, languageOf(service, reader));
  const origin = read.content.case === 'replyMessage' ? read.content.value.originMessage : undefined;
  const now = origin && database.get<{ status: bigint }>('SELECT status FROM message WHERE id = ?', [origin.messageId]);
  if (now?.status) {
    origin!.payload = undefined;
    origin!.messageStatus = Number(now.status);
  }
  return read;
}

const entryColumns =
  'SELECT sequence, message_stream.deleted AS removed, message.* FROM message_stream JOIN message ON message.id = message_id';

function entryOf({ database }: Service, owner: End, messageId: bigint): Entry {
  return database.get<Entry>(`${entryColumns} WHERE message_id = ? AND kind = ? AND owner = ?`, [messageId, owner.type, owner.id])!;
}

/** Tells the devices of those who read a stream what stands there about a message. */
function push(service: Service, owner: End, messageId: bigint): void {
  const entry = entryOf(service, owner, messageId);
  const valueFor = (reader: bigint) => entriesToRecords(service, [entry], reader)[0]!;
  if (owner.type !== PeerType.GROUP)
    service.pushToUser(owner.id, ImNotifyMessageSchema, { notice: { case: 'sync', value: valueFor(owner.id) } });
  else {
    const hiddenFrom = service.database.all<{ uid: bigint }>('SELECT uid FROM group_message_hidden WHERE message_id = ?', [messageId]);
    const readers = membersOf(service, owner.id).filter((member) => !hiddenFrom.some(({ uid }) => uid === member));
    const isForAll = !isTranslated(fromBinary(PayloadSchema, entry.payload));
    const languages = new Map(isForAll ? [] : userInfosOf(service, readers).map(({ uid, language }) => [uid, language]));
    for (const language of new Set(readers.map((reader) => languages.get(reader)))) {
      const alike = readers.filter((reader) => languages.get(reader) === language);
      service.pushToUsers(alike, ImNotifyMessageSchema, { notice: { case: 'group', value: valueFor(alike[0]!) } });
    }
  }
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
    const isSaid = personal.has(payload.content?.case) || saidToo.includes(payload.content?.case);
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
    for (const owner of owners) {
      append(service, owner, id);
      push(service, owner, id);
    }
    if (isSaid && sender.type === PeerType.USER && receiver.type === PeerType.USER) service.wrote(sender.id, receiver.id);
    return { messageId: id, isNew: true };
  });
  const { sequence, sent_at } = entryOf(service, owners[0]!, messageId);
  return { messageId, sequenceId: sequence, sentAt: nanoseconds(sent_at), isNew };
}

/**
 * A stretch of numbered messages: those after `from`, or going back from it (itself included, or from the newest
 * when it is 0), which is how an app with a long gap catches up.
 */
export function syncStream(service: Service, owner: End, from: bigint, mode: SyncMode | undefined, reverse: boolean, reader = owner.id) {
  const { database } = service;
  const limit = mode?.mode.case === 'limit' ? Math.min(mode.mode.value || MESSAGES_PER_SYNC, MESSAGES_PER_SYNC) : MESSAGES_PER_SYNC;
  const max = maxSequence(service, owner);
  const range = reverse ? 'sequence <= ? ORDER BY sequence DESC' : 'sequence > ? ORDER BY sequence';
  const found = database.all<Entry>(`${entryColumns} WHERE kind = ? AND owner = ? AND ${range} LIMIT ?`, [
    owner.type,
    owner.id,
    reverse && !from ? max : from,
    limit + 1,
  ]);
  const entries = found.slice(0, limit);
  if (owner.type === PeerType.GROUP) {
    const place = database.get<{ up_to: bigint }>('SELECT up_to FROM group_read WHERE group_id = ? AND uid = ?', [owner.id, reader]);
    const since = memberOf(service, owner.id, reader)?.joined_at ?? 0n;
    const isHidden = 'SELECT 1 FROM group_message_hidden WHERE uid = ? AND message_id = ?';
    for (const entry of entries) {
      entry.read = entry.id <= (place?.up_to ?? 0n) || entry.sent_at < since ? 1n : 0n;
      entry.removed = database.get(isHidden, [reader, entry.id]) ? 1n : 0n;
    }
  }
  if (reverse) entries.reverse();
  return {
    syncMessages: entriesToRecords(service, entries, reader),
    latestSequenceId: entries.at(-1)?.sequence ?? from,
    minSequenceInList: entries[0]?.sequence ?? from,
    maxSequenceId: max,
    loadMore: found.length > limit,
  };
}

export const maxSequence = ({ database }: Service, { type, id }: End): bigint =>
  database.get<{ max: bigint }>('SELECT coalesce(max(sequence), 0) AS max FROM message_stream WHERE kind = ? AND owner = ?', [type, id])!
    .max;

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
    append(service, user(reader), latest);
    push(service, user(reader), latest);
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
  const row = database.get<Entry>('SELECT * FROM message WHERE id = ?', [id]);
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
    for (const { kind, owner } of owners) {
      append(service, { type: Number(kind), id: owner }, messageId);
      push(service, { type: Number(kind), id: owner }, messageId);
    }
  });
}
