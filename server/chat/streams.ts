import { create, fromBinary, type MessageInitShape } from '@bufbuild/protobuf';
import { MessageStatus, type Payload, PayloadSchema } from '#proto/messenger/message_pb';
import type { SyncMode } from '#proto/messenger/messenger_pb';
import { ImNotifyMessageSchema, type SyncMessageSchema } from '#proto/messenger/notify_pb';
import { PeerType } from '#proto/messenger/peer_pb';
import type { Service } from '#server/base/service';
import { groupNames, memberOf, membersOf } from '#server/groups/groups';
import { userInfosOf } from '#server/profile/people';
import type { End } from './messages';
import { isTranslated, translate } from './readerLanguage';

/** A message as it is stored */
export interface MessageRow {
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

/** A message where it stands in the stream of a person or a group */
interface Entry extends MessageRow {
  sequence: bigint;
  /** The owner of the stream has deleted it for themselves. */
  removed: bigint;
}

const MESSAGES_PER_SYNC = 100;
/** The app reads the times of messages in nanoseconds. */
const nanoseconds = (milliseconds: bigint) => milliseconds * 1_000_000n;

/**
 * Puts a message at the end of a stream, and tells the devices of those who read it. One that is there already moves: the
 * app takes it as news about it.
 */
export function putInStream(service: Service, owner: End, messageId: bigint): void {
  const { database } = service;
  const place = [maxSequence(service, owner) + 1n, owner.type, owner.id, messageId];
  // What moves stays deleted for who has deleted it.
  if (!database.run('UPDATE message_stream SET sequence = ? WHERE kind = ? AND owner = ? AND message_id = ?', place))
    database.run('INSERT INTO message_stream (sequence, kind, owner, message_id) VALUES (?, ?, ?, ?)', place);
  push(service, owner, messageId);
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
  const quoted = origin && database.get<{ status: bigint }>('SELECT status FROM message WHERE id = ?', [origin.messageId]);
  if (quoted?.status) {
    origin!.payload = undefined;
    origin!.messageStatus = Number(quoted.status);
  }
  return read;
}

const entryColumns =
  'SELECT sequence, message_stream.deleted AS removed, message.* FROM message_stream JOIN message ON message.id = message_id';

function entryOf({ database }: Service, owner: End, messageId: bigint): Entry {
  return database.get<Entry>(`${entryColumns} WHERE message_id = ? AND kind = ? AND owner = ?`, [messageId, owner.type, owner.id])!;
}

/** Where a message stands in a stream, and when it was sent */
export function placeOf(service: Service, owner: End, messageId: bigint): { sequenceId: bigint; sentAt: bigint } {
  const { sequence, sent_at } = entryOf(service, owner, messageId);
  return { sequenceId: sequence, sentAt: nanoseconds(sent_at) };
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
