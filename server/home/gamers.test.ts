/*
 * Checks the lists of players against a seeded world through the real calls. The ids to filter by
 * are taken from the configuration call by their place in it, so the tests also lean on the order
 * in which filters and options are built.
 */
import { expect, test } from 'vitest';
import { Friendship } from '#proto/friendship/friendship_pb';
import { TopicChannel } from '#proto/topic_channel/topic_channel_pb';
import { signedInPerson, useService } from '#server/testing';

const service = await useService({ world: 'still' });
const newcomer = () => signedInPerson(service, {}, { lists: TopicChannel, people: Friendship });

test('players in rooms fit every wish, and come page by page without a second time', async () => {
  const { lists } = newcomer();
  const { tabList, filterList } = await lists.getChannelRecommendUserConfig({});
  // Place 0 is the unlimited option, so 1 is the first game.
  const game = tabList!.roomFilterList[0]!.optionList[1]!;
  const all = await lists.getChannelRecommendUserList({ filterIds: [game.id], limit: 50 });
  expect(all.userList.length).toBeGreaterThan(2);
  expect(new Set(all.userList.map(({ tabInfo }) => tabInfo?.tabName))).toEqual(new Set([game.name]));

  const first = await lists.getChannelRecommendUserList({ filterIds: [game.id], limit: 2 });
  // The cursor goes along with the same filter, as the filter is applied anew for each page.
  const second = await lists.getChannelRecommendUserList({ filterIds: [game.id], limit: 50, loadMore: first.loadMore });
  const uids = [...first.userList, ...second.userList].map(({ userInfo }) => userInfo!.uid);
  expect(uids).toEqual(all.userList.map(({ userInfo }) => userInfo!.uid));

  const female = filterList!.roomFilterList[0]!.optionList[2]!;
  // Leaves out the unlimited option and the first three ranks. Several ranks are alternatives:
  // having one of them is enough.
  const ranks = filterList!.roomFilterList[1]!.optionList.slice(4);
  const { userList } = await lists.getChannelRecommendUserList({ filterIds: [game.id, female.id, ...ranks.map(({ id }) => id)] });
  expect(userList.length).toBeGreaterThan(0);
  for (const { userInfo, tags } of userList) {
    expect(userInfo?.gender).toBe(2);
    const rank = tags!.sections[0]!.tagsSelectorInput!.tags.find(({ selected }) => selected);
    expect(ranks.map(({ name }) => name)).toContain(rank?.localizedName);
  }
});

test('beside one’s friends stand players whom one doesn’t know yet', async () => {
  const { lists, people } = newcomer();
  const uids = async () => (await lists.getChannelRecommendUserEntrance({})).userList.map(({ userInfo }) => userInfo!.uid);
  // Once the first is followed, the second must move up to the front.
  const [known, next] = await uids();
  await people.follow({ toUid: known! });
  expect((await uids())[0]).toBe(next);
});
