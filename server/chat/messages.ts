import { create, fromBinary, type MessageInitShape, toBinary } from '@bufbuild/protobuf';
import { Code } from '@connectrpc/connect';
import { PayloadSchema } from '#proto/messenger/message_pb';
import { Messenger, type SyncMode } from '#proto/messenger/messenger_pb';
import { ImNotifyMessageSchema, type SyncMessageSchema } from '#proto/messenger/notify_pb';
import { PeerType } from '#proto/messenger/peer_pb';
import { callerOf } from '#server/caller';
import { blocks } from '#server/contacts/follows';
import { downloadUrl, type UploadKind, uploadPlace } from '#server/files/uploads';
import { userInfosOf } from '#server/profile/people';
import { refusal } from '#server/refusal';
import type { Router, Service } from '#server/service';

interface End {
  type: PeerType;
  id: bigint;
}
interface Entry {
  sequence: bigint;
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

const MESSAGES_PER_SYNC = 100;
/** The app reads the times of messages in nanoseconds. */
const nanoseconds = (milliseconds: bigint) => milliseconds * 1_000_000n;

export interface NewMessage {
  sender: End;
  receiver: End;
  payload: MessageInitShape<typeof PayloadSchema>;
  clientId?: bigint;
  clientTime?: bigint;
}

function append({ database }: Service, { type, id }: End, messageId: bigint): bigint {
  return database.get<{ sequence: bigint }>(
    `INSERT INTO message_stream (kind, owner, sequence, message_id)
     VALUES (?1, ?2, (SELECT coalesce(max(sequence), 0) + 1 FROM message_stream WHERE kind = ?1 AND owner = ?2), ?3) RETURNING sequence`,
    [type, id, messageId],
  )!.sequence;
}

function entriesToRecords(service: Service, entries: readonly Entry[]): MessageInitShape<typeof SyncMessageSchema>[] {
  const ids = new Set(
    entries.flatMap((entry) => (Number(entry.sender_kind) === PeerType.USER ? [entry.sender, entry.receiver] : entry.receiver)),
  );
  const names = new Map(userInfosOf(service, [...ids]).map(({ uid, nickname }) => [uid, nickname]));
  return entries.map((entry) => ({
    sequenceId: entry.sequence,
    message: {
      sender: { id: entry.sender, type: Number(entry.sender_kind), name: names.get(entry.sender) },
      receiver: { id: entry.receiver, type: Number(entry.receiver_kind), name: names.get(entry.receiver) },
      payload: fromBinary(PayloadSchema, entry.payload),
      clientMessageId: entry.client_id,
      clientSendAt: entry.client_time,
      messageId: entry.id,
      sentAt: nanoseconds(entry.sent_at),
      haveRead: Boolean(entry.read),
      messageStatus: Number(entry.status),
    },
  }));
}

const entryColumns = 'SELECT sequence, message.* FROM message_stream JOIN message ON message.id = message_id';

/** Stores a message for both ends and pushes it to the devices of those who get it. */
export function sendMessage(service: Service, { sender, receiver, payload, clientId = 0n, clientTime = 0n }: NewMessage) {
  const { database, now } = service;
  const owners = receiver.type === PeerType.GROUP ? [receiver] : [sender, receiver].filter((end) => end.type === PeerType.USER);
  const sent = database.transaction(() => {
    const before =
      clientId &&
      database.get<{ id: bigint }>('SELECT id FROM message WHERE sender = ? AND client_id = ? AND client_time = ?', [
        sender.id,
        clientId,
        clientTime,
      ]);
    if (before) return { id: before.id, isNew: false };
    const { id } = database.get<{ id: bigint }>(
      `INSERT INTO message (sender_kind, sender, receiver_kind, receiver, payload, client_id, client_time, sent_at)
       VALUES (?, ?, ?, ?, ?, ?, ?, ?) RETURNING id`,
      [
        sender.type,
        sender.id,
        receiver.type,
        receiver.id,
        toBinary(PayloadSchema, create(PayloadSchema, payload)),
        clientId,
        clientTime,
        now(),
      ],
    )!;
    for (const owner of owners) append(service, owner, id);
    return { id, isNew: true };
  });
  const entryOf = (owner: End) =>
    database.get<Entry>(`${entryColumns} WHERE message_id = ? AND kind = ? AND owner = ?`, [sent.id, owner.type, owner.id])!;
  if (sent.isNew && receiver.type !== PeerType.GROUP) {
    for (const owner of owners) {
      const [value] = entriesToRecords(service, [entryOf(owner)]);
      service.pushToUser(owner.id, ImNotifyMessageSchema, { notice: { case: 'sync', value: value! } });
    }
  }
  const { sequence, sent_at } = entryOf(owners[0]!);
  return { messageId: sent.id, sequenceId: sequence, sentAt: nanoseconds(sent_at) };
}

/**
 * A stretch of numbered messages: those after `from`, or going back from it (itself included, or from the newest
 * when it is 0), which is how an app with a long gap catches up.
 */
export function syncStream(service: Service, owner: End, from: bigint, mode: SyncMode | undefined, reverse: boolean) {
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
  if (reverse) entries.reverse();
  return {
    syncMessages: entriesToRecords(service, entries),
    latestSequenceId: entries.at(-1)?.sequence ?? from,
    minSequenceInList: entries[0]?.sequence ?? from,
    maxSequenceId: max,
    loadMore: found.length > limit,
  };
}

export const maxSequence = ({ database }: Service, { type, id }: End): bigint =>
  database.get<{ max: bigint }>('SELECT coalesce(max(sequence), 0) AS max FROM message_stream WHERE kind = ? AND owner = ?', [type, id])!
    .max;

/** Marks what `sender` wrote to `reader` as read, up to a message, and tells the sender. */
export function markRead(service: Service, reader: bigint, sender: bigint, upTo: bigint): void {
  const read = service.database.run('UPDATE message SET read = 1 WHERE sender = ? AND receiver = ? AND id <= ? AND NOT read', [
    sender,
    reader,
    upTo,
  ]);
  if (read) service.pushToUser(sender, ImNotifyMessageSchema, { notice: { case: 'read', value: { target: reader, messageId: upTo } } });
}

const user = (id: bigint): End => ({ type: PeerType.USER, id });

export function routes(router: Router, service: Service) {
  router.rpc(Messenger.method.sendMessage, ({ receiver, payload, clientMessageId, clientTime }, context) => {
    const uid = callerOf(context);
    if (!payload?.content.case || receiver?.type !== PeerType.USER)
      throw refusal(Code.InvalidArgument, 'EMPTY_MESSAGE', 'There is nothing to send');
    if (!userInfosOf(service, [receiver.id]).length) throw refusal(Code.NotFound, 'USER_NOT_FOUND', 'This person is not here any more');
    if (blocks(service, receiver.id, uid)) throw refusal(Code.PermissionDenied, 'BLOCKED', 'This person doesn’t take messages from you');
    if (blocks(service, uid, receiver.id)) throw refusal(Code.FailedPrecondition, 'BLOCK', 'You have blocked this person');
    return sendMessage(service, { sender: user(uid), receiver: user(receiver.id), payload, clientId: clientMessageId, clientTime });
  });

  router.rpc(Messenger.method.sync, ({ sequenceId, mode, reverse }, context) =>
    syncStream(service, user(callerOf(context)), sequenceId, mode, reverse),
  );

  router.rpc(Messenger.method.getMaxImSequences, ({ conversations }, context) => {
    if (conversations.case === 'groups') return { seqs: [] };
    const peer = user(callerOf(context));
    return { seqs: [{ peer, sequence: maxSequence(service, peer) }] };
  });

  router.rpc(Messenger.method.read, ({ target, msgid }, context) => {
    markRead(service, callerOf(context), target, msgid);
    return {};
  });

  const addressOf = (kind: UploadKind, key: string) => {
    const url = downloadUrl(key);
    return kind === 'image'
      ? ({ url: { case: 'image', value: { base: url, tiny: url, large: url } } } as const)
      : ({ url: { case: 'simple', value: url } } as const);
  };
  router.rpc(Messenger.method.applyUploadFile, ({ file }) => {
    const { case: kind, value } = file?.file ?? {};
    if (!kind) throw refusal(Code.InvalidArgument, 'FILE_TYPE', 'There is no file');
    const { objectKey, uploadUrl, expiresAt } = uploadPlace(service, kind, value!.suffix);
    return { objectId: objectKey, uploadUrl, downloadUrl: addressOf(kind, objectKey), uploadExpire: BigInt(expiresAt) };
  });
  router.rpc(Messenger.method.refreshDownloadUrl, ({ objectId }) => ({
    objectId,
    downloadUrl: addressOf(objectId.split('/')[0] as UploadKind, objectId),
  }));
}
