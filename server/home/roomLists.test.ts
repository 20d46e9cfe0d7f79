import { afterAll, beforeAll, expect, test } from 'vitest';
import { TopicChannel } from '#proto/topic_channel/topic_channel_pb';
import { type RunningService, startService } from '#server/service';
import { callAs, signedInPerson } from '#server/testing';

let service: RunningService;
beforeAll(async () => {
  service = await startService({ world: 'still' });
});
afterAll(() => service.close());

test('the lists page through all rooms, the fullest first', async () => {
  const lists = callAs(service, TopicChannel, signedInPerson(service).token);
  const people: number[] = [];
  const ids = new Set<bigint>();
  let loadMore: Uint8Array = new Uint8Array();
  do {
    const answer = await lists.listTopicChannel({ count: 15, loadMore, list: { case: 'recommendationListV2', value: {} } });
    for (const { channelInfo, tabInfo, ownerInfo } of answer.channelItemList) {
      ids.add(channelInfo!.channelId);
      people.push(channelInfo!.personCount);
      expect([tabInfo?.tabName, ownerInfo?.userInfo?.nickname, ownerInfo?.countryFlag]).not.toContain('');
    }
    loadMore = answer.loadMore;
  } while (loadMore.length);
  expect(ids.size).toBe(Number(service.database.get<{ n: bigint }>('SELECT count(*) AS n FROM room')!.n));
  expect(people).toEqual([...people].sort((a, b) => b - a));
});

test('a list of one category holds no other, and a new room is found in one’s own', async () => {
  const lists = callAs(service, TopicChannel, signedInPerson(service).token);
  const { channelItemList } = await lists.listTopicChannel({ list: { case: 'entertainmentV3', value: { tabId: 103 } } });
  expect(new Set(channelItemList.map(({ tabInfo }) => tabInfo?.tabId))).toEqual(new Set([103]));

  const { channelId } = await lists.createTopicChannel({ name: 'My room', tabId: 101 });
  expect((await lists.getMyChannelInfo({})).channelInfo).toMatchObject({ channelId, name: 'My room', micCount: 9 });
});
