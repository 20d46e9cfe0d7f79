/*
 * Tries every choice for following somebody into a room with a friend, a follower and a stranger.
 * Ana makes the choice through the route and sits in a room; then each of the three looks at her
 * online info and tries to join after her. Both ways must agree, so that nobody sees a room they
 * can't follow into, or the reverse.
 */
import { expect, test } from 'vitest';
import { Channel } from '#proto/channel/channel_pb';
import { Friendship } from '#proto/friendship/friendship_pb';
import { Online } from '#proto/friendship/online_pb';
import { ChoiceValueVal as Choice, PrivacyTypeTyp } from '#proto/profile/privacy_pb';
import { Profile } from '#proto/profile/profile_pb';
import { enterRoom } from '#server/room/presence';
import { createRoom, roomOf } from '#server/room/rooms';
import { signedInPerson, useService } from '#server/testing';

const service = await useService({ world: 'still' });
const person = () => signedInPerson(service, {}, { profile: Profile, friendship: Friendship, online: Online, room: Channel });

// The expected names stand in the order in which the loop below visits people, because they are
// compared as one string.
test.each([
  ['FOLLOW_INTO_CHANNEL_ALLOW_ALL_TO_FOLLOW', 'friend follower stranger'],
  ['FOLLOW_INTO_CHANNEL_ALLOW_FRIENDS_AND_FOLLOWERS_TO_FOLLOW', 'friend follower'],
  ['FOLLOW_INTO_CHANNEL_ALLOW_FRIENDS_TO_FOLLOW', 'friend'],
  ['FOLLOW_INTO_CHANNEL_NOT_ALLOW_FOLLOW', ''],
] as const)('with %s the person is found in a room, and followed there, by: %s', async (choice, allowed) => {
  const [ana, friend, follower, stranger] = [person(), person(), person(), person()];
  // Following each other makes friends; the third call goes one way only.
  await friend.friendship.follow({ toUid: ana.uid });
  await ana.friendship.follow({ toUid: friend.uid });
  await follower.friendship.follow({ toUid: ana.uid });
  // Ana is a guest in this room, so what counts is where she is and not what she owns.
  const channelId = createRoom(service, { ownerUid: stranger.uid, name: 'Tea', tabId: 301 });
  enterRoom(service, roomOf(service, channelId), ana.uid);
  const value = { selectedChoice: Choice[choice] };
  await ana.profile.setPrivacySetting({
    privacySettingList: [{ privacyType: { typ: PrivacyTypeTyp.FOLLOW_INTO_CHANNEL }, choice: { case: 'singleChoice', value } }],
  });

  const able: string[] = [];
  // The stranger here is a new person, not the owner of the room.
  for (const [name, { online, room }] of Object.entries({ friend, follower, stranger: person() })) {
    const { online: seen } = await online.getOnlineInfo({ uid: ana.uid });
    // A refusal becomes false, so the loop goes on to the next person.
    const follows = await room.quickJoinChannel({ channelId, followUid: ana.uid }).then(
      () => true,
      () => false,
    );
    expect(follows).toBe(Boolean(seen?.channelOnline));
    if (follows) able.push(name);
    await room.quickJoinChannel({ channelId }); // the room itself stays open to everybody
  }
  expect(able.join(' ')).toBe(allowed);
});
