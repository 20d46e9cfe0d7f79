import { database, type Row, runDbSafely, type Statement } from '#core/database/database';
import { type ChatMessage, isHistoryMark, kindNumber, messageOfRow } from './message';

/** The mark up to which each conversation was deleted. Whenever older messages are fetched, they stay away. */
const marks = new Map<string, bigint>();

/** What a mark takes off this device. */
export const clearBefore = ({ sessionId, serverId, seqId }: ChatMessage): Statement => ({
  sql: 'DELETE FROM messages WHERE session_id = ?1 AND server_id <= ?2 AND seq_id != ?3',
  values: [sessionId, serverId, seqId],
});

export function noteMarks(messages: readonly ChatMessage[]): void {
  for (const { sessionId, serverId } of messages.filter(isHistoryMark))
    if (serverId > (marks.get(sessionId) ?? 0n)) marks.set(sessionId, serverId);
}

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

export const forgetMarks = (): void => marks.clear();
