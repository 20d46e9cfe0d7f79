import { create, fromBinary, type MessageInitShape, toBinary } from '@bufbuild/protobuf';
import type { Row, SqlValue } from '#core/database/database';
import { logError } from '#core/log';
import { currentUserId } from '#core/session';
import { type Payload, PayloadSchema, PeerShow } from '#proto/messenger/message_pb';
import type { SyncMessage } from '#proto/messenger/notify_pb';
import { type Peer, PeerType } from '#proto/messenger/peer_pb';
import { type ChatPeer, sessionIdOf } from './session';
import { writtenText } from './writtenText';

export const MessageStatus = { normal: 0, sending: 1, failed: 2, deleted: 3 } as const;
export type MessageStatus = (typeof MessageStatus)[keyof typeof MessageStatus];

/** Entries that only this device has: they stand among the messages, and nobody sent them. */
const noticeKinds = { tip: 10002 } as const;
export type NoticeKind = keyof typeof noticeKinds;

type ContentCase = NonNullable<Payload['content']['case']>;
/** What a message is, and so which card shows it. `unknown` is what a newer app has sent. */
export type MessageKind = ContentCase | NoticeKind | 'unknown';

type MessagePeer = Required<ChatPeer>;

/** One message of a conversation. It never changes: a new state is a new record with the same `key`. */
export interface ChatMessage {
  /** Stays the same from the first moment of sending on. */
  readonly key: string;
  readonly sessionId: string;
  readonly kind: MessageKind;
  readonly payload: Payload;
  /** What was really sent, when `payload` is only what its sender provided for apps that don't know it. */
  readonly unknownPayload?: Payload;
  readonly sender: MessagePeer;
  readonly receiver: MessagePeer;
  readonly status: MessageStatus;
  /** Milliseconds since 1970, by the server's clock once it has the message. */
  readonly time: number;
  readonly hasRead: boolean;
  /** The place in the stream of messages that the server keeps; 0n until it has the message. */
  readonly seqId: bigint;
  /** The server's id, which gives the order. A message that is only here has the id of the one it follows. */
  readonly serverId: bigint;
  readonly clientId: bigint;
  readonly clientTime: number;
  /** The server doesn't have it: it is on its way, has failed, or is a notice of this device. */
  readonly isLocal: boolean;
}

const { fields: contents } = PayloadSchema.oneofs.find(({ name }) => name === 'content')!;
const kindNumbers = new Map<string, number>([
  ...contents.map(({ localName }, place) => [localName, place] as const),
  ...Object.entries(noticeKinds),
]);
const noticeOf = new Map(Object.entries(noticeKinds).map(([kind, number]) => [BigInt(number), kind as NoticeKind]));
/** The number that stands for a kind in the database. */
export const kindNumber = (kind: MessageKind): number => kindNumbers.get(kind) ?? contents.length;

export const isMine = ({ sender }: Pick<ChatMessage, 'sender'>): boolean =>
  sender.type === PeerType.USER && sender.id !== 0n && sender.id === currentUserId.peek();
/** An instruction about other messages, which nobody reads itself */
export const isCommand = ({ kind }: Pick<ChatMessage, 'kind'>): boolean => kind === 'delete' || kind === 'updateMessages';
/** Who clears a conversation leaves this mark: nothing before it is shown. */
export const isHistoryMark = ({ payload: { content } }: ChatMessage): boolean =>
  content.case === 'delete' && content.value.target?.target.case === 'uid' && content.value.target.target.value !== 0n;

/** Some messages show on one side of a conversation only. */
export const isForMe = (message: ChatMessage): boolean =>
  message.payload.peerShowType !== (isMine(message) ? PeerShow.PEER_SHOW_RECEIVER : PeerShow.PEER_SHOW_SENDER);
export const isGroupMessage = ({ receiver }: ChatMessage): boolean => receiver.type === PeerType.GROUP;

/** The same for the copy on its way and the one that comes back from the server. */
const keyOf = (sender: bigint, clientId: bigint, clientTime: number, serverId: bigint) =>
  clientId > 0n ? `${sender}/${clientId}/${clientTime}` : `${serverId}`;

export function decodePayload(bytes: unknown): Payload | undefined {
  if (!(bytes instanceof Uint8Array) || !bytes.length) return undefined;
  try {
    return fromBinary(PayloadSchema, bytes);
  } catch (error) {
    logError('message_entity', 'a stored message can not be read', error);
    return undefined;
  }
}

function knownContent(sent = create(PayloadSchema), fallback?: Payload): Pick<ChatMessage, 'payload' | 'unknownPayload'> {
  return sent.content.case || !fallback?.content.case ? { payload: sent } : { payload: fallback, unknownPayload: sent };
}

const peerOf = (peer: Peer | undefined): MessagePeer => ({
  id: peer?.id ?? 0n,
  type: peer?.type ?? PeerType.UNDEFINED,
  name: peer?.name ?? '',
});

/** The conversation that a message belongs to: that of the group, or of the other side. */
function peerOfMessage(sender: MessagePeer, receiver: MessagePeer): MessagePeer {
  const isPersonal = ({ type }: MessagePeer) => type === PeerType.USER || type === PeerType.SYSTEM;
  if (isPersonal(sender) && isPersonal(receiver)) return sender.id && sender.id === currentUserId.peek() ? receiver : sender;
  return sender.type === PeerType.SYSTEM || sender.type === PeerType.GROUP ? sender : receiver;
}

const NANOSECONDS = 1_000_000n;

export function messageOfSync({ sequenceId, message }: SyncMessage): ChatMessage {
  const sender = peerOf(message?.sender);
  const receiver = peerOf(message?.receiver);
  const content = knownContent(message?.payload, message?.unsupportedVerPayload);
  const { payload } = content;
  const clientSendAt = message?.clientSendAt ?? 0n;
  const inNanoseconds = payload.content.case === 'groupSystemMessage' && clientSendAt > 1_660_000_000_000_000_000n;
  const clientTime = Number(inNanoseconds ? clientSendAt / NANOSECONDS : clientSendAt);
  const serverId = message?.messageId ?? 0n;
  const clientId = message?.clientMessageId ?? 0n;
  const kind = payload.content.case ?? 'unknown';
  return {
    key: keyOf(sender.id, clientId, clientTime, serverId),
    sessionId: sessionIdOf(peerOfMessage(sender, receiver)),
    kind,
    ...content,
    sender,
    receiver,
    status: message?.messageStatus ? MessageStatus.deleted : MessageStatus.normal,
    time: Number((message?.sentAt ?? 0n) / NANOSECONDS),
    hasRead: Boolean(message?.haveRead) || isMine({ sender }) || isCommand({ kind }),
    seqId: sequenceId,
    serverId,
    clientId,
    clientTime,
    isLocal: false,
  };
}

/** A message or notice that only this device has as yet. */
export function newLocalMessage(
  peer: ChatPeer,
  content: { payload?: MessageInitShape<typeof PayloadSchema>; notice?: NoticeKind; status?: MessageStatus },
  place: Pick<ChatMessage, 'sender' | 'serverId' | 'clientId'>,
): ChatMessage {
  const payload = create(PayloadSchema, content.payload);
  const clientTime = Date.now();
  return {
    ...place,
    key: keyOf(place.sender.id, place.clientId, clientTime, place.serverId),
    sessionId: sessionIdOf(peer),
    kind: content.notice ?? payload.content.case ?? 'unknown',
    payload,
    receiver: { name: '', ...peer },
    status: content.status ?? MessageStatus.normal,
    time: clientTime,
    clientTime,
    hasRead: true,
    seqId: 0n,
    isLocal: true,
  };
}

/** Reads a row of `messages` or, when `isLocal`, of `local_messages`. */
export function messageOfRow(row: Row, isLocal = false): ChatMessage {
  const whole = (column: string) => (typeof row[column] === 'bigint' ? row[column] : 0n);
  const text = (column: string) => (typeof row[column] === 'string' ? row[column] : '');
  const peer = (side: string) => ({ id: whole(`${side}_id`), type: Number(whole(`${side}_type`)), name: text(`${side}_name`) });
  const content = knownContent(decodePayload(row.payload_data), decodePayload(row.unsupported_ver_payload_data));
  const sender = peer('sender');
  const clientTime = Number(whole('client_time'));
  return {
    key: keyOf(sender.id, whole('client_id'), clientTime, whole('server_id')),
    sessionId: text('session_id'),
    kind: noticeOf.get(whole('type')) ?? content.payload.content.case ?? 'unknown',
    ...content,
    sender,
    receiver: peer('receiver'),
    status: Number(whole('status')) as MessageStatus,
    time: isLocal ? clientTime : Number(whole('server_time')),
    hasRead: isLocal || whole('has_read') !== 0n,
    seqId: whole('seq_id'),
    serverId: whole('server_id'),
    clientId: whole('client_id'),
    clientTime,
    isLocal,
  };
}

/** The row of `messages` or `local_messages` that keeps a message. */
export function rowOfMessage(message: ChatMessage): Record<string, SqlValue> {
  const { sender, receiver, payload, unknownPayload } = message;
  return {
    session_id: message.sessionId,
    seq_id: message.seqId,
    server_id: message.serverId,
    client_id: message.clientId,
    sender_id: sender.id,
    sender_name: sender.name,
    sender_type: sender.type,
    receiver_id: receiver.id,
    receiver_name: receiver.name,
    receiver_type: receiver.type,
    content: writtenText(payload) || null,
    type: kindNumber(unknownPayload ? 'unknown' : message.kind),
    payload_data: toBinary(PayloadSchema, unknownPayload ?? payload),
    unsupported_ver_payload_data: unknownPayload && toBinary(PayloadSchema, payload),
    client_time: message.clientTime,
    status: message.status,
    other_type: 0,
    ...(message.isLocal ? {} : { server_time: message.time, has_read: message.hasRead }),
  };
}

/**
 * The order of a conversation, oldest first. What is only here follows the message that was the newest when it was
 * written, in the order of writing.
 */
export function compareMessages(a: ChatMessage, b: ChatMessage): number {
  return Number(a.serverId - b.serverId) || Number(a.isLocal) - Number(b.isLocal) || Number(a.clientId - b.clientId);
}
