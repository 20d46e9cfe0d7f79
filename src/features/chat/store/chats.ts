import { toBinary } from '@bufbuild/protobuf';
import { type ReadonlySignal, signal } from '@preact/signals';
import { database, insertRow, type Row, runDbSafely } from '#core/database/database';
import { userSettingGetText, userSettingSet } from '#core/store/userSettings';
import { type Payload, PayloadSchema } from '#proto/messenger/message_pb';
import { decodePayload, MessageStatus } from './message';
import { type ChatPeer, sessionIdOf } from './session';

export const ChattingType = {
  ordinary: 0,
  /** Only one side has written yet */
  greeting: 1,
  /** Not a chat: the way to everybody who asks to join the person's groups */
  groupApplications: 3,
  /** Not a chat: the way to all greetings */
  greetingBox: 4,
} as const;
export type ChattingType = (typeof ChattingType)[keyof typeof ChattingType];

/** One entry of the list of chats: its latest message, and how much of it is unread. */
export interface ChatInfo {
  readonly sessionId: string;
  readonly title: string;
  /** Of the latest message */
  readonly serverMsgId: bigint;
  readonly payload?: Payload;
  readonly status: MessageStatus;
  readonly senderUid: bigint;
  readonly senderName: string;
  readonly msgTime: number;
  /** When something last happened here; the list is in this order. */
  readonly operateTime: number;
  readonly chattingType: ChattingType;
  readonly unreadCount: number;
  readonly atUnreadCount: number;
  readonly msgCount: number;
  readonly isPinned: boolean;
  /** When it was last pinned or unpinned */
  readonly pinnedAt: number;
  /** When the person last opened it */
  readonly openedAt: number;
  /** The text key that tells where the latest unread message comes from: a customer, a team card … */
  readonly companionTag: string;
  /** What was last said in words; some messages have none. */
  readonly lastText: string;
  /** What somebody gets who talks with this new person, as long as the service offers it */
  readonly newcomerAward?: string;
  readonly draft: string;
  readonly giftMsgServerMsgId: bigint;
  readonly lastReadMsgId: bigint;
}

const known = signal<ReadonlyMap<string, ChatInfo>>(new Map());
/** All chats of the signed-in user by session id. The list of chats sorts and filters them. */
export const chats: ReadonlySignal<ReadonlyMap<string, ChatInfo>> = known;

const read = signal(false);
/** All chats of this device are there. Until then, one that is missing may come yet. */
export const areChatsRead: ReadonlySignal<boolean> = read;

export const getChatInfo = (sessionId: string): ChatInfo =>
  known.value.get(sessionId) ?? {
    sessionId,
    title: '',
    serverMsgId: 0n,
    status: MessageStatus.normal,
    senderUid: 0n,
    senderName: '',
    msgTime: 0,
    operateTime: 0,
    chattingType: 0,
    unreadCount: 0,
    atUnreadCount: 0,
    msgCount: 0,
    isPinned: pinnedBefore().includes(sessionId),
    pinnedAt: 0,
    openedAt: 0,
    companionTag: '',
    lastText: '',
    draft: '',
    giftMsgServerMsgId: 0n,
    lastReadMsgId: 0n,
  };

export async function loadChats(): Promise<void> {
  // Chats in which nothing was ever said
  await runDbSafely('ChatListModel', () =>
    database.run("DELETE FROM chat_info WHERE coalesce(msg_count, 0) = 0 AND coalesce(draft, '') = ''"),
  );
  const rows = await runDbSafely('ChatListModel', () => database.all<Row>('SELECT * FROM chat_info'), []);
  known.value = new Map(rows.map((row) => [String(row.session_id), chatOfRow(row)]));
  read.value = true;
}

export const forgetChats = () => {
  read.value = false;
  known.value = new Map();
};

function chatOfRow(row: Row): ChatInfo {
  const whole = (column: string) => (typeof row[column] === 'bigint' ? row[column] : 0n);
  const text = (column: string) => (typeof row[column] === 'string' ? row[column] : '');
  return {
    sessionId: text('session_id'),
    title: text('title'),
    serverMsgId: whole('server_msg_id'),
    payload: decodePayload(row.payload),
    status: Number(whole('status')) as MessageStatus,
    senderUid: whole('sender_uid'),
    senderName: text('sender_name'),
    msgTime: Number(whole('msg_time')),
    operateTime: Number(whole('operate_time')),
    chattingType: Number(whole('chatting_type')) as ChattingType,
    unreadCount: Number(whole('unread_count')),
    atUnreadCount: Number(whole('at_unread_count')),
    msgCount: Number(whole('msg_count')),
    isPinned: whole('mode') > 0n && whole('mode') % 2n === 1n,
    pinnedAt: Number(whole('reverse_int_2')),
    openedAt: Number(whole('reverse_int_3')),
    companionTag: text('reverse_str_1'),
    lastText: text('reverse_str_2'),
    newcomerAward: text('reverse_str_3'),
    draft: text('draft'),
    giftMsgServerMsgId: whole('gift_msg_server_msg_id'),
    lastReadMsgId: whole('last_read_msg_id'),
  };
}

/** Changes chats on the screen at once, and on the device. */
export async function saveChatInfo(...changed: readonly ChatInfo[]): Promise<void> {
  const next = new Map(known.value);
  for (const chat of changed) next.set(chat.sessionId, chat);
  known.value = next;
  const statements = changed.map((chat) =>
    insertRow('chat_info', {
      session_id: chat.sessionId,
      title: chat.title,
      server_msg_id: chat.serverMsgId,
      payload: chat.payload && toBinary(PayloadSchema, chat.payload),
      status: chat.status,
      sender_uid: chat.senderUid,
      sender_name: chat.senderName,
      msg_time: chat.msgTime,
      operate_time: chat.operateTime,
      chatting_type: chat.chattingType,
      unread_count: chat.unreadCount,
      at_unread_count: chat.atUnreadCount,
      msg_count: chat.msgCount,
      mode: chat.isPinned,
      reverse_int_2: chat.pinnedAt,
      reverse_int_3: chat.openedAt,
      reverse_str_1: chat.companionTag,
      reverse_str_2: chat.lastText,
      reverse_str_3: chat.newcomerAward ?? null,
      draft: chat.draft,
      gift_msg_server_msg_id: chat.giftMsgServerMsgId,
      last_read_msg_id: chat.lastReadMsgId,
    }),
  );
  await runDbSafely('ChatListModel', () => database.transaction(statements));
}

const PINNED = 'TopChatSessionIdKey';
/** Pinned chats. One that has left the list, or this device with its owner, comes back pinned. */
const pinnedBefore = (): string[] => JSON.parse(userSettingGetText(PINNED) || '[]');
function rememberPin({ sessionId, isPinned }: ChatInfo): void {
  const others = pinnedBefore().filter((id) => id !== sessionId);
  userSettingSet(PINNED, JSON.stringify(isPinned ? [...others, sessionId] : others));
}

/** Keeps a chat at the top of the list, or lets it go. */
export function togglePinned(chat: ChatInfo): Promise<void> {
  const changed = { ...chat, isPinned: !chat.isPinned, pinnedAt: chat.isPinned ? 0 : Date.now() };
  rememberPin(changed);
  return saveChatInfo(changed);
}

/** Keeps the chat with somebody at the top of the list, from its first message on. */
export async function pinChat(peer: ChatPeer): Promise<void> {
  const chat = getChatInfo(sessionIdOf(peer));
  if (!chat.isPinned) await togglePinned(chat);
}

/** Takes a chat off the list. Its messages stay. */
export async function removeChat(sessionId: string): Promise<void> {
  const next = new Map(known.value);
  const chat = next.get(sessionId);
  if (!chat) return;
  next.delete(sessionId);
  known.value = next;
  rememberPin(chat);
  await runDbSafely('ChatListModel', () => database.run('DELETE FROM chat_info WHERE session_id = ?1', [sessionId]));
}
