/*
 * Runs createFirstPost against a test service and reads the resulting posts straight from that
 * service's database. A person is signed in once for the file, because createFirstPost does
 * nothing without a current user.
 */
import { beforeAll, expect, test } from 'vitest';
import { recentLog } from '#core/log';
import { unaryCall } from '#core/rpc';
import { currentUserId } from '#core/session';
import { Auth } from '#proto/auth/auth_pb';
import { openSession } from '#server/account/sessions';
import { saveTags } from '#server/profile/tags';
import { signedInPerson } from '#server/testing';
import { connectToService, until } from '#testing';
import { keepLogin } from '../session/login';
import { createFirstPost } from './firstPost';

const service = await connectToService({ world: 'still' });
beforeAll(async () => {
  const { uid } = signedInPerson(service);
  const credential = { case: 'refreshToken', value: openSession(service, uid, '').refreshToken } as const;
  keepLogin(await unaryCall(Auth.method.signInWithRefreshToken, { credential }), false);
});

const posts = () => service.database.all<{ content: string }>('SELECT content FROM post WHERE uid = ?', [currentUserId.value]);

test('what a new person plays is posted once, also when the service is not ready at first', async () => {
  const posting = createFirstPost('mobile_legends');
  // The logged failure shows that the first attempt found no tags. Saving them now falls into the
  // 500 ms pause before the second of three attempts, so that one can succeed.
  await until(() => expect(recentLog().at(-1)?.text).toContain('createAutoPostRetry'));
  expect(posts()).toEqual([]);
  saveTags(service, currentUserId.value, 'mobile_legends', { rank: ['rank_epic'], lane: ['lane_roam'] });
  await posting;
  // A second call for the same game must add no row, which the list of exactly one post below
  // proves.
  await createFirstPost('mobile_legends');
  expect(posts()).toEqual([{ content: 'Mobile Legends · Epic · Roam' }]);
});
