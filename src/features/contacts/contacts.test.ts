/*
 * Runs the contacts against a service that all tests here share, with two new people for each
 * test. The first is signed in on this device, and the second acts through a client of their own.
 * What arrives by push or by a sync nobody awaits is polled with `until`; where a test awaits
 * `syncContacts` itself, it can look at once.
 */
import '#freshIndexedDb';
import { beforeAll, beforeEach, expect, test } from 'vitest';
import { openUserDatabase } from '#core/database/database';
import { keepPersonalPush } from '#core/push/pushStream';
import { appScope, endSession, sessionScope, startSession } from '#core/session';
import { forgetPerson } from '#core/store/forgetPerson';
import { Friendship } from '#proto/friendship/friendship_pb';
import { Profile } from '#proto/profile/profile_pb';
import { callAs, signedInPerson } from '#server/testing';
import { connectToService, until } from '#testing';
import { avatarUrl } from '#ui/pictures/addresses';
import { contactOf, listContacts, Relation } from './contacts';
import { checkRelation, followUser, keepContacts, myContactsCount, syncContacts, unfollowUser } from './following';

const service = await connectToService();
beforeAll(async () => {
  // This hangs on the app's scope, since sessions end and start again within a test.
  keepPersonalPush(appScope);
});

/**
 * `friends` calls the service directly, so what is done with it reaches this device only by push
 * or sync.
 */
const newPerson = (nickname: string) => signedInPerson(service, { nickname }, { friends: Friendship });
let me: ReturnType<typeof newPerson>;
let ben: ReturnType<typeof newPerson>;
async function signIn() {
  // The database is opened before the session starts, because `keepContacts` begins work that
  // reads and writes it.
  await openUserDatabase(me.uid);
  startSession(me.uid, me.token);
  keepContacts(sessionScope());
}
beforeEach(async () => {
  [me, ben] = [newPerson('Ana'), newPerson('Ben')];
  await signIn();
});

/**
 * Asks only for people whom one follows, so an empty list may still leave somebody known as
 * `FOLLOWED_BY`.
 */
const stored = async () => (await listContacts([Relation.FOLLOWING, Relation.FRIEND], 0, 20)).map(({ uid, relation }) => [uid, relation]);

test('two who follow each other are friends, here and after they part', async () => {
  await followUser(ben.uid, 'test');
  expect(contactOf(ben.uid).value).toMatchObject({ nickname: 'Ben', relation: Relation.FOLLOWING });
  await ben.friends.follow({ toUid: me.uid });
  await until(async () => expect(await stored()).toEqual([[ben.uid, Relation.FRIEND]]));
  await until(() => expect(myContactsCount.value).toMatchObject({ friendsCount: 1 }));

  await unfollowUser(ben.uid);
  // Needs no `until`: `unfollowUser` takes the `FOLLOWING` bit from `FRIEND` before it resolves.
  // The stored row goes later, with the sync it starts.
  expect(contactOf(ben.uid).value?.relation).toBe(Relation.FOLLOWED_BY);
  await until(async () => expect(await stored()).toEqual([]));
});

test('nobody seems to follow somebody any more who has blocked them', async () => {
  await followUser(ben.uid, 'test');
  await ben.friends.follow({ toUid: me.uid });
  await until(async () => expect(await stored()).toEqual([[ben.uid, Relation.FRIEND]]));
  await ben.friends.block({ uid: me.uid });
  await until(() => expect(contactOf(ben.uid).value?.relation).toBe(Relation.RELATION_UNDEFINED));
});

test('what happened elsewhere comes with the next sign-in', async () => {
  await me.friends.follow({ toUid: ben.uid });
  await syncContacts();
  endSession();
  // Ben follows while nobody is signed in here, so only the next sync can tell of it.
  await ben.friends.follow({ toUid: me.uid });
  await signIn();
  await syncContacts();
  expect(await stored()).toEqual([[ben.uid, Relation.FRIEND]]);
  endSession();
  await forgetPerson(me.uid);
  await signIn();
  await syncContacts();
  expect(await stored()).toEqual([[ben.uid, Relation.FRIEND]]);
});

test('who has another name now is found under it, and whom one follows last stands first, also after signing in again', async () => {
  const cleo = newPerson('Cleo');
  for (const { uid } of [ben, cleo]) {
    await followUser(uid, 'test');
    // The list is sorted by time and then by uid, so two follows at the same moment could stand in
    // the wrong order.
    await new Promise((resolve) => setTimeout(resolve, 5));
  }
  await callAs(service, Profile, ben.token).updateProfile({ nickname: 'Benjamin' });
  await syncContacts();
  expect(await listContacts([Relation.FOLLOWING], 0, 20, 'jamin')).toMatchObject([{ uid: ben.uid }]);
  const order = [cleo, ben].map(({ uid }) => [uid, Relation.FOLLOWING]);
  expect(await stored()).toEqual(order);
  endSession();
  await forgetPerson(me.uid);
  await signIn();
  await syncContacts();
  expect(await stored()).toEqual(order);
});

test('the new picture of somebody whom one follows shows everywhere', async () => {
  await followUser(ben.uid, 'test');
  await syncContacts();
  // Taken after a sync, so that the later difference comes from the new picture alone.
  const before = avatarUrl('user', ben.uid, '');
  const profile = callAs(service, Profile, ben.token);
  const { uploadUrl } = await profile.uploadAvatar({});
  await fetch(new URL(uploadUrl!.url, service.address), { method: 'PUT', body: new Uint8Array([255, 216, 255, 224, 0, 0]) });
  await profile.saveAvatar({ objectKey: uploadUrl!.objectKey });
  await syncContacts();
  expect(avatarUrl('user', ben.uid, '')).not.toBe(before);
});

test('a relation is asked for once in ten minutes, and never that of the app’s own accounts', async () => {
  const [first, second] = await Promise.all([checkRelation(ben.uid, 'test'), checkRelation(ben.uid, 'test')]);
  // `toBe` wants the very same object: the second call gets the promise that the first one left in
  // `checks`.
  expect(first).toBe(second);
  expect(first?.relation).toBe(Relation.RELATION_UNDEFINED);
  // 10,000 is the lowest reserved uid, so no call is made.
  expect(await checkRelation(10_000n, 'test')).toBeUndefined();
  // A check stores nobody new; it only renews rows that exist.
  expect(await stored()).toEqual([]);
});
