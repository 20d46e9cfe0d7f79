/*
 * Tries out visits to profiles: how they are counted and listed, who leaves none, and how people
 * of the world make them by themselves. Visits are recorded by the visitor and read by the host,
 * each through their own signed-in calls. All tests use one service and its database, so each
 * makes new people instead of relying on those of another.
 */
import { expect, test } from 'vitest';
import { Friendship } from '#proto/friendship/friendship_pb';
import { PrivacyTypeTyp } from '#proto/profile/privacy_pb';
import { Profile } from '#proto/profile/profile_pb';
import { createRandom } from '#server/base/random';
import { enterRoom } from '#server/room/presence';
import { createRoom, roomOf } from '#server/room/rooms';
import { signedInPerson, useService } from '#server/testing';
import { lookAtPeople } from './visits';

const service = await useService({ world: 'still' });
const person = (nickname: string) => signedInPerson(service, { nickname, country: 'ID' }, { profile: Profile, friends: Friendship });

test('people learn who has looked at their profile, how often, and what of it is new', async () => {
  const [ana, ben, cleo] = ['Ana', 'Ben', 'Cleo'].map(person);
  await ben!.profile.addVisitRecord({ host: ana!.uid });
  await cleo!.profile.addVisitRecord({ host: ana!.uid });
  await ana!.profile.addVisitRecord({ host: ana!.uid }); // oneself is no visitor
  await ana!.profile.markVisitorsAsRead({});
  // Ben comes again after Ana has read her list, so his entry is new once more and counts 2, while
  // Cleo's stays read.
  await ben!.profile.addVisitRecord({ host: ana!.uid });

  const first = await ana!.profile.getVisitors({ count: 1 });
  expect(first.visitors).toMatchObject([{ nickname: 'Ben', visitTimes: 2, read: false, country: { code: 'ID' } }]);
  // Goes on from where the first page ended; a loadMore of 0 says that nobody is left.
  const second = await ana!.profile.getVisitors({ count: 1, loadMore: first.loadMore });
  expect(second).toMatchObject({ visitors: [{ nickname: 'Cleo', visitTimes: 1, read: true }], loadMore: 0n });

  await expect(ben!.profile.addVisitRecord({ host: 999n })).rejects.toThrow('not here any more');
});

test('who wants to leave no trace leaves none, and neither does anybody who is blocked', async () => {
  const [ana, ben, cleo] = ['Ana', 'Ben', 'Cleo'].map(person);
  const choice = { case: 'boolChoice', value: { isOn: false } } as const;
  // Ben switches his traces off before he visits, so nothing of him may show up in the next list.
  await ben!.profile.setPrivacySetting({ privacySettingList: [{ privacyType: { typ: PrivacyTypeTyp.VISIT_TRACE }, choice }] });
  await ben!.profile.addVisitRecord({ host: ana!.uid });
  await cleo!.profile.addVisitRecord({ host: ana!.uid });
  expect((await ana!.profile.getVisitors({})).visitors.map(({ nickname }) => nickname)).toEqual(['Cleo']);
  // Gives each of the two a visit from the other, so that there is something to hide in both
  // directions.
  await ana!.profile.addVisitRecord({ host: cleo!.uid });
  // Written straight into the table, with Ana as the one who blocks. Cleo's visit before the block
  // has to vanish along with the one after it.
  service.database.run('INSERT INTO block (uid, target, since) VALUES (?, ?, 0)', [ana!.uid, cleo!.uid]);
  await cleo!.profile.addVisitRecord({ host: ana!.uid });
  for (const { profile } of [ana!, cleo!]) expect((await profile.getVisitors({})).visitors).toEqual([]);
});

test('people of the world look at somebody new in their room, once', async () => {
  const eve = person('Eve');
  const room = createRoom(service, { ownerUid: eve.uid, name: 'Tea', tabId: 101 });
  const { uid } = service.database.get<{ uid: bigint }>('SELECT uid FROM world_person LIMIT 1')!;
  // Both have to be in the same room, since that is where lookAtPeople is expected to find
  // somebody to look at.
  for (const each of [eve.uid, uid]) enterRoom(service, roomOf(service, room), each);
  // Each chance comes true, so the outcome doesn't hang on luck: three rounds could make three
  // visits, and only the rule of looking once keeps it at one.
  const always = { ...createRandom(1), chance: () => true };
  for (let time = 0; time < 3; time++) lookAtPeople(service, always);
  expect((await eve.profile.getVisitors({})).visitors).toMatchObject([{ uid, visitTimes: 1 }]);
});
