import 'fake-indexeddb/auto';
import { afterAll, afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { openUserDatabase } from '#core/database/database';
import { keepPersonalPush } from '#core/push/pushStream';
import { setServer } from '#core/rpc/endpoints';
import { appScope, endSession, sessionScope, startSession } from '#core/session';
import { Friendship } from '#proto/friendship/friendship_pb';
import { provideWebSocket } from '#server/connection/webSocketForNode';
import { type RunningService, startService } from '#server/service';
import { callAs, signedInPerson } from '#server/testing';
import { contactOf, listContacts, Relation } from './contacts';
import { checkRelation, followUser, keepContacts, myContactsCount, syncContacts, unfollowUser } from './following';

let service: RunningService;
beforeAll(async () => {
  provideWebSocket();
  service = await startService();
  setServer(service.address);
  keepPersonalPush(appScope);
});
afterAll(() => service.close());

const newPerson = (nickname: string) => {
  const { uid, token } = signedInPerson(service, { nickname });
  return { uid, token, friends: callAs(service, Friendship, token) };
};
let me: ReturnType<typeof newPerson>;
let ben: ReturnType<typeof newPerson>;
async function signIn() {
  await openUserDatabase(me.uid);
  startSession(me.uid, me.token);
  keepContacts(sessionScope());
}
beforeEach(async () => {
  [me, ben] = [newPerson('Ana'), newPerson('Ben')];
  await signIn();
});
afterEach(endSession);

const stored = async () => (await listContacts([Relation.FOLLOWING, Relation.FRIEND], 0, 20)).map(({ uid, relation }) => [uid, relation]);

test('two who follow each other are friends, here and after they part', async () => {
  await followUser(ben.uid, 'test');
  expect(contactOf(ben.uid).value).toMatchObject({ nickname: 'Ben', relation: Relation.FOLLOWING });
  await ben.friends.follow({ toUid: me.uid });
  await vi.waitFor(async () => expect(await stored()).toEqual([[ben.uid, Relation.FRIEND]]));
  await vi.waitFor(() => expect(myContactsCount.value).toMatchObject({ friendsCount: 1 }));

  await unfollowUser(ben.uid);
  expect(contactOf(ben.uid).value?.relation).toBe(Relation.FOLLOWED_BY);
  await vi.waitFor(async () => expect(await stored()).toEqual([]));
});

test('what happened elsewhere comes with the next sign-in', async () => {
  await me.friends.follow({ toUid: ben.uid });
  await syncContacts();
  endSession();
  await ben.friends.follow({ toUid: me.uid });
  await signIn();
  await syncContacts();
  expect(await stored()).toEqual([[ben.uid, Relation.FRIEND]]);
});

test('a relation is asked for once in ten minutes, and never that of the app’s own accounts', async () => {
  const [first, second] = await Promise.all([checkRelation(ben.uid, 'test'), checkRelation(ben.uid, 'test')]);
  expect(first).toBe(second);
  expect(first?.relation).toBe(Relation.RELATION_UNDEFINED);
  expect(await checkRelation(10_000n, 'test')).toBeUndefined();
  expect(await stored()).toEqual([]);
});
