/*
 * Checks that being followed back reaches somebody who has synced before: the second sync asks
 * only for what came after the first, and must still return the old follow, now with isFriends
 * set.
 */
import { expect, test } from 'vitest';
import { Friendship } from '#proto/friendship/friendship_pb';
import { signedInPerson, useService } from '#server/testing';

const service = await useService();

test('who is followed back finds it in their own list, also later', async () => {
  const [ben, cleo] = ['Ben', 'Cleo'].map((nickname) => signedInPerson(service, { nickname }, { friends: Friendship }));
  await ben!.friends.follow({ toUid: cleo!.uid });
  const { lastSequenceId } = await ben!.friends.sync({ sequenceId: 0n });
  await cleo!.friends.follow({ toUid: ben!.uid });
  expect((await ben!.friends.sync({ sequenceId: lastSequenceId })).followings).toMatchObject([{ isFriends: true, isDropped: false }]);
});
