import { database, runDbSafely } from '#core/database/database';
import { postEvent } from '#core/events';
import { ServiceError, StatusCode, unaryCall } from '#core/rpc';
import { userSettingGetText, userSettingSet } from '#core/store/userSettings';
import { dropNotices } from '#platform/systemNotice';
import { Messenger, ReadTargetType } from '#proto/messenger/messenger_pb';
import { PeerType } from '#proto/messenger/peer_pb';
import { chats, saveChatInfo } from './chats';
import { countMentions, countUnread, loadByServerId, messagesChanged } from './messageStore';
import { peerOfSession } from './session';

const UNTOLD = 'unreported_reads';
type Untold = Record<string, string>;
const untold = (): Untold => JSON.parse(userSettingGetText(UNTOLD) || '{}');
const keepUntold = (reads: Untold) => userSettingSet(UNTOLD, Object.keys(reads).length ? JSON.stringify(reads) : undefined);

/** Everything up to a message is read: here at once, and on the server as soon as it can be reached. */
export async function markChatRead(sessionId: string, upTo: bigint): Promise<void> {
  await takeAsRead(sessionId, upTo);
  keepUntold({ ...untold(), [sessionId]: String(upTo) });
  await reportReads();
}

/** Another device of this person has read a conversation up to a message. */
export async function takeOverRead(sessionId: string, upTo: bigint): Promise<void> {
  await takeAsRead(sessionId, upTo);
  const latest = await loadByServerId(sessionId, upTo);
  if (latest) postEvent(messagesChanged, { sessionId, saved: [latest] });
}

async function takeAsRead(sessionId: string, upTo: bigint): Promise<void> {
  void dropNotices(sessionId);
  const before = chats.peek().get(sessionId);
  // First, as what is on its way may come a second time meanwhile.
  if (before && before.lastReadMsgId < upTo) await saveChatInfo({ ...before, lastReadMsgId: upTo });
  const sql = 'UPDATE messages SET has_read = 1 WHERE session_id = ?1 AND server_id <= ?2 AND has_read = 0';
  await runDbSafely('MessageStore', () => database.run(sql, [sessionId, upTo]));
  const [unreadCount, atUnreadCount] = await Promise.all([countUnread(sessionId), countMentions(sessionId)]);
  const chat = chats.peek().get(sessionId);
  if (chat) await saveChatInfo({ ...chat, unreadCount, atUnreadCount, companionTag: '' });
}

/** Tells the server what it could not be told before. */
export async function reportReads(): Promise<void> {
  for (const [sessionId, upTo] of Object.entries(untold())) {
    const { id: target, type } = peerOfSession(sessionId);
    const targetType = type === PeerType.GROUP ? ReadTargetType.Group : ReadTargetType.User;
    try {
      await unaryCall(Messenger.method.read, { target, msgid: BigInt(upTo), targetType }, { silent: true });
    } catch (error) {
      // Of a group that one has left nobody wants to know, and the others needn't wait for it.
      const hasLeft = error instanceof ServiceError && error.code === StatusCode.permissionDenied;
      if (!hasLeft) return; // with the next one, or at the next start
    }
    const { [sessionId]: told, ...others } = untold();
    keepUntold(told === upTo ? others : untold());
  }
}
