import { database, type Row, runDbSafely } from '#core/database/database';
import { hasText, spellings } from '#core/spellings';
import { ownSearches } from '#core/store/userSettings';
import { PeerType } from '#proto/messenger/peer_pb';
import { kindOf, titleOf } from '../list/chatList';
import { type ChatInfo, chats } from '../store/chats';
import { type ChatMessage, messageOfRow } from '../store/message';

/** Messages of one conversation in which a word was found, the newest first */
export interface ChatRecord {
  readonly sessionId: string;
  readonly messages: readonly ChatMessage[];
}

const find = async (sql: string, values: readonly (string | number)[]): Promise<ChatMessage[]> =>
  (await runDbSafely('ChatSearch', () => database.all<Row>(sql, values), [])).map((row) => messageOfRow(row));

/** The conversations with people and groups in which something was said, as many as asked for, those of the latest words first. */
export async function findChatRecords(keyword: string, limit: number, offset = 0): Promise<ChatRecord[]> {
  const messages = await find(
    `SELECT * FROM messages WHERE ${hasText('content', '?1')} AND status != 3 AND session_id IN (
       SELECT session_id FROM messages WHERE ${hasText('content', '?1')} AND status != 3 AND session_id NOT LIKE '%\\_2' ESCAPE '\\'
       GROUP BY session_id ORDER BY max(server_time) DESC LIMIT ?2 OFFSET ?3)
     ORDER BY server_time DESC`,
    [spellings(keyword), limit, offset],
  );
  const sessions = [...new Set(messages.map(({ sessionId }) => sessionId))];
  return sessions.map((sessionId) => ({ sessionId, messages: messages.filter((message) => message.sessionId === sessionId) }));
}

/** What was said in one conversation, the newest first. */
export const findInConversation = (sessionId: string, keyword: string, limit: number, offset = 0): Promise<ChatMessage[]> =>
  find(
    `SELECT * FROM messages WHERE session_id = ?1 AND ${hasText('content', '?2')} AND status != 3
     ORDER BY server_time DESC LIMIT ?3 OFFSET ?4`,
    [sessionId, spellings(keyword), limit, offset],
  );

/** The people or groups of this name with whom there is a conversation: those who are called just so come first. */
export function findChats(keyword: string, kind: PeerType.USER | PeerType.GROUP): ChatInfo[] {
  const wanted = keyword.toLowerCase();
  const latest = ({ msgTime, openedAt }: ChatInfo) => (kind === PeerType.GROUP ? openedAt : msgTime);
  const nameOf = (chat: ChatInfo) => titleOf(chat).toLowerCase();
  return [...chats.value.values()]
    .filter((chat) => kindOf(chat) === kind && nameOf(chat).includes(wanted))
    .sort((a, b) => Number(nameOf(b) === wanted) - Number(nameOf(a) === wanted) || latest(b) - latest(a));
}

const HISTORY = 'search_chat_history';
const REMEMBERED = 10;

/** They are kept with commas between them. */
const COMMA = '%2C';

export const searchHistory = (): string[] =>
  ownSearches()
    .get(HISTORY, '')
    .split(',')
    .flatMap((word) => (word ? word.replaceAll(COMMA, ',') : []));
export function rememberSearch(keyword: string): void {
  const text = keyword.trim();
  if (!text) return;
  const words = [text, ...searchHistory().filter((other) => other !== text)].slice(0, REMEMBERED);
  ownSearches().set(HISTORY, words.map((word) => word.replaceAll(',', COMMA)).join());
}
export const forgetSearches = (): void => ownSearches().remove(HISTORY);
