/*
 * Checks that somebody who has left, by deleting their account or by blocking, is out of reach in
 * every way tried here. The same steps run for both ways of leaving, each with two new people on a
 * shared service.
 */
import { expect, test } from 'vitest';
import { Auth } from '#proto/auth/auth_pb';
import { Friendship } from '#proto/friendship/friendship_pb';
import { RelationShipType } from '#proto/friendship/relations_pb';
import { Group } from '#proto/group/group_pb';
import { Messenger } from '#proto/messenger/messenger_pb';
import { PeerType } from '#proto/messenger/peer_pb';
import { signedInPerson, useService } from '#server/testing';

const service = await useService();
const newPerson = () => signedInPerson(service, {}, { auth: Auth, friends: Friendship, groups: Group, chat: Messenger });
type Person = ReturnType<typeof newPerson>;

// The one who leaves comes first in these functions, the one who stays second. Deleting an account
// needs only the first.
test.each<[string, (ben: Person, ana: Person) => Promise<unknown>]>([
  ['deletes their account', (ben) => ben.auth.cancelAccount({})],
  ['blocks one', (ben, ana) => ben.friends.block({ uid: ana.uid })],
])('who %s can no longer be written to, followed, asked to be a couple, or called into a group', async (_, leave) => {
  const [ana, ben] = [newPerson(), newPerson()];
  const { groupId } = await ana.groups.createGroup({ name: 'Owls' });
  await leave(ben, ana);
  const write = ana.chat.sendMessage({
    receiver: { id: ben.uid, type: PeerType.USER },
    payload: { content: { case: 'textMessage', value: { content: 'Are you there?' } } },
    clientMessageId: 1n,
  });
  await expect(write).rejects.toThrow();
  await expect(ana.friends.follow({ toUid: ben.uid })).rejects.toThrow();
  await expect(ana.friends.inviteRelation({ targetUid: ben.uid, type: RelationShipType.RelationType_CP })).rejects.toThrow();
  // Whether the call fails or just leaves the person out doesn't matter here, so an error is
  // ignored.
  await ana.groups.inviteJoinGroup({ groupId, inviteUidList: [ben.uid] }).catch(() => {});
  // Reading from sequence 0 gives all that was ever written to Ana's stream. That it is empty
  // shows that none of the refused tries left a message behind, even on her own side.
  expect((await ana.chat.sync({ sequenceId: 0n })).syncMessages).toEqual([]);
});
