/*
 * Checks that impossible birthdays are turned away on saving, and that a bad one already in the
 * database still gives a readable profile.
 */
import { expect, test } from 'vitest';
import { Profile } from '#proto/profile/profile_pb';
import { signedInPerson, useService } from '#server/testing';

const service = await useService();
const person = () => signedInPerson(service, {}, { profile: Profile });

test('a birthday still to come is refused, and one that is stored breaks no list', async () => {
  const [ana, ben] = [person(), person()];
  const year = new Date().getUTCFullYear() + 1;
  await expect(ana.profile.updateProfile({ birthday: { year, month: 5, day: 1 } })).rejects.toThrow('not possible');
  await expect(ana.profile.updateProfile({ birthday: { year: 2001, month: 2, day: 30 } })).rejects.toThrow('not possible');
  // Written straight into the table, as updateProfile would refuse it. The age must then read 0
  // and not -1.
  service.database.run('UPDATE profile SET birthday = ? WHERE uid = ?', [`${year}-05-01`, ana.uid]);
  expect((await ben.profile.getProfile({ user: { case: 'uid', value: ana.uid } })).userInfo?.age).toBe(0);
});
