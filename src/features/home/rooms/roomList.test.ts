/*
 * Checks how fresh news enters a list of rooms: settle alone on small id lists, then
 * createRoomList with a stubbed ask in place of the service.
 */
import { create } from '@bufbuild/protobuf';
import { expect, test } from 'vitest';
import { type TopicChannelItem, TopicChannelItemSchema } from '#proto/topic_channel/room_pb';
import { idOf } from './roomFacts';
import { createRoomList, settle } from './roomList';

const room = (id: number, personCount = 1) => create(TopicChannelItemSchema, { channelInfo: { channelId: BigInt(id), personCount } });
const ids = (rooms: readonly TopicChannelItem[]) => rooms.map(({ channelInfo }) => Number(channelInfo?.channelId));

// With the closed room, 2 is missing from [3, 4, 1], so newcomer 4 takes its place while 1 and 3
// stay: [1, 4, 3].
test.each([
  { news: 'another order', shown: [1, 2, 3], fresh: [3, 1, 2], after: [1, 2, 3] },
  { news: 'a room that has closed', shown: [1, 2, 3], fresh: [3, 4, 1], after: [1, 4, 3] },
  { news: 'fewer rooms', shown: [1, 2, 3], fresh: [3], after: [3] },
  { news: 'more rooms', shown: [1], fresh: [2, 1, 3], after: [1, 2, 3] },
])('$news leaves the others where they are', ({ shown, fresh, after }) => {
  expect(
    ids(
      settle(
        shown.map((id) => room(id)),
        fresh.map((id) => room(id)),
        idOf,
      ),
    ),
  ).toEqual(after);
});

test('news changes what rooms say, and only who asks for it gets a new order', async () => {
  let answer = [room(1), room(2)];
  const list = createRoomList(
    () => 'test',
    async () => ({ rooms: answer, loadMore: new Uint8Array() }),
  );
  // update returns early unless the list is ready, so start has to finish first.
  await list.start();
  // Order and counts change together: update keeps 1 before 2, hence [5, 9], and refresh takes the
  // answer as it comes, hence [2, 1].
  answer = [room(2, 9), room(1, 5)];
  await list.update();
  expect(list.items.value.map(({ channelInfo }) => channelInfo?.personCount)).toEqual([5, 9]);
  await list.refresh();
  expect(ids(list.items.value)).toEqual([2, 1]);
});
