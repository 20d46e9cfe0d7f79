import { database, runDbSafely } from '#core/database/database';
import { postEvent } from '#core/events';
import { logInfo } from '#core/log';
import { unaryCall } from '#core/rpc';
import { Messenger } from '#proto/messenger/messenger_pb';
import { PeerType } from '#proto/messenger/peer_pb';
import { type ChatInfo, removeChat } from '../store/chats';
import { loadLocalMessages, messagesChanged } from '../store/messageStore';
import { markChatRead } from '../store/reading';
import { kindOf, peerIdOf, receivedGreetings } from './chatList';

/**
 * Takes a chat out of the list, and its messages off this device; those with one person off all devices of the one who
 * deletes. The others keep them.
 */
export async function deleteConversation(chat: ChatInfo): Promise<void> {
  const { sessionId, serverMsgId } = chat;
  logInfo('ChatListModel', `deleteSessionById ${sessionId}`);
  const target = { case: 'uid', value: peerIdOf(chat) } as const;
  if (kindOf(chat) === PeerType.USER) await unaryCall(Messenger.method.deleteMessage, { target: { target } }, { silent: true });
  await markChatRead(sessionId, serverMsgId);
  // What still waits for the network isn't sent any more.
  const waiting = await loadLocalMessages(sessionId, 0n, 2n ** 63n - 1n);
  postEvent(messagesChanged, { sessionId, removed: waiting.map(({ key }) => key) });
  await runDbSafely('ChatListModel', () =>
    database.transaction(
      ['messages', 'local_messages'].map((table) => ({ sql: `DELETE FROM ${table} WHERE session_id = ?1`, values: [sessionId] })),
    ),
  );
  await removeChat(sessionId);
}

/** Nobody who greeted the person waits to be read any more. */
export async function markAllGreetingsRead(): Promise<void> {
  for (const { sessionId, serverMsgId, unreadCount } of receivedGreetings.peek())
    if (unreadCount) await markChatRead(sessionId, serverMsgId);
}
