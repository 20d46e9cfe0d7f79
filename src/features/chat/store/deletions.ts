import { database, type Row, runDbSafely, type Statement } from '#core/database/database';
import { MessageStatus as QuoteStatus } from '#proto/messenger/message_pb';
import { type ChatMessage, isCommand, isGroupMessage, isHistoryMark, kindNumber, MessageStatus, messageOfRow } from './message';
import { wasDeleted } from './messageStore';
import { groupPeer, sessionIdOf } from './session';

// What was deleted stays away, whatever was said of it before and is still on its way.

/** The mark up to which each conversation was deleted */
const marks = new Map<string, bigint>();
/** Single messages that were deleted since the start, and how */
const deleted = new Map<string, QuoteStatus>();
const idOf = (sessionId: string, serverId: bigint) => `${sessionId} ${serverId}`;

/** The message that a command takes out of sight, if it is such a command. */
export function deletedMessageId({ payload: { content } }: ChatMessage): bigint | undefined {
  const target = content.case === 'delete' ? content.value.target?.target : undefined;
  if (target?.case === 'msgId') return target.value || undefined;
  return target?.case === 'groupMsg' ? target.value.msgId || undefined : undefined;
}

/** Which message a command takes out of sight, and how its quotes tell of that. */
export function deletionBy(command: ChatMessage) {
  const serverId = deletedMessageId(command);
  if (!serverId) return undefined;
  const { content } = command.payload;
  const target = content.case === 'delete' ? content.value.target?.target : undefined;
  const groupId = target?.case === 'groupMsg' ? target.value.groupId : undefined;
  // Who takes a message of a group back tells the group. Who deletes one for themselves tells their own devices alone.
  const isWithdrawal = groupId !== undefined && isGroupMessage(command);
  return {
    serverId,
    sessionId: groupId ? sessionIdOf(groupPeer(groupId)) : command.sessionId,
    status: isWithdrawal ? QuoteStatus.MESSAGE_STATUS_WITHDRAW : QuoteStatus.MESSAGE_STATUS_DELETE,
  };
}

/** Remembers what these messages tell of deletions. */
export function noteDeletions(messages: readonly ChatMessage[]): void {
  for (const message of messages) {
    const { sessionId, serverId, status } = message;
    const deletion = deletionBy(message);
    if (isHistoryMark(message)) {
      if (serverId > (marks.get(sessionId) ?? 0n)) marks.set(sessionId, serverId);
    } else if (deletion) deleted.set(idOf(deletion.sessionId, deletion.serverId), deletion.status);
    else if (status === MessageStatus.deleted && !deleted.has(idOf(sessionId, serverId)))
      deleted.set(idOf(sessionId, serverId), QuoteStatus.MESSAGE_STATUS_DELETE);
  }
}

/** Whether a message was deleted with its conversation. */
export const isCleared = (message: ChatMessage): boolean =>
  !message.isLocal && !isHistoryMark(message) && message.serverId <= (marks.get(message.sessionId) ?? 0n);

/** A message as it may be shown now: deleted, or without the quote of one that was. */
export function asDeleted(message: ChatMessage): ChatMessage {
  const { sessionId, serverId } = message;
  if (isCommand(message)) return message;
  if (deleted.has(idOf(sessionId, serverId))) return { ...message, status: MessageStatus.deleted };
  const quoted = quotedBy(message);
  const status = quoted && deleted.get(idOf(sessionId, quoted));
  return status ? withQuoteGone(message, status) : message;
}

/** The same for a quote of what was deleted before this start. */
export async function hideDeletedQuote(message: ChatMessage): Promise<ChatMessage> {
  const quoted = quotedBy(message);
  const isGone = quoted && (await wasDeleted(message.sessionId, quoted));
  return isGone ? withQuoteGone(message, QuoteStatus.MESSAGE_STATUS_DELETE) : message;
}

const quotedBy = ({ payload: { content } }: ChatMessage): bigint | undefined =>
  content.case === 'replyMessage' ? content.value.originMessage?.messageId : undefined;

/** An answer keeps a copy of what it answers; when that is taken back, the copy goes too. */
export function withQuoteGone(reply: ChatMessage, messageStatus: QuoteStatus): ChatMessage {
  const { content } = reply.payload;
  if (content.case !== 'replyMessage' || !content.value.originMessage || content.value.originMessage.messageStatus) return reply;
  const originMessage = { ...content.value.originMessage, payload: undefined, messageStatus };
  const quoting = { case: 'replyMessage', value: { ...content.value, originMessage } } as const;
  return { ...reply, payload: { ...reply.payload, content: quoting } };
}

/** What the mark of a deleted conversation takes off this device. */
export const clearBefore = ({ sessionId, serverId, seqId }: ChatMessage): Statement => ({
  sql: 'DELETE FROM messages WHERE session_id = ?1 AND server_id <= ?2 AND seq_id != ?3',
  values: [sessionId, serverId, seqId],
});

export async function loadMarks(): Promise<void> {
  const sql = `SELECT * FROM messages WHERE type = ${kindNumber('delete')}`;
  const found = (await runDbSafely('MessageStore', () => database.all<Row>(sql), [])).map((row) => messageOfRow(row)).filter(isHistoryMark);
  noteDeletions(found);
  // Earlier versions left the messages there.
  if (found.length) await runDbSafely('MessageStore', () => database.transaction(found.map(clearBefore)));
}

export function forgetDeletions(): void {
  marks.clear();
  deleted.clear();
}
