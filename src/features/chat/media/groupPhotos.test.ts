/*
 * Checks the pictures of a group against messages that are really saved in the local database:
 * loading by pages, grouping by month, and what happens after a deletion. The session and its
 * database have to be open before the first message is saved.
 */
import '#freshIndexedDb';
import { beforeAll, expect, test } from 'vitest';
import { openUserDatabase } from '#core/database/database';
import { createScope } from '#core/scope';
import { startSession } from '#core/session';
import { PeerType } from '#proto/messenger/peer_pb';
import { MessageStatus, newLocalMessage } from '../store/message';
import { saveMessage } from '../store/messageStore';
import { groupPeer } from '../store/session';
import { createGroupPhotos } from './groupPhotos';

beforeAll(async () => {
  startSession(7n);
  await openUserDatabase(7n);
});

/**
 * One number serves as server id, client id and sequence id, so the three always agree on which
 * message is newer.
 */
const photo = (serverId: bigint, date: string, content: 'imageMessage' | 'textMessage' = 'imageMessage') => ({
  ...newLocalMessage(
    { ...groupPeer(5n), name: 'Tea' },
    { payload: { content: { case: content, value: {} } as never }, status: MessageStatus.normal },
    { sender: { id: 8n, type: PeerType.USER, name: 'Ben' }, serverId, clientId: serverId },
  ),
  time: new Date(date).getTime(),
  isLocal: false,
  seqId: serverId,
});

test('a group shows its pictures by month, those of long ago when they are asked for, and none that was deleted', async () => {
  // Three pictures are from November and 21 from January. The first page of 20 holds January only;
  // the second brings the last one of January and the three of November.
  for (let id = 1n; id <= 24n; id++) await saveMessage(photo(id, id <= 3n ? '2023-11-15' : '2024-01-05'));
  await saveMessage(photo(30n, '2024-02-01', 'textMessage'));
  const scope = createScope('test');
  const { byMonth, messages } = createGroupPhotos(5n, scope);
  const months = () => byMonth.items.value.map(({ month, photos }) => [month, photos.length]);
  await byMonth.refresh();
  expect(months()).toEqual([['01 - 2024', 20]]);
  await byMonth.loadMore();
  expect(months()).toEqual([
    ['01 - 2024', 21],
    ['11 - 2023', 3],
  ]);
  // The newest picture, 24, is saved again as deleted. The list isn't loaded anew: the change
  // event alone takes it out, and 23 moves to the front.
  await saveMessage({ ...messages.value[0]!, status: MessageStatus.deleted });
  expect(messages.value[0]!.serverId).toBe(23n);
  scope.end();
});
