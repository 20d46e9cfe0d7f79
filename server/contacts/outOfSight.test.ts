/*
 * Checks that a block empties somebody's signature for the blocked side even in a list about a
 * third person. Ana follows Mia and so stands among Mia's followers, a list Ben reads before and
 * after Ana blocks him. Mia reads it last, to show that nobody else loses anything.
 */
import { expect, test } from 'vitest';
import { Friendship } from '#proto/friendship/friendship_pb';
import { Profile } from '#proto/profile/profile_pb';
import { signedInPerson, useService } from '#server/testing';

const service = await useService();
const newPerson = () => signedInPerson(service, {}, { friends: Friendship, profiles: Profile });

test('across a block nobody reads in any list what the other says of themselves', async () => {
  const [ana, ben, mia] = [newPerson(), newPerson(), newPerson()];
  await ana.profiles.updateProfile({ signature: 'I sing' });
  await ana.friends.follow({ toUid: mia.uid });
  const signatureFor = async ({ friends }: typeof ben) => {
    const { followUserList } = await friends.getFollowUserList({ list: { case: 'followerListByUid', value: mia.uid } });
    return followUserList.map(({ userInfo }) => `${userInfo?.nickname}: ${userInfo?.signature}`);
  };
  expect(await signatureFor(ben)).toEqual(['Ana: I sing']);
  await ana.friends.block({ uid: ben.uid });
  // Ana keeps her place and her name in the list.
  expect(await signatureFor(ben)).toEqual(['Ana: ']);
  expect(await signatureFor(mia)).toEqual(['Ana: I sing']);
});
