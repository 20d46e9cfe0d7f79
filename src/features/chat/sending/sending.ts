import type { MessageInitShape } from '@bufbuild/protobuf';
import { defineEvent, postEvent } from '#core/events';
import { logInfo } from '#core/log';
import { unaryCall } from '#core/rpc';
import { currentUserId } from '#core/session';
import type { PayloadSchema } from '#proto/messenger/message_pb';
import { Messenger, type SendMessageSource } from '#proto/messenger/messenger_pb';
import { PeerType } from '#proto/messenger/peer_pb';
import { getChatInfo, saveChatInfo, updateFromMessage } from '../store/chats';
import { type ChatMessage, MessageStatus, newLocalMessage } from '../store/message';
import { loadUnsent, saveMessage } from '../store/messageStore';
import { storeMessages } from '../store/receive';
import { type ChatPeer, peerOfSession, sessionIdOf } from '../store/session';
import { nextClientId } from './clientIds';

export interface SendOptions {
  /** Where the conversation began, for the service's own limits */
  source?: SendMessageSource;
}

/** A message has not arrived. Whoever has a screen says why. */
export const sendFailed = defineEvent<{ message: ChatMessage; error: unknown }>('sendFailed');

/** The end of what is on its way to each peer: a message leaves when the one before it has arrived, or failed. */
const queues = new Map<string, Promise<unknown>>();

/**
 * Sends a message: `await sendMessage(userPeer(7n), { content: { case: 'textMessage', value: { content: 'Hi' } } })`.
 * It shows at once, and its status tells how it goes. Gives whether it has arrived.
 */
export async function sendMessage(
  peer: ChatPeer,
  payload: MessageInitShape<typeof PayloadSchema>,
  options: SendOptions = {},
): Promise<boolean> {
  const sessionId = sessionIdOf(peer);
  const chat = getChatInfo(sessionId);
  const message = newLocalMessage(
    { ...peer, name: peer.name || chat.title },
    { payload, status: MessageStatus.sending },
    {
      sender: { id: currentUserId.peek(), type: PeerType.USER, name: '' },
      serverId: chat.serverMsgId,
      clientId: await nextClientId(),
    },
  );
  await Promise.all([saveMessage(message), saveChatInfo(updateFromMessage(getChatInfo(sessionId), message))]);
  return enqueue(message, options);
}

/** Tries a failed message again. It stays the same one, so that it can't arrive twice. */
export async function resendMessage(message: ChatMessage): Promise<boolean> {
  logInfo('ChatManager', `resend ${message.key}`);
  const sending = { ...message, status: MessageStatus.sending };
  await saveMessage(sending);
  return enqueue(sending, {});
}

/** Goes on with what was on its way when the app was closed. */
export async function resumeSending(): Promise<void> {
  for (const message of await loadUnsent()) void enqueue(message, {});
}

function enqueue(message: ChatMessage, options: SendOptions): Promise<boolean> {
  const before = queues.get(message.sessionId) ?? Promise.resolve();
  const sent = before.then(() => deliver(message, options));
  queues.set(message.sessionId, sent);
  return sent;
}

async function deliver(message: ChatMessage, { source }: SendOptions): Promise<boolean> {
  const { id, type } = peerOfSession(message.sessionId);
  try {
    const { messageId, sentAt, sequenceId } = await unaryCall(Messenger.method.sendMessage, {
      receiver: { id, type },
      payload: message.payload,
      clientMessageId: message.clientId,
      clientTime: BigInt(message.clientTime),
      source,
    });
    const time = Number(sentAt / 1_000_000n);
    await storeMessages([{ ...message, seqId: sequenceId, serverId: messageId, time, status: MessageStatus.normal, isLocal: false }]);
    return true;
  } catch (error) {
    const failed = { ...message, status: MessageStatus.failed };
    await Promise.all([saveMessage(failed), saveChatInfo(updateFromMessage(getChatInfo(message.sessionId), failed))]);
    postEvent(sendFailed, { message: failed, error });
    return false;
  }
}
