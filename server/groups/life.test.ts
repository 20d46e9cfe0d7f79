/*
 * Plays through how the world's people join, answer, greet and invite in groups, and who inherits
 * a group. The tests call the functions of life.ts directly, with a fixed Random in place of
 * chance and a shifted clock in place of waiting. They share one service and its database, so what
 * one test writes or deletes is still there for the next.
 */
import { expect, test, vi } from 'vitest';
import { GroupAttribute, JoinStatus, MuteStatus } from '#proto/group/enums_pb';
import { Group } from '#proto/group/group_pb';
import type { Random } from '#server/base/random';
import { group, sendMessage, user } from '#server/chat/messages';
import { setFollow } from '#server/contacts/follows';
import { signedInPerson, useService } from '#server/testing';
import { groupOf, membersOf } from './groups';
import { joinGroup } from './joining';
import { answerApplicants, inviteFriends, joinGroupsOfOthers, talkInGroups } from './life';
import { letIn } from './membership';

const service = await useService({ world: 'still' });
/**
 * Ten minutes ahead, past the five that friends have to come first. The copy shares the database,
 * and is made anew at each call so that it takes over the mocked connected; a copy made up here
 * would keep the real one.
 */
const afterAWhile = () => ({ ...service, now: () => Date.now() + 600_000 });
/**
 * Passes each check of chance, such as the 0.04 in joinGroupsOfOthers, and picks the first of a
 * list. Queries that use random() in SQL are not bound by it.
 */
const always: Random = { next: () => 0, below: () => 0, pick: (list) => list[0]!, chance: () => true };

test('in a group of friends they answer who is alone there, and are silent while members talk with each other', async () => {
  const [ana, ben] = ['Ana', 'Ben'].map((nickname) => signedInPerson(service, { nickname, language: 'en' }, { groups: Group }));
  vi.spyOn(service, 'connected').mockReturnValue([ana!.uid]);
  const { groupId } = await ana!.groups.createGroup({ name: 'Friday' });
  joinGroupsOfOthers(service, always); // friends come first
  expect(membersOf(service, groupId)).toHaveLength(1);
  joinGroupsOfOthers(afterAWhile(), always);
  await ben!.groups.joinGroupWithValidation({ groupId });
  const write = (by: bigint, content: string) =>
    sendMessage(service, { sender: user(by), receiver: group(groupId), payload: { content: { case: 'textMessage', value: { content } } } });
  // Two minutes on, Ana no longer counts as new (60 seconds), so she is answered and not greeted,
  // while what she wrote still counts as recent (30 minutes).
  const later = { ...service, now: () => Date.now() + 120_000 };
  const count = () => service.database.get<{ n: bigint }>('SELECT count(*) AS n FROM message WHERE receiver = ?', [groupId])!.n;

  write(ana!.uid, 'Hello, who is here?');
  let before = count();
  talkInGroups(later, always);
  expect(count()).toBe(before + 1n);
  // The latest message is now the answer and not Ana's, and it is younger than the ten minutes
  // that must pass before a new subject.
  talkInGroups(later, always); // what was said isn’t read yet
  expect(count()).toBe(before + 1n);

  write(ben!.uid, 'Me!');
  write(ana!.uid, 'Shall we play?');
  before = count();
  // Ana wrote last and would get an answer, but two real people have written within half an hour,
  // which ends talkInGroups first.
  talkInGroups(later, always);
  expect(count()).toBe(before);
  // Ana, Ben and one guest make three, above the limit of two, and Ben is a real member besides;
  // either keeps further guests out.
  joinGroupsOfOthers(afterAWhile(), always);
  expect(membersOf(service, groupId)).toHaveLength(3);
});

test('the world’s people answer who would like to join, greet them, and come into the groups of others', async () => {
  const me = signedInPerson(service, { nickname: 'Ana' }, { groups: Group });
  vi.spyOn(service, 'connected').mockReturnValue([me.uid]);
  const { id } = service.database.get<{ id: bigint }>('SELECT id FROM chat_group WHERE validation = 1')!;
  await me.groups.joinGroupWithValidation({ groupId: id, joinReason: 'I learn Spanish' });
  answerApplicants(service, always); // still thinks
  // Ten seconds on, the application is older than the eight seconds of thought, which it wasn't in
  // the call before.
  const later = { ...service, now: () => Date.now() + 10_000 };
  answerApplicants(later, always);
  expect((await me.groups.getGroupInfo({ groupId: id })).groupInfo).toMatchObject({ isInGroup: true });
  talkInGroups(service, always);
  const last = service.database.get<{ receiver: bigint }>('SELECT receiver FROM message ORDER BY id DESC LIMIT 1');
  expect(last).toEqual({ receiver: id });

  const { groupId } = await me.groups.createGroup({ name: 'Tea' });
  joinGroupsOfOthers(afterAWhile(), always);
  expect((await me.groups.getGroupInfo({ groupId })).groupInfo).toMatchObject({ memberNumber: 2 });

  const [guest] = membersOf(service, groupId).filter((uid) => uid !== me.uid);
  // Leaves the guest as the only one who could come. With others in the table, one of them might
  // join and hide whether the guest is really passed over. The later tests find only this guest in
  // world_person as well.
  service.database.run('DELETE FROM world_person WHERE uid <> ?', [guest!]);
  await me.groups.dropOutGroup({ groupId, uid: [guest!] });
  joinGroupsOfOthers(afterAWhile(), always); // nobody else is left, and who was put out stays away
  expect(membersOf(service, groupId)).toEqual([me.uid]);

  // Only who looks after the group can call them back so soon.
  const member = signedInPerson(service, {}, { groups: Group });
  await member.groups.joinGroupWithValidation({ groupId });
  const joinCalledBy = async ({ groups }: typeof me) => {
    await groups.inviteJoinGroup({ groupId, inviteUidList: [guest!] });
    return joinGroup(service, groupId, guest!, { reason: 'Hello again' });
  };
  // The plain member has to try first: once the owner's call has succeeded, the guest is in the
  // group again. As joinCalledBy is async, an error thrown by joinGroup arrives as a rejection
  // too.
  await expect(joinCalledBy(member)).rejects.toThrow('3 days');
  expect(await joinCalledBy(me)).toEqual({ joinStatus: JoinStatus.JOIN_PASS });
});

test('a friend of the world calls who is in no group yet into one of theirs, once', () => {
  const { uid } = signedInPerson(service);
  vi.spyOn(service, 'connected').mockReturnValue([uid]);
  const { friend } = service.database.get<{ friend: bigint }>(
    `SELECT uid AS friend FROM group_member JOIN world_person USING (uid) JOIN chat_group ON id = group_id
     WHERE attribute = ${GroupAttribute.PUBLIC} AND NOT family LIMIT 1`,
  )!;
  // Both directions are needed, since inviteFriends looks for a follow and its counterpart, both
  // older than five minutes. That is why the first call below finds nothing.
  setFollow(service, uid, friend);
  setFollow(service, friend, uid);
  const invitations = () => service.database.all('SELECT * FROM group_invitation WHERE uid = ?', [uid]);
  inviteFriends(service, always);
  expect(invitations()).toEqual([]);
  // The second round meets the invitation from the first and skips this person; the list below
  // must match in length, so a second one would fail.
  for (let time = 0; time < 2; time++) inviteFriends(afterAWhile(), always);
  expect(invitations()).toMatchObject([{ inviter: friend }]);
});

test('a group whose owner has deleted their account belongs to a member who is real, though the world’s people came before', async () => {
  const [ana, ben] = ['Ana', 'Ben'].map((nickname) => signedInPerson(service, { nickname }, { groups: Group }));
  const { groupId } = await ana!.groups.createGroup({ name: 'Tea' });
  // The world's person comes in before Ben, so going by time alone they would inherit. heirOf puts
  // real people first.
  letIn(service, groupId, service.database.get<{ uid: bigint }>('SELECT uid FROM world_person LIMIT 1')!.uid);
  await ben!.groups.joinGroupWithValidation({ groupId });
  await ana!.groups.setMute({ groupId, status: MuteStatus.BANNING, members: [ben!.uid] });
  service.forgetPerson(ana!.uid);
  expect(groupOf(service, groupId).owner).toBe(ben!.uid);
  expect((await ben!.groups.getMute({ groupId })).muteMemberList).toEqual([]); // nobody else could take it back
});
