/*
 * Saves tags through the Profile service and reads them back the way other people get them, then
 * asks Friendship for people who play a given game. The tests share one service, and each signs in
 * its own people. The first follows a choice from the list on offer to the profile and to the
 * batch answer about ranks; the second compares the recommendations before and after a follow.
 */
import { expect, test } from 'vitest';
import { Friendship } from '#proto/friendship/friendship_pb';
import { Profile } from '#proto/profile/profile_pb';
import { callAs, signedInPerson, useService } from '#server/testing';

const service = await useService({ world: 'still' });

test('the tags of a game are kept as far as its rules allow, and found on the profile', async () => {
  const { uid, token } = signedInPerson(service);
  const profile = callAs(service, Profile, token);
  const [game] = (await profile.getTagsConfig({})).tagsConfigList;
  const lanes = game!.sections.find(({ id }) => id === 'lane')!;
  // Selects more lanes than the two the question takes, so that saving has to drop some; the first
  // two in the order of the list stay.
  for (const tag of lanes.tagsSelectorInput!.tags) tag.selected = true;
  // Index 4 counts from zero, so this is the fifth rank, Epic.
  game!.sections.find(({ id }) => id === 'rank')!.tagsSelectorInput!.tags[4]!.selected = true;
  await profile.operateTags({ operation: { case: 'updateTags', value: { tags: game } } });

  const { gameTags } = await profile.getProfile({ user: { case: 'uid', value: uid } });
  const kept = gameTags[0]!.sections.find(({ id }) => id === 'lane')!.tagsSelectorInput!.tags.filter(({ selected }) => selected);
  expect(kept.map(({ localizedName }) => localizedName)).toEqual(['Gold lane', 'EXP lane']);

  // Somebody who has chosen no rank gets no entry at all in the answer, rather than an empty one.
  const newcomer = signedInPerson(service);
  const { userRank } = await profile.batchGetUserSpecificSection({ uids: [uid, newcomer.uid], tagCollectionId: game!.id });
  const ranks = userRank[String(uid)]!.section[game!.id]!.tagsSelectorInput!.tags;
  expect(ranks.find(({ selected }) => selected)?.localizedName).toBe('Epic');
  expect(userRank[String(newcomer.uid)]).toBeUndefined();
});

test('people who play the same game are recommended, until one follows them', async () => {
  const { token } = signedInPerson(service);
  const friendship = callAs(service, Friendship, token);
  const recommend = async () => (await friendship.getRecommendUserList({ connectionId: 'pubg', count: 20 })).userList;
  const [first] = await recommend();
  expect(first?.tags?.id).toBe('pubg');
  await friendship.follow({ toUid: first!.userInfo!.uid });
  expect((await recommend()).some(({ userInfo }) => userInfo?.uid === first!.userInfo!.uid)).toBe(false);
});
