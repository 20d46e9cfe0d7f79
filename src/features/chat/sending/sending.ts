import type { MessageInitShape } from '@bufbuild/protobuf';
import { defineEvent, postEvent } from '#core/events';
import { logInfo } from '#core/log';
import { unaryCall } from '#core/rpc';
import type { Scope } from '#core/scope';
import { currentUserId, sessionScope } from '#core/session';
import { Group } from '#proto/group/group_pb';
import type { Payload, PayloadSchema } from '#proto/messenger/message_pb';
import { Messenger, SendMessageSource } from '#proto/messenger/messenger_pb';
import { PeerType } from '#proto/messenger/peer_pb';
import { ChattingType, getChatInfo, saveChatInfo } from '../store/chats';
import { type ChatMessage, MessageStatus, newLocalMessage } from '../store/message';
import { deleteLocalMessage, loadUnsent, newestIdOf, saveMessage } from '../store/messageStore';
import { refreshChat, storeMessages } from '../store/receive';
import { type ChatPeer, peerOfSession, sessionIdOf } from '../store/session';
import { updateFromMessage } from '../store/updateFromMessage';
import { nextClientId } from './clientIds';
import { followUnsent, insist } from './onItsWay';
import { forgetFiles, uploadFiles } from './uploads';

export interface SendOptions {
  /** Where the conversation began, for the service's own limits */
  source?: SendMessageSource;
}

/** A message has not arrived. Whoever has a screen says why. */
export const sendFailed = defineEvent<{ message: ChatMessage; error: unknown }>('sendFailed');

/** The end of what is on its way to each peer: a message leaves when the one before it has arrived, or failed. */
const queues = new Map<string, Promise<unknown>>();
/** What is on its way, by key */
const queued = new Map<string, Promise<boolean>>();
/** What is being written down here before it leaves */
const written = new Set<Promise<boolean>>();

/**
 * Sends a message: `await sendMessage(userPeer(7n), { content: { case: 'textMessage', value: { content: 'Hi' } } })`.
 * It shows at once, and its status tells how it goes. Gives whether it has arrived.
 */
export function sendMessage(peer: ChatPeer, payload: MessageInitShape<typeof PayloadSchema>, options: SendOptions = {}): Promise<boolean> {
  const sent = writeDown(peer, payload, options).finally(() => written.delete(sent));
  written.add(sent);
  return sent;
}

async function writeDown(peer: ChatPeer, payload: MessageInitShape<typeof PayloadSchema>, options: SendOptions): Promise<boolean> {
  const sessionId = sessionIdOf(peer);
  const [session, sender] = [sessionScope(), { id: currentUserId.peek(), type: PeerType.USER, name: '' }];
  const clientId = await nextClientId();
  const known = getChatInfo(sessionId);
  const newest = newestIdOf(sessionId);
  const message = newLocalMessage(
    { ...peer, name: peer.name || known.title },
    { payload, status: MessageStatus.sending },
    {
      sender,
      serverId: newest > known.serverMsgId ? newest : known.serverMsgId,
      clientId,
    },
  );
  const isGreeting = options.source === SendMessageSource.SAY_HI && !known.msgCount;
  const before = isGreeting ? { ...known, chattingType: ChattingType.greeting } : known;
  await Promise.all([saveMessage(message), saveChatInfo(updateFromMessage(before, message))]);
  return enqueue(message, options, session);
}

/** Tries a failed message again. It stays the same one, so that it can't arrive twice. */
export async function resendMessage(message: ChatMessage): Promise<boolean> {
  logInfo('ChatManager', `resend ${message.key}`);
  const sending = { ...message, status: MessageStatus.sending };
  await saveMessage(sending);
  await refreshChat(sending.sessionId);
  return enqueue(sending);
}

/** Goes on with what was on its way when the app was closed. */
export async function resumeSending(): Promise<void> {
  for (const message of await loadUnsent()) void enqueue(message);
}

/** Whether messages are on their way, or wait for a network. */
export const isAnythingUnsent = (): boolean => queued.size + written.size > 0;

/** Completes when nothing is on its way any more, for who is about to sign out. */
export const allSent = (): Promise<unknown> => Promise.allSettled([...written, ...queued.values()]);

function enqueue(message: ChatMessage, options: SendOptions = {}, session = sessionScope()): Promise<boolean> {
  const known = queued.get(message.key);
  if (known) return known;
  const before = queues.get(message.sessionId) ?? Promise.resolve();
  const way = session.child(`message ${message.key}`);
  const latest = followUnsent(message, way);
  // Files go up while those before are still on their way.
  const uploading = upload(message);
  uploading.catch(() => {});
  const sent = before.then(() => deliver(latest, uploading, options, way)).finally(way.end);
  queued.set(message.key, sent);
  way.own(() => void queued.delete(message.key));
  queues.set(message.sessionId, sent);
  return sent;
}

const upload = ({ sessionId, payload }: ChatMessage): Promise<Payload> => uploadFiles(peerOfSession(sessionId), payload);

async function deliver(
  latest: () => ChatMessage | undefined,
  uploading: Promise<Payload> | undefined,
  { source }: SendOptions,
  way: Scope,
): Promise<boolean> {
  async function send() {
    const message = latest();
    if (!message?.isLocal || way.ended) return;
    const first = uploading;
    uploading = undefined;
    const payload = await (first ?? upload(message));
    const current = latest();
    if (current && payload !== message.payload) {
      await saveMessage({ ...current, payload }); // so that it need not be uploaded again
      void forgetFiles(message.payload);
    }
    const { id, type } = peerOfSession(message.sessionId);
    if (type === PeerType.GROUP) await groupInterval();
    // Deleted meanwhile, or somebody else has signed in: then it goes on when its writer is back.
    if (way.ended || !latest()) return;
    const {
      messageId,
      sentAt,
      sequenceId,
      payload: completed = payload,
    } = await unaryCall(Messenger.method.sendMessage, {
      receiver: { id, type },
      payload,
      clientMessageId: message.clientId,
      clientTime: BigInt(message.clientTime),
      source,
    });
    if (way.ended) return;
    const time = Number(sentAt / 1_000_000n);
    await storeMessages([
      { ...message, payload: completed, seqId: sequenceId, serverId: messageId, time, status: MessageStatus.normal, isLocal: false },
    ]);
  }
  try {
    await insist(send, way);
  } catch (error) {
    const message = latest();
    // Signed out, deleted, or it did arrive and only the answer was lost.
    if (way.ended || !message?.isLocal) return !way.ended && message !== undefined;
    const failed = { ...message, status: MessageStatus.failed };
    await Promise.all([saveMessage(failed), saveChatInfo(updateFromMessage(getChatInfo(message.sessionId), failed))]);
    postEvent(sendFailed, { message: failed, error });
    return false;
  }
  return latest()?.isLocal === false;
}

const GROUP_INTERVAL = 101;
let lastToGroup = 0;

/** The service takes messages for groups only so fast. */
async function groupInterval(): Promise<void> {
  const wait = lastToGroup + GROUP_INTERVAL - Date.now();
  lastToGroup = Math.max(Date.now(), lastToGroup + GROUP_INTERVAL);
  if (wait > 0) await new Promise((resolve) => setTimeout(resolve, wait));
}

/** Deletes a message from this person's view, on all their devices. One that has not arrived is only here. */
export async function removeMessage(message: ChatMessage): Promise<void> {
  if (message.isLocal) {
    await deleteLocalMessage(message);
    await refreshChat(message.sessionId);
    await forgetFiles(message.payload);
    return;
  }
  await unaryCall(Messenger.method.deleteMessage, { target: { target: { case: 'msgId', value: message.serverId } } });
  await storeMessages([{ ...message, status: MessageStatus.deleted }]);
}

/** Takes a message of a group back, for everybody. */
export async function deleteGroupMessage(message: ChatMessage): Promise<void> {
  const { serverId: msgId, seqId: deleteMsgSeq, receiver } = message;
  await unaryCall(Group.method.deleteGroupMessage, { msgId, deleteMsgSeq, groupId: receiver.id });
  await storeMessages([{ ...message, status: MessageStatus.deleted }]);
}
