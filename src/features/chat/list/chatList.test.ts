/*
 * Saves six chats through the store and reads the signals derived from them: the order of the
 * whole list, the private part and the unread total. The steps share one store, so each
 * expectation builds on the pins set before it.
 */
import '#freshIndexedDb';
import { beforeAll, expect, test } from 'vitest';
import { openUserDatabase } from '#core/database/database';
import { startSession } from '#core/session';
import { type ChatInfo, chats, getChatInfo, saveChatInfo, togglePinned } from '../store/chats';
import { allChats, privateChats, unreadTotal } from './chatList';

beforeAll(async () => {
  startSession(7n);
  await openUserDatabase(7n);
});

/**
 * A chat with neither messages nor a draft drops out of the list, so msgCount starts at 1; with
 * unreadCount 1 too, each chat that counts adds exactly 1 to the total.
 */
const chat = (sessionId: string, more: Partial<ChatInfo>): ChatInfo => ({
  ...getChatInfo(sessionId),
  msgCount: 1,
  unreadCount: 1,
  ...more,
});
const ids = (list: readonly ChatInfo[]) => list.map(({ sessionId }) => sessionId);

test('accounts of the app stand first, then what is pinned, then the latest', async () => {
  await saveChatInfo(
    chat('8_1', { operateTime: 10 }),
    chat('9_1', { operateTime: 30 }),
    chat('5_3', { operateTime: 20 }),
    chat('70001_2', { operateTime: 2 }),
    chat('10000_2', { operateTime: 1 }),
    chat('11_1', { operateTime: 90, msgCount: 0 }), // nothing was ever said here
  );
  expect(ids(allChats.value)).toEqual(['10000_2', '70001_2', '9_1', '5_3', '8_1']);
  await togglePinned(chats.value.get('8_1')!);
  expect(ids(allChats.value)).toEqual(['10000_2', '70001_2', '8_1', '9_1', '5_3']);
  // The chat is looked up again because togglePinned needs the entry as it is now, already pinned.
  await togglePinned(chats.value.get('8_1')!);
  expect(ids(privateChats.value)).toEqual(['9_1', '8_1']);
  // The person is not in group 5 any more: what is unread there calls for nobody.
  expect(unreadTotal.value).toBe(4);
});
