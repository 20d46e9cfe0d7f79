import { database, insertRow, type Row, runDbSafely, type SqlValue, type Statement } from '#core/database/database';
import { defineEvent, postEvent } from '#core/events';
import { mentionsMe } from './mentions';
import { type ChatMessage, kindNumber, type MessageKind, messageOfRow, rowOfMessage } from './message';

const tag = 'MessageStore';

/** What has changed in the stored messages. Open conversations and the list of chats follow it. */
export interface MessageChange {
  readonly sessionId: string;
  /** New messages, and new states of known ones */
  readonly saved?: readonly ChatMessage[];
  /** Keys of those that are gone */
  readonly removed?: readonly string[];
}
export const messagesChanged = defineEvent<MessageChange>('messagesChanged');

const newest = new Map<string, bigint>();
/** The newest message of a conversation that this device has seen. What is written now comes after it. */
export const newestIdOf = (sessionId: string): bigint => newest.get(sessionId) ?? 0n;

export function noteNewest(messages: readonly ChatMessage[]): void {
  for (const { sessionId, serverId } of messages) if (serverId > newestIdOf(sessionId)) newest.set(sessionId, serverId);
}

export const forgetNewest = (): void => newest.clear();

/** Whoever deletes messages one by one leaves as many commands, which would fill whole pages. */
const readable = `status != 3 AND type NOT IN (${kindNumber('delete')}, ${kindNumber('updateMessages')})`;

async function load(condition: string, values: readonly SqlValue[]): Promise<ChatMessage[]> {
  const find = () => database.all<Row>(`SELECT * FROM messages WHERE session_id = ?1 AND ${readable} AND ${condition}`, values);
  const found = (await runDbSafely(tag, find, [])).map((row) => messageOfRow(row));
  noteNewest(found);
  return found;
}

/** Up to `limit` messages before a server id, oldest first. */
export async function loadOlderThan(sessionId: string, before: bigint | undefined, limit: number): Promise<ChatMessage[]> {
  const condition = `server_id < ?2 ORDER BY server_id DESC LIMIT ?3`;
  return (await load(condition, [sessionId, before ?? 2n ** 63n - 1n, limit])).reverse();
}

/** Up to `limit` messages after a server id, oldest first. */
export const loadNewerThan = (sessionId: string, after: bigint, limit: number): Promise<ChatMessage[]> =>
  load('server_id > ?2 ORDER BY server_id LIMIT ?3', [sessionId, after, limit]);

export async function loadByServerId(sessionId: string, serverId: bigint): Promise<ChatMessage | undefined> {
  return (await load('server_id = ?2', [sessionId, serverId]))[0];
}

/** Whether this person has deleted a message, or its writer has taken it back. */
export async function wasDeleted(sessionId: string, serverId: bigint): Promise<boolean> {
  const sql = 'SELECT 1 FROM messages WHERE session_id = ?1 AND server_id = ?2 AND status = 3';
  return (await runDbSafely(tag, () => database.all<Row>(sql, [sessionId, serverId]), [])).length > 0;
}

/** Up to `limit` messages of one kind before a server id, the newest first. */
export const loadOfKind = (sessionId: string, kind: MessageKind, before = 2n ** 63n - 1n, limit = 20): Promise<ChatMessage[]> =>
  load('type = ?2 AND server_id < ?3 ORDER BY server_id DESC LIMIT ?4', [sessionId, kindNumber(kind), before, limit]);

/** The answers to a message. Each is stored with a copy of what it answers. */
export async function loadReplies(sessionId: string, serverId: bigint): Promise<ChatMessage[]> {
  const later = await load('server_id > ?2 AND type = ?3', [sessionId, serverId, kindNumber('replyMessage')]);
  return later.filter(({ payload: { content } }) => content.case === 'replyMessage' && content.value.originMessage?.messageId === serverId);
}

/** The kinds of message in which somebody can be mentioned */
const mentioning = ['atMessage', 'replyMessage', 'linkContentMessage'] as const;

/** How many unread messages mention the person. */
export async function countMentions(sessionId: string): Promise<number> {
  const unread = await load(`has_read = 0 AND type IN (${mentioning.map(kindNumber)}) LIMIT 1000`, [sessionId]);
  return unread.filter(mentionsMe).length;
}

/** The unread messages, oldest first. Nobody counts beyond a thousand. */
export const loadUnread = (sessionId: string): Promise<ChatMessage[]> => load('has_read = 0 ORDER BY server_id LIMIT 1000', [sessionId]);

export async function countUnread(sessionId: string): Promise<number> {
  const sql = 'SELECT count(DISTINCT server_id) AS unread FROM messages WHERE session_id = ?1 AND has_read = 0 AND status != 3';
  const [row] = await runDbSafely(tag, () => database.all<{ unread: bigint }>(sql, [sessionId]), []);
  return Number(row?.unread ?? 0n);
}

/** What only this device has between two server ids: messages on their way, failed ones, notices. */
export async function loadLocalMessages(sessionId: string, from: bigint, to: bigint): Promise<ChatMessage[]> {
  const sql = 'SELECT * FROM local_messages WHERE session_id = ?1 AND server_id BETWEEN ?2 AND ?3 ORDER BY client_id';
  return (await runDbSafely(tag, () => database.all<Row>(sql, [sessionId, from, to]), [])).map((row) => messageOfRow(row, true));
}

export async function loadUnsent(): Promise<ChatMessage[]> {
  const sql = 'SELECT * FROM local_messages WHERE status = 1 ORDER BY client_id';
  return (await runDbSafely(tag, () => database.all<Row>(sql), [])).map((row) => messageOfRow(row, true));
}

export const insertMessage = (message: ChatMessage): Statement =>
  insertRow(message.isLocal ? 'local_messages' : 'messages', rowOfMessage(message));

/** The local copy makes way when the server has the message. */
export const deleteLocalCopy = ({ sessionId, clientId, clientTime }: ChatMessage): Statement => ({
  sql: 'DELETE FROM local_messages WHERE session_id = ?1 AND client_id = ?2 AND client_time = ?3',
  values: [sessionId, clientId, clientTime],
});

/** What was written later than a message that has now arrived, and still waits here, follows it. Gives what it moves. */
export const followArrived = ({ sessionId, serverId, clientId, clientTime }: ChatMessage): Statement => ({
  sql: `UPDATE local_messages SET server_id = ?2
        WHERE session_id = ?1 AND server_id < ?2 AND (client_time, client_id) > (?3, ?4) RETURNING *`,
  values: [sessionId, serverId, clientTime, clientId],
});

/** Stores a message in its present state and shows it wherever its conversation is open. */
export async function saveMessage(message: ChatMessage): Promise<void> {
  postEvent(messagesChanged, { sessionId: message.sessionId, saved: [message] });
  await runDbSafely(tag, () => database.transaction([insertMessage(message)]));
}

/** Keeps the new payload of a message that has arrived. The table knows best whether it was read: a card may hold an older copy. */
export async function savePayload(message: ChatMessage): Promise<void> {
  const { sessionId, serverId } = message;
  const sql = 'UPDATE messages SET payload_data = ?3 WHERE session_id = ?1 AND server_id = ?2 RETURNING *';
  const values = [sessionId, serverId, rowOfMessage(message).payload_data!];
  const rows = await runDbSafely(tag, () => database.all<Row>(sql, values), []);
  postEvent(messagesChanged, { sessionId, saved: rows.map((row) => messageOfRow(row)) });
}

export async function deleteLocalMessage(message: ChatMessage): Promise<void> {
  postEvent(messagesChanged, { sessionId: message.sessionId, removed: [message.key] });
  await runDbSafely(tag, () => database.transaction([deleteLocalCopy(message)]));
}
