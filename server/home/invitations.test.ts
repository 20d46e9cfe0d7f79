/*
 * Checks who invites the person into a room and what newcomers are given, through the real calls
 * on a seeded world. Seats, privacy and the age of an account are read or changed directly in the
 * database between calls. Each test signs in a new person, but all share one service, so what a
 * test changes there stays for those after it.
 */
import { expect, test } from 'vitest';
import { Anchor } from '#proto/misc_v2/misc_v2_pb';
import { ChoiceValueVal, PrivacyTypeTyp } from '#proto/profile/privacy_pb';
import { TopicChannel } from '#proto/topic_channel/topic_channel_pb';
import { openSession } from '#server/account/sessions';
import { mayFollowIntoRoom } from '#server/profile/privacy';
import { enterRoom, leaveRoom } from '#server/room/presence';
import { roomOf } from '#server/room/rooms';
import { callAs, signedInPerson, useService } from '#server/testing';

const service = await useService({ world: 'still' });
const newcomer = () => signedInPerson(service, {}, { lists: TopicChannel, hosts: Anchor });

test('somebody who sits in an open room asks people in, and not into the one where they have just been', async () => {
  const { uid, lists, hosts } = newcomer();
  // Finds a row only if the person holds a seat in that very room, so it checks that the host and
  // the room of an invitation belong together.
  const seatOf = (room: bigint, person: bigint) =>
    service.database.get('SELECT 1 FROM seat JOIN room ON room.id = room_id WHERE room_id = ? AND uid = ? AND password = ?', [
      room,
      person,
      '',
    ]);
  const first = await lists.pickRecommendChannel({ tabId: 101 });
  expect(seatOf(first.channelId, first.userInfo!.uid)).toBeTruthy();
  // Entering and leaving again makes it a past stay, so the next answer can't differ merely
  // because the person is still inside.
  enterRoom(service, roomOf(service, first.channelId), uid);
  leaveRoom(service, uid);
  expect((await lists.pickRecommendChannel({ tabId: 101 })).channelId).not.toBe(first.channelId);
  const host = await hosts.pickProUser({});
  expect(seatOf(host.channelId, host.uid)).toBeTruthy();
});

test('nobody is proposed whom the person may not follow into the room', async () => {
  const { uid, lists, hosts } = newcomer();
  // Gathers everybody proposed in three ways. A pick that finds nobody leaves userInfo undefined
  // or uid at 0n, and filter(Boolean) removes both.
  const proposed = async () => {
    const [card, host, gamers] = [
      await lists.pickRecommendChannel({}),
      await hosts.pickProUser({}),
      await lists.getChannelRecommendUserEntrance({}),
    ];
    return [card.userInfo?.uid, host.uid, ...gamers.userList.map(({ userInfo }) => userInfo?.uid)].filter(Boolean) as bigint[];
  };
  const first = await proposed();
  // Makes sure that there are people to restrict, or the loops below would prove nothing.
  expect(first.length).toBeGreaterThan(2);
  const keepToFriends = 'INSERT OR REPLACE INTO privacy (uid, setting, choice) VALUES (?, ?, ?)';
  const choice = ChoiceValueVal.FOLLOW_INTO_CHANNEL_ALLOW_FRIENDS_TO_FOLLOW;
  // The newcomer has no friends yet, so this shuts them out from everybody proposed so far.
  for (const one of first) service.database.run(keepToFriends, [one, PrivacyTypeTyp.FOLLOW_INTO_CHANNEL, choice]);
  // Others may take their place, so each one is asked about instead of comparing the two lists.
  for (const one of await proposed()) expect(mayFollowIntoRoom(service, one, uid)).toBe(true);
});

test('newcomers get something to wear, once', async () => {
  const { uid, lists } = newcomer();
  const { rewards } = await lists.getNewUserPopupConfig({});
  expect(rewards.length).toBeGreaterThan(1);
  // Read anew at each call, to compare the wardrobe before and after.
  const ends = () => service.database.all('SELECT decoration, ends_at FROM wardrobe WHERE uid = ? ORDER BY decoration', [uid]);
  const before = ends();
  expect(before).toHaveLength(rewards.length);
  // Asking again in the same session shows the same rewards, but must neither add decorations nor
  // move their ends.
  expect((await lists.getNewUserPopupConfig({})).rewards).toHaveLength(rewards.length);
  expect(ends()).toEqual(before);
  // A copy of the service whose clock runs a minute ahead. Only openSession gets it, so the second
  // session counts as begun later while the call itself runs on the usual clock.
  const later = { ...service, now: () => Date.now() + 60_000 };
  const elsewhere = callAs(service, TopicChannel, openSession(later, uid, 'tablet').accessToken, 'tablet');
  expect((await elsewhere.getNewUserPopupConfig({})).rewards).toEqual([]);

  const old = newcomer();
  // Moves the creation of the account to 1970, so that it no longer counts as new.
  service.database.run('UPDATE account SET created_at = 0 WHERE uid = ?', [old.uid]);
  expect((await old.lists.getNewUserPopupConfig({})).rewards).toEqual([]);
});
