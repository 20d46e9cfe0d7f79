import { database, runDbSafely, type Statement } from '#core/database/database';
import { postEvent } from '#core/events';
import {
  GroupClubMessageGroupMessageType as ClubNotice,
  GroupSystemMessageGroupMessageType as GroupNotice,
} from '#proto/messenger/notices_pb';
import { getChatInfo, removeChat, saveChatInfo } from './chats';
import { obey } from './commands';
import { asDeleted, clearBefore, hideDeletedQuote, isCleared, noteDeletions } from './deletions';
import { type ChatMessage, compareMessages, isCommand, isForMe, isHistoryMark, isMine, MessageStatus, messageOfRow } from './message';
import {
  countMentions,
  countUnread,
  deleteLocalCopy,
  followArrived,
  insertMessage,
  loadLocalMessages,
  loadOlderThan,
  messagesChanged,
  noteNewest,
} from './messageStore';
import { updateFromMessage } from './updateFromMessage';
import { countsAsUnread, tellsOfRemoval } from './visibility';

/**
 * Takes over what the server has, however it came: by sync, as a push, or as the answer to sending. Twice does no harm.
 * When the device can't write, they are shown all the same, and the answer is false: they have to be fetched again.
 */
export async function storeMessages(arrived: readonly ChatMessage[]): Promise<boolean> {
  noteDeletions(arrived);
  const kept = arrived.filter((message) => !isCleared(message));
  if (!kept.length) return true;
  const quoting = kept.some(({ kind }) => kind === 'replyMessage') ? await Promise.all(kept.map(hideDeletedQuote)) : kept;
  const messages = quoting.map(asDeleted);
  noteNewest(messages);
  const outcomes = await runDbSafely('MessageStore', () => database.transaction(messages.flatMap(takeOver)));
  const moved = (outcomes ?? []).flatMap(({ rows }) => rows.map((row) => messageOfRow(row, true)));

  for (const sessionId of new Set(messages.map((message) => message.sessionId))) {
    const received = messages.filter((message) => message.sessionId === sessionId).sort(compareMessages);
    const obeyed = (await Promise.all(received.filter(isCommand).map(obey))).flat();
    const changed = obeyed.filter((message) => message.sessionId === sessionId);
    await storeMessages(obeyed.filter((message) => message.sessionId !== sessionId));
    if (changed.length) await runDbSafely('MessageStore', () => database.transaction(changed.map(insertMessage)));
    const later = moved.filter((message) => message.sessionId === sessionId);
    postEvent(messagesChanged, { sessionId, saved: [...received, ...changed, ...later] });

    // News about old messages: what is the latest one, and what is unread, is counted afresh.
    const { serverMsgId, unreadCount } = getChatInfo(sessionId);
    const isNews = (message: ChatMessage) => {
      if (message.status === MessageStatus.deleted) return message.serverId === serverMsgId;
      return countsAsUnread(message) ? message.serverId <= serverMsgId : unreadCount > 0 && message.hasRead && !isMine(message);
    };
    if (received.some((message) => isCommand(message) || isNews(message))) await refreshChat(sessionId);
    else await saveChatInfo(received.filter(canUpdateChat).reduce(updateFromMessage, getChatInfo(sessionId)));
  }
  return outcomes !== undefined;
}

function takeOver(message: ChatMessage): Statement[] {
  const { sessionId, serverId, seqId } = message;
  // It may come a second time, by an answer that was on its way while the person read it.
  const isUnread = countsAsUnread(message) && serverId > getChatInfo(sessionId).lastReadMsgId;
  const older = 'DELETE FROM messages WHERE session_id = ?1 AND server_id = ?2 AND seq_id < ?3';
  const readBefore = 'UPDATE messages SET has_read = 1 WHERE session_id = ?1 AND server_id <= ?2 AND has_read = 0';
  return [
    ...(isMine(message) && message.clientId ? [deleteLocalCopy(message), followArrived(message)] : []),
    { sql: older, values: [sessionId, serverId, seqId] },
    ...(isHistoryMark(message) ? [clearBefore(message)] : []),
    insertMessage({ ...message, hasRead: !isUnread }),
    // Read on another device: then all before it is read too.
    ...(message.hasRead && !isMine(message) && !isCommand(message) ? [{ sql: readBefore, values: [sessionId, serverId] }] : []),
  ];
}

/** Finds a chat's latest message and its number of unread ones in what is stored. */
export async function refreshChat(sessionId: string): Promise<void> {
  const [latest, unsent, unreadCount, atUnreadCount] = await Promise.all([
    loadOlderThan(sessionId, undefined, 30),
    loadLocalMessages(sessionId, 0n, 2n ** 63n - 1n),
    countUnread(sessionId),
    countMentions(sessionId),
  ]);
  const message = [...latest, ...unsent].sort(compareMessages).findLast(canUpdateChat);
  const known = getChatInfo(sessionId);
  // What somebody has begun to write stays in the list.
  if (!message && !known.draft) return removeChat(sessionId);
  const chat = message
    ? updateFromMessage({ ...known, serverMsgId: message.serverId }, message)
    : { ...known, payload: undefined, lastText: '', status: MessageStatus.normal, msgCount: 0 };
  await saveChatInfo({ ...chat, unreadCount, atUnreadCount });
}

/** Whether the list of chats may show a message as the latest one. */
function canUpdateChat(message: ChatMessage): boolean {
  const { payload, kind, sender, receiver } = message;
  const { content } = payload;
  if (message.status === MessageStatus.deleted || isCommand(message)) return false;
  if (kind === 'tip' || kind === 'welcomeMessage' || kind === 'newMemberMessage') return false;
  if (isMine(message) && kind === 'tapWantedMessage') return false;
  if (content.case === 'groupClubMessage') return content.value.groupMessageType === ClubNotice.MESSAGE_CLUB_GIFT;
  if (content.case === 'groupSystemMessage') {
    const told = [GroupNotice.MESSAGE_CREATE, GroupNotice.MESSAGE_JOIN, GroupNotice.MESSAGE_INVITE, GroupNotice.MESSAGE_DELETE];
    return told.includes(content.value.groupMessageType) || tellsOfRemoval(payload);
  }
  return isForMe(message) && !(isMine(message) && receiver.id === sender.id);
}
