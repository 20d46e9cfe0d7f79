import { expect, test, vi } from 'vitest';
import { Group } from '#proto/group/group_pb';
import { signedInPerson, useService } from '#server/testing';
import type { Random } from '#server/world/random';
import { membersOf } from './groups';
import { answerApplicants, joinGroupsOfOthers, talkInGroups } from './life';

const service = await useService({ world: 'still' });
const always: Random = { next: () => 0, below: () => 0, pick: (list) => list[0]!, chance: () => true };

test('the world’s people answer who would like to join, greet them, and come into the groups of others', async () => {
  const me = signedInPerson(service, { nickname: 'Ana' }, { groups: Group });
  vi.spyOn(service, 'connected').mockReturnValue([me.uid]);
  const { id } = service.database.get<{ id: bigint }>('SELECT id FROM chat_group WHERE validation = 1')!;
  await me.groups.joinGroupWithValidation({ groupId: id, joinReason: 'I learn Spanish' });
  answerApplicants(service, always); // still thinks
  const later = { ...service, now: () => Date.now() + 10_000 };
  answerApplicants(later, always);
  expect((await me.groups.getGroupInfo({ groupId: id })).groupInfo).toMatchObject({ isInGroup: true });
  talkInGroups(service, always);
  const last = service.database.get<{ receiver: bigint }>('SELECT receiver FROM message ORDER BY id DESC LIMIT 1');
  expect(last).toEqual({ receiver: id });

  const { groupId } = await me.groups.createGroup({ name: 'Tea' });
  joinGroupsOfOthers(service, always);
  expect((await me.groups.getGroupInfo({ groupId })).groupInfo).toMatchObject({ memberNumber: 2 });

  const [guest] = membersOf(service, groupId).filter((uid) => uid !== me.uid);
  service.database.run('DELETE FROM world_person WHERE uid <> ?', [guest!]);
  await me.groups.dropOutGroup({ groupId, uid: [guest!] });
  joinGroupsOfOthers(service, always); // nobody else is left, and who was put out stays away
  expect(membersOf(service, groupId)).toEqual([me.uid]);
});
