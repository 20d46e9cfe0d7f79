/*
 * Tests the search against a real message table in a fresh IndexedDB, filled once for all tests.
 * The messages differ in conversation, letter case, status and time, so that each expected list
 * shows one rule of order or matching. The tests on names and on history store their own data.
 */
import '#freshIndexedDb';
import { create } from '@bufbuild/protobuf';
import { beforeAll, expect, test } from 'vitest';
import { database, openUserDatabase } from '#core/database/database';
import { startSession } from '#core/session';
import { PayloadSchema } from '#proto/messenger/message_pb';
import { PeerType } from '#proto/messenger/peer_pb';
import { getChatInfo, saveChatInfo } from '../store/chats';
import { MessageStatus, newLocalMessage } from '../store/message';
import { insertMessage } from '../store/messageStore';
import { groupPeer, userPeer } from '../store/session';
import { findChatRecords, findChats, findInConversation, rememberSearch, searchHistory } from './chatSearch';

/**
 * Counts up per message and serves as its ids, place and time, so a message said later is newer
 * unless more says otherwise.
 */
let id = 0n;
/**
 * The fields in more are spread last and so win over the defaults, as with the deleted status or
 * time 0.
 */
const said = (peer: ReturnType<typeof userPeer>, content: string, more = {}) => {
  const payload = create(PayloadSchema, { content: { case: 'textMessage', value: { content } } });
  id++;
  return insertMessage({
    ...newLocalMessage(peer, { payload }, { sender: { id: peer.id, type: PeerType.USER, name: '' }, serverId: id, clientId: id }),
    isLocal: false,
    seqId: id,
    time: Number(id),
    status: MessageStatus.normal,
    ...more,
  });
};

beforeAll(async () => {
  startSession(7n);
  await openUserDatabase(7n);
  await database.transaction([
    said(userPeer(8n), 'See the moon'),
    said(userPeer(9n), 'The MOON again'),
    said(userPeer(8n), 'What a moon!'),
    said(userPeer(9n), 'No moon', { status: MessageStatus.deleted }),
    said(groupPeer(5n), 'Our moon'),
    said(userPeer(11n), 'moon first', { time: 0 }),
    said(userPeer(8n), 'It is 100% full'),
    said(userPeer(8n), 'Привет, Луна'),
  ]);
});

test('words are found in all conversations, the latest first', async () => {
  const found = async (limit: number, offset = 0) =>
    (await findChatRecords('moon', limit, offset)).map(({ sessionId, messages }) => [sessionId, messages.length]);
  // The group spoke at 5 and person 8 last at 3. Person 9 has a deleted message at 4; if that
  // counted, 9 would come before 8 and have two messages.
  expect(await found(2)).toEqual([
    ['5_3', 1],
    ['8_1', 2],
  ]);
  // The offset skips two conversations, not two messages: it would otherwise start within those of
  // person 8. Time 0 still counts and comes last.
  expect(await found(2, 2)).toEqual([
    ['9_1', 1],
    ['11_1', 1],
  ]);
  expect(await findInConversation('5_3', 'moon', 20)).toHaveLength(1);
});

test('small and large letters are the same in every alphabet', async () => {
  // None of the three words has the letter case of the stored text, and all are in the same
  // message.
  for (const word of ['привет', 'ПРИВЕТ', 'луна']) expect(await findInConversation('8_1', word, 20)).toHaveLength(1);
});

test('signs are found as they are written', async () => {
  expect(await findInConversation('8_1', '0%', 20)).toHaveLength(1);
  // As a wildcard for one sign, the underscore would match every "moon" here.
  expect(await findChatRecords('m_on', 20)).toEqual([]);
});

test('who is called just so comes first', async () => {
  const chat = (sessionId: string, title: string, msgTime: number) => ({ ...getChatInfo(sessionId), title, msgTime, msgCount: 1 });
  // "Ana" is the oldest but the exact name, so it leads; "Anabel" at 30 then goes before "Diana"
  // at 20. The group is the latest of all and must still be missing among people.
  await saveChatInfo(chat('8_1', 'Anabel', 30), chat('9_1', 'Ana', 10), chat('11_1', 'Diana', 20), chat('5_3', 'Ana and friends', 40));
  expect(findChats('ana', PeerType.USER).map(({ title }) => title)).toEqual(['Ana', 'Anabel', 'Diana']);
});

test('the last ten searches are remembered, each once', () => {
  // The blank is ignored and the second "one" moves before "two". Nine more make eleven, so "two"
  // drops out. The commas in the words show that they survive being stored in a list parted by
  // commas.
  for (const word of ['one', 'two', ' ', 'one', ...Array.from({ length: 9 }, (_, place) => `tea, ${place}`)]) rememberSearch(word);
  expect(searchHistory()).toEqual([...Array.from({ length: 9 }, (_, place) => `tea, ${8 - place}`), 'one']);
});
