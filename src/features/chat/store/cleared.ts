import { database, type Row, runDbSafely, type Statement } from '#core/database/database';
import { type ChatMessage, isHistoryMark, kindNumber, MessageStatus, messageOfRow } from './message';

/** The mark up to which each conversation was deleted. Whenever older messages are fetched, they stay away. */
const marks = new Map<string, bigint>();

/** Single messages that were deleted since the start. What the service said of them before may still be on its way. */
const deleted = new Set<string>();
const idOf = ({ sessionId, serverId }: ChatMessage) => `${sessionId} ${serverId}`;

/** What a mark takes off this device. */
export const clearBefore = ({ sessionId, serverId, seqId }: ChatMessage): Statement => ({
  sql: 'DELETE FROM messages WHERE session_id = ?1 AND server_id <= ?2 AND seq_id != ?3',
  values: [sessionId, serverId, seqId],
});

export function noteMarks(messages: readonly ChatMessage[]): void {
  for (const { sessionId, serverId } of messages.filter(isHistoryMark))
    if (serverId > (marks.get(sessionId) ?? 0n)) marks.set(sessionId, serverId);
  for (const message of messages) if (message.status === MessageStatus.deleted) deleted.add(idOf(message));
}

/** A message as it is here: late news of one that was deleted brings nothing back. */
export const staysDeleted = (message: ChatMessage): ChatMessage =>
  !message.isLocal && deleted.has(idOf(message)) ? { ...message, status: MessageStatus.deleted } : message;

/** Whether a message was deleted with its conversation. */
export const isCleared = (message: ChatMessage): boolean =>
  !message.isLocal && !isHistoryMark(message) && message.serverId <= (marks.get(message.sessionId) ?? 0n);

export async function loadMarks(): Promise<void> {
  const sql = `SELECT * FROM messages WHERE type = ${kindNumber('delete')}`;
  const found = (await runDbSafely('MessageStore', () => database.all<Row>(sql), [])).map((row) => messageOfRow(row)).filter(isHistoryMark);
  noteMarks(found);
  // Earlier versions left the messages there.
  if (found.length) await runDbSafely('MessageStore', () => database.transaction(found.map(clearBefore)));
}

export function forgetMarks(): void {
  marks.clear();
  deleted.clear();
}
