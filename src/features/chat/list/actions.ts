import { logInfo } from '#core/log';
import { unaryCall } from '#core/rpc';
import { currentUserId } from '#core/session';
import { Messenger } from '#proto/messenger/messenger_pb';
import { PeerType } from '#proto/messenger/peer_pb';
import { removeMessage } from '../sending/sending';
import { type ChatInfo, removeChat } from '../store/chats';
import { newLocalMessage } from '../store/message';
import { loadLocalMessages, loadOlderThan, newestIdOf } from '../store/messageStore';
import { markChatRead } from '../store/reading';
import { storeMessages } from '../store/receive';
import { peerOfSession } from '../store/session';
import { kindOf, peerIdOf, receivedGreetings } from './chatList';

/**
 * Takes a chat out of the list, and its messages off this device; those with one person off all devices of the one who
 * deletes. The others keep them.
 */
export async function deleteConversation(chat: ChatInfo): Promise<void> {
  const { sessionId, serverMsgId } = chat;
  logInfo('ChatListModel', `deleteSessionById ${sessionId}`);
  const target = { case: 'uid', value: peerIdOf(chat) } as const;
  const isPrivate = kindOf(chat) === PeerType.USER;
  const deleting = isPrivate && (await unaryCall(Messenger.method.deleteMessage, { target: { target } }, { silent: true }));
  await markChatRead(sessionId, serverMsgId);
  // What still waits for the network isn't sent any more.
  await Promise.all((await loadLocalMessages(sessionId, 0n, 2n ** 63n - 1n)).map(removeMessage));
  // A group's mark is here alone: its place is that of the newest message, which nobody may have looked at since the start.
  await loadOlderThan(sessionId, undefined, 1);
  const { messageId, seqId } = deleting || { messageId: newestIdOf(sessionId), seqId: 0n };
  const sender = { id: currentUserId.peek(), type: PeerType.USER, name: '' };
  const payload = { content: { case: 'delete', value: { target: { target } } } } as const;
  const mark = newLocalMessage(peerOfSession(sessionId), { payload }, { sender, serverId: messageId, clientId: 0n });
  await storeMessages([{ ...mark, seqId, isLocal: false }]);
  await removeChat(sessionId);
}

/** Nobody who greeted the person waits to be read any more. */
export async function markAllGreetingsRead(): Promise<void> {
  for (const { sessionId, serverMsgId, unreadCount } of receivedGreetings.peek())
    if (unreadCount) await markChatRead(sessionId, serverMsgId);
}
