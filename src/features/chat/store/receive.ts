import { database, runDbSafely, type Statement } from '#core/database/database';
import { postEvent } from '#core/events';
import { getChatInfo, saveChatInfo, updateFromMessage } from './chats';
import { type ChatMessage, compareMessages, isMine } from './message';
import { deleteLocalCopy, insertMessage, messagesChanged } from './messageStore';

/** Takes over what the server has, however it came: by sync, as a push, or as the answer to sending. Twice does no harm. */
export async function storeMessages(messages: readonly ChatMessage[]): Promise<void> {
  if (!messages.length) return;
  const statements: Statement[] = messages.flatMap((message) =>
    isMine(message) && message.clientId ? [deleteLocalCopy(message), insertMessage(message)] : [insertMessage(message)],
  );
  await runDbSafely('MessageStore', () => database.transaction(statements));

  const chats = [...new Set(messages.map(({ sessionId }) => sessionId))].map((sessionId) => {
    const saved = messages.filter((message) => message.sessionId === sessionId);
    postEvent(messagesChanged, { sessionId, saved });
    return saved.filter(isListed).sort(compareMessages).reduce(updateFromMessage, getChatInfo(sessionId));
  });
  await saveChatInfo(...chats);
}

/** Commands are no content: they stand in no list. */
const isListed = ({ kind }: ChatMessage) => kind !== 'delete' && kind !== 'updateMessages' && kind !== 'notShowMessage';
