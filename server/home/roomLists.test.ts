/*
 * Checks what people see of rooms from outside: lists and filters, blocks, friends, their own
 * room, favourites, agencies and matching. The tests talk to one shared service through its rpc
 * clients, and write to its database directly for blocks, agency members and the removal of rooms.
 * What one test changes stays changed for those below it, so each signs in people of its own.
 */
import { expect, test, vi } from 'vitest';
import { Channel } from '#proto/channel/channel_pb';
import {
  GuideScene,
  QuickMatchV2ReqMatchType as MatchType,
  QuickMatchV2RespResult as Result,
  TopicChannelNotifyMessageSchema,
} from '#proto/topic_channel/quick_match_pb';
import { GetRelatedChannelListReqListType as Related, TopicChannel } from '#proto/topic_channel/topic_channel_pb';
import { waitForCustomers } from '#server/companions/life';
import { setFollow } from '#server/contacts/follows';
import { saveTags } from '#server/profile/tags';
import { signedInPerson, useService } from '#server/testing';
import { endWaits } from './quickMatch';

/**
 * Not reset between tests: a room opened or a row deleted in one is still so in the next.
 */
const service = await useService({ world: 'still' });

/**
 * Another person at each call, with one client for the lists and one for entering rooms.
 */
const newcomer = () => signedInPerson(service, {}, { lists: TopicChannel, rooms: Channel });
const all = { list: { case: 'recommendationListV2', value: {} } } as const;

test('the lists page through all rooms, the fullest first, also while people come and go', async () => {
  const { lists } = newcomer();
  const people: number[] = [];
  const ids: bigint[] = [];
  // An empty token asks for the first page, and an empty one in the answer ends the loop.
  let loadMore: Uint8Array = new Uint8Array();
  do {
    const answer = await lists.listTopicChannel({ count: 15, loadMore, ...all });
    for (const { channelInfo, tabInfo, ownerInfo } of answer.channelItemList) {
      ids.push(channelInfo!.channelId);
      people.push(channelInfo!.personCount);
      expect([tabInfo?.tabName, ownerInfo?.userInfo?.nickname, ownerInfo?.countryFlag]).not.toContain('');
    }
    loadMore = answer.loadMore;
    // The last room of the page becomes the fullest of all.
    const { lists: _, rooms } = newcomer();
    // If pages were cut from the live order, this room would jump ahead, push others back by one
    // and make the next page repeat a room.
    await rooms.quickJoinChannel({ channelId: ids.at(-1) });
  } while (loadMore.length);
  // No room comes twice, and the count below shows that none was left out.
  expect(new Set(ids).size).toBe(ids.length);
  expect(ids.length).toBe(Number(service.database.get<{ n: bigint }>('SELECT count(*) AS n FROM room')!.n));
  // The numbers were read page by page while people joined, so just the two ends are compared.
  expect(people[0]).toBeGreaterThan(people.at(-1)!);
});

test('a filter leaves the rooms of one game that fit every wish', async () => {
  const { lists } = newcomer();
  const { tabList } = await lists.getHomePageHeaderInfoV3({});
  const [mode, rank] = tabList[0]!.roomFilterList;
  // From the first filter one option is wished, from the second those from index 2 on. A room has
  // one tag for each filter, so it needs the one mode but just one of the ranks.
  const wishes = [mode!.optionList[1]!, ...rank!.optionList.slice(2)];
  const filterIds = [tabList[0]!.id, ...wishes.map(({ id }) => id)];
  const { channelItemList } = await lists.listTopicChannel({ list: { case: 'recommendationListV3', value: { filterIds } } });
  expect(channelItemList.length).toBeGreaterThan(0);
  for (const { channelInfo } of channelItemList) {
    const tags = channelInfo!.gameTagList.map(({ name }) => name);
    // The tags come in the order of the filters: the mode first, the rank second.
    expect(tags[0]).toBe(wishes[0]!.name);
    expect(wishes.slice(1).map(({ name }) => name)).toContain(tags[1]);
  }
});

test('nobody is led to the rooms of somebody whom they have blocked', async () => {
  const { uid, lists } = newcomer();
  const ownersSeen = async () => (await lists.listTopicChannel(all)).channelItemList.map(({ ownerInfo }) => ownerInfo!.userInfo!.uid);
  const [host] = await ownersSeen();
  // Here the reader blocks the host; the next test inserts the pair the other way round, with the
  // owner blocking the reader.
  service.database.run('INSERT INTO block VALUES (?, ?, 0)', [uid, host]);
  expect(await ownersSeen()).not.toContain(host);
});

test('the room with something special on is one that the reader could find', async () => {
  const { uid, lists } = newcomer();
  const shown = async () => (await lists.listTopicChannel({ list: { case: 'entertainmentV3', value: {} } })).activityRoom?.channelInfo;
  const before = await shown();
  // Blocking by the owner of the very room just shown forces another answer, or none, which the
  // check accepts too.
  service.database.run('INSERT INTO block VALUES (?, ?, 0)', [before!.ownerInfo!.uid, uid]);
  expect((await shown())?.channelInfo?.channelId).not.toBe(before!.channelInfo!.channelId);
});

test('where friends are comes before where most people are', async () => {
  const { uid, lists } = newcomer();
  const friend = newcomer();
  const first = async () => (await lists.listTopicChannel({ count: 1, ...all })).channelItemList[0]?.channelInfo?.channelId;
  // Grouping presence leaves out rooms with nobody in them, so even the emptiest has one person or
  // more.
  const emptiest = service.database.get<{ room_id: bigint }>('SELECT room_id FROM presence GROUP BY room_id ORDER BY count(*) LIMIT 1')!;
  await friend.rooms.quickJoinChannel({ channelId: emptiest.room_id });
  // The friend is already inside at this point, so it is the following and not the arrival that
  // moves the room up.
  expect(await first()).not.toBe(emptiest.room_id);
  // Both directions are needed, since friends are those who follow each other.
  setFollow(service, uid, friend.uid);
  setFollow(service, friend.uid, uid);
  expect(await first()).toBe(emptiest.room_id);
});

test('everybody has one room, and only a public one is listed', async () => {
  const { lists, rooms } = newcomer();
  // Tab 101 gives nine seats and tab 104 further down five, which shows that the seats are laid
  // out again.
  const { channelId } = await lists.createTopicChannel({ name: 'My room', tabId: 101 });
  expect((await lists.getMyChannelInfo({})).channelInfo).toMatchObject({ channelId, name: 'My room', micCount: 9 });
  await rooms.quickJoinChannel({ channelId });
  const isListed = async () => {
    const { channelItemList } = await newcomer().lists.listTopicChannel({ count: 100, ...all });
    return channelItemList.some(({ channelInfo }) => channelInfo?.channelId === channelId);
  };
  expect(await isListed()).toBe(true);
  // No call for company is running, so cancelling takes the branch that unlists the room.
  await lists.cancelPublishChannel({ channelId });
  expect(await isListed()).toBe(false);

  // Another kind of room: the same one moves house.
  expect(await lists.createTopicChannel({ tabId: 104 })).toMatchObject({ channelId });
  // The request had no name, and the old one stays.
  expect(await lists.getMyChannelInfo({})).toMatchObject({ channelInfo: { name: 'My room', micCount: 5 }, tabInfo: { tabId: 104 } });
  expect(await isListed()).toBe(true);
  // With the tab unchanged it is the password that matters: createTopicChannel marks the room as
  // listed again, yet its lock keeps it off the list.
  await lists.createTopicChannel({ tabId: 104, password: '1234' });
  expect(await lists.getMyChannelInfo({})).toMatchObject({ isLocked: true, isPrivate: true });
  expect(await isListed()).toBe(false);
  await expect(newcomer().lists.cancelPublishChannel({ channelId })).rejects.toThrow('Only the owner');
});

test('favourites and visits are one’s own', async () => {
  const { lists, rooms } = newcomer();
  await rooms.quickJoinChannel({ channelId: 3n });
  await rooms.operateFavor({ channelId: 5n, operation: { case: 'addFavor', value: {} } });
  const idsOf = async (listType: Related) =>
    (await lists.getRelatedChannelList({ listType })).items.map((item) => item.channelInfo?.channelId);
  // Joining room 3 makes it no favourite, and marking room 5 counts as no visit.
  expect(await idsOf(Related.RECENTLY)).toEqual([3n]);
  expect(await idsOf(Related.FOLLOWING)).toEqual([5n]);
  await rooms.operateFavor({ channelId: 5n, operation: { case: 'deleteFavor', value: {} } });
  expect(await idsOf(Related.FOLLOWING)).toEqual([]);
});

test('who works with an agency finds its rooms', async () => {
  const [member, other] = [newcomer(), newcomer()];
  // Both belong to agency 2, and the room is opened by the other one, so member finds a room that
  // isn't their own.
  for (const { uid } of [member, other]) service.database.run('INSERT INTO agency_member VALUES (?, 2)', [uid]);
  const { channelId } = await other.lists.createTopicChannel({ tabId: 101 });
  const roomsOf = async ({ lists }: typeof member) =>
    (await lists.getMyClanChannel({})).data.map(({ channelInfo }) => channelInfo?.channelId);
  expect(await roomsOf(member)).toContain(channelId);
  expect(await roomsOf(newcomer())).toEqual([]);
});

test('a room for some ranks fits who has one of them, or hasn’t said', async () => {
  const { uid, lists } = newcomer();
  const [epic, legend] = [20125, 20126];
  const { channelId } = await newcomer().lists.createTopicChannel({ tabId: 201, secondaryTabIds: [20102, epic, legend] });
  // Without an argument nothing is saved, so the first call asks for a person without a rank. The
  // calls below are awaited in turn, because the answer depends on what was saved last.
  const fits = async (rank?: string) => {
    if (rank) saveTags(service, uid, 'mobile_legends', { rank: [`rank_${rank}`] });
    return (await lists.checkRecommendChannelIsMatch({ channelId })).isMatch;
  };
  // No rank fits anywhere, epic is among the wanted ones, and elite is not.
  expect([await fits(), await fits('epic'), await fits('elite')]).toEqual([true, true, false]);
});

test('a match finds a room of the wished kind, or waits until one opens', async () => {
  const { uid, lists } = newcomer();
  const match = await lists.quickMatchV2({ tabId: 103, matchType: MatchType.CHANNEL_MATCH });
  expect(match).toMatchObject({ result: Result.INTO_CHANNEL, tabId: 103 });
  const { language } = service.database.get<{ language: string }>(
    'SELECT language FROM room JOIN profile ON uid = owner_uid WHERE id = ?',
    [match.channelId],
  )!;
  expect(language).toBe('en'); // others sing in ten other languages

  const rare = { tabId: 205, secondaryTabIds: [20501], matchType: MatchType.CHANNEL_MATCH };
  // Clears out this kind of room, so that the match has to wait whatever the world began with.
  service.database.run('DELETE FROM room WHERE tab_id = 205');
  expect(await lists.quickMatchV2(rare)).toMatchObject({ channelId: 0n, result: Result.WAIT_FOR_PUSH });

  // The spy records calls and still lets them through; it must be in place before endWaits runs.
  const told = vi.spyOn(service, 'pushToUser');
  // Opens a room of the rare kind with its owner inside, unlisted if it is for friends, and then
  // runs endWaits by hand in place of a timer.
  const open = async (isForFriends: boolean) => {
    const owner = newcomer();
    const { channelId } = await owner.lists.createTopicChannel(rare);
    if (isForFriends) await owner.lists.cancelPublishChannel({ channelId });
    await owner.rooms.quickJoinChannel({ channelId });
    endWaits(service);
    return channelId;
  };
  // Nothing is found in this round, so the wish stays in the map and can meet the second room.
  await open(true);
  expect(told).not.toHaveBeenCalledWith(uid, TopicChannelNotifyMessageSchema, expect.anything());
  const channelId = await open(false);
  expect(told).toHaveBeenCalledWith(uid, TopicChannelNotifyMessageSchema, { event: { case: 'quickMatch', value: { channelId } } });
});

test('rooms for hiring tell how many companions wait there', async () => {
  const { lists } = newcomer();
  async function waiting(): Promise<number> {
    const { list, channelItemList } = await lists.listTopicChannel({ list: { case: 'customRcmdOrderListV2', value: {} } });
    const mapper = list.case === 'customRcmdOrderListV2' ? list.value.mapper : {};
    // The mapper is keyed by the room id as text; a missing entry counts as 0.
    return mapper[`${channelItemList[0]?.channelInfo?.channelId}`]?.companionNum ?? 0;
  }
  const before = await waiting();
  waitForCustomers(service);
  waitForCustomers(service);
  // Measured against before, as companions may be waiting already; two calls add one each.
  expect(await waiting()).toBe(before + 2);
});

test('whoever looks for company is shown the fullest party', async () => {
  const { lists } = newcomer();
  const { target } = await lists.guideWindow({ guideScene: GuideScene.GUIDE_SCENE_ROOM_TAB, count: 1 });
  const { channelItemList } = await lists.listTopicChannel({ count: 1, list: { case: 'entertainment', value: {} } });
  // Two routes must agree on the same item, and the length below rules out that they agree on an
  // empty list.
  expect(target).toMatchObject({ case: 'roomTab', value: { channelItemList } });
  expect(channelItemList).toHaveLength(1);
});
