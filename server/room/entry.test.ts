/*
 * Plays an owner, a guest and others against one locked room and checks by which doors they come
 * in. Most tests call the room's methods as an app would and compare the reason of the refusal, or
 * 'allowed'; a few write to the database or call the server's functions directly to set the scene.
 * The answers follow the order of checks in needEntry: owner or already inside, block, ban,
 * invitation, password. What the room was told meanwhile is read through told().
 */
import { create } from '@bufbuild/protobuf';
import { expect, test } from 'vitest';
import { OperateAdminOp } from '#proto/channel/settings_pb';
import { ChannelInfoSchema } from '#proto/core/channel_pb';
import { ChannelAdminRole } from '#proto/core/enums_pb';
import { Friendship } from '#proto/friendship/friendship_pb';
import { Messenger } from '#proto/messenger/messenger_pb';
import { PeerType } from '#proto/messenger/peer_pb';
import { openSession } from '#server/account/sessions';
import { roomItemsOf } from '#server/home/roomItems';
import { callAs, signedInPerson } from '#server/testing';
import { ban } from './entry';
import { entryKey } from './entryKeys';
import { forgetPerson } from './joining';
import { isInRoom } from './rights';
import { roomOf } from './rooms';
import { changeSettings, Named } from './settings';
import { channelId, guest, keyOf, newPerson, owner, reasonOf, service, told } from './testing';

test('a locked room opens for its password and its owner', async () => {
  expect(await reasonOf(guest.room.getChannelOnlineMemberList({ channelId }))).toBe('NOT_IN_CHANNEL');
  expect(await reasonOf(guest.room.getChannelMemberList({ channelId }))).toBe('NOT_IN_CHANNEL');
  // A missing password and a wrong one give the same reason, but only the wrong one counts as a
  // guess in needPassword.
  expect(await reasonOf(guest.room.quickJoinChannel({ channelId }))).toBe('CHANNEL_LOCKED');
  expect(await reasonOf(guest.room.quickJoinChannel({ channelId, password: 'sugar' }))).toBe('CHANNEL_LOCKED');
  expect((await guest.room.quickJoinChannel({ channelId, password: 'milk' })).channelInfo?.name).toBe('Tea');
  await owner.room.quickJoinChannel({ channelId });
  expect((await guest.room.getChannelOnlineMemberList({ channelId })).totalCount).toBe(2);
});

test('strangers neither see who sits in a locked room nor guess its password for long', async () => {
  await owner.room.quickJoinChannel({ channelId });
  await owner.room.operateMic({ channelId, operation: { case: 'holdMicReq', value: { micId: 1 } } });
  const cardFor = (uid: bigint) => roomItemsOf(service, [channelId], uid, 'en')[0]?.channelInfo;
  // The card still says that one seat is taken, but not by whom. The owner, asking for the same
  // card, finds their own uid in it.
  expect(cardFor(guest.uid)).toMatchObject({ onMicCount: 1, onMicUsers: [], memberUids: [] });
  expect(cardFor(owner.uid)).toMatchObject({ memberUids: [owner.uid] });
  // The slogan is written straight into the table, so that nothing but the reading of the card is
  // tried here: empty for a stranger, whole for the owner.
  service.database.run("UPDATE room SET slogan = 'Only for us' WHERE id = ?", [channelId]);
  const stranger = signedInPerson(service).uid;
  expect([stranger, owner.uid].map((uid) => cardFor(uid)?.slogan)).toEqual(['', 'Only for us']);
  expect(await reasonOf(guest.room.getMicList({ channelId }))).toBe('NOT_IN_CHANNEL');
  // needPassword counts a try before it compares. Ten wrong ones use up what is allowed, so the
  // eleventh is refused even though 'milk' is right.
  for (let guess = 0; guess < 10; guess++) {
    expect(await reasonOf(guest.room.quickJoinChannel({ channelId, password: `000${guess}` }))).toBe('CHANNEL_LOCKED');
  }
  expect(await reasonOf(guest.room.quickJoinChannel({ channelId, password: 'milk' }))).toBe('TOO_MANY_TRIES');
});

test('whom the owner has blocked can not come in, whichever way they know the room', async () => {
  // The password is right here, so the refusal can only come from the block, which needEntry looks
  // at before bans, invitations and passwords.
  service.database.run('INSERT INTO block (uid, target, since) VALUES (?, ?, 0)', [owner.uid, guest.uid]);
  expect(await reasonOf(guest.room.quickJoinChannel({ channelId, password: 'milk' }))).toBe('BLOCKED');
});

test('who is inside leaves the room when its owner blocks them, and with the room when that is closed', async () => {
  const friend = newPerson();
  for (const { room } of [owner, guest, friend]) await room.quickJoinChannel({ channelId, password: 'milk' });
  // The guest is made an admin first, to show that a block takes away the role as well as the
  // place: afterwards two people are left, the owner and the friend, and renaming the room is
  // refused.
  await owner.room.operateAdmin({ channelId, targetUid: guest.uid, op: OperateAdminOp.ADD, role: ChannelAdminRole.ADMIN });
  await callAs(service, Friendship, owner.token).block({ uid: guest.uid });
  expect((await friend.room.getChannelOnlineMemberList({ channelId })).totalCount).toBe(2);
  expect(await reasonOf(guest.room.updateChannel({ channelId, flag: 1n, info: { name: 'Mine' } }))).toBe('NO_PERMISSION');

  // Forgetting the owner closes their room. The friend, who did nothing, gets the closing message
  // and is no longer inside.
  forgetPerson(service, owner.uid);
  expect(told().findLast(({ case: kind }) => kind === 'toastMessage')).toMatchObject({
    value: { localizableString: { id: 'channel_closed_toast' } },
  });
  expect(isInRoom(service, friend.uid, channelId)).toBe(false);
});

test('who has just joined Vemo is greeted once, however often they come in', async () => {
  for (let time = 0; time < 2; time++) {
    await guest.room.quickJoinChannel({ channelId, password: 'milk' });
    await guest.room.leaveChannel({ channelId });
  }
  // Events of other kinds become an empty list and vanish in flatMap, while each announced entry
  // leaves its firstEnter. Two entries that were both announced would give two items, so the
  // single true also proves that the second went unannounced.
  const greeted = told().flatMap((event) =>
    event.case === 'channelOnlineEvent' && event.value.event.case === 'enter' ? event.value.event.value.enterWelcome?.firstEnter : [],
  );
  expect(greeted).toEqual([true]); // who comes back at once isn’t announced anew
});

test('whoever is put out stays out, and only managers put out', async () => {
  await owner.room.quickJoinChannel({ channelId });
  await guest.room.quickJoinChannel({ channelId, password: 'milk' });
  // The guest is inside and knows the password, yet neither gives the right to put somebody out.
  expect(await reasonOf(guest.room.leaveChannel({ channelId, kickOut: { targetUid: owner.uid } }))).toBe('NO_PERMISSION');
  const { kickOutDuration } = await owner.room.leaveChannel({ channelId, kickOut: { targetUid: guest.uid } });
  expect(kickOutDuration).toBeGreaterThan(0n);
  // The right password doesn't help while the ban lasts: needEntry gives up on a banned person
  // before it comes to needPassword.
  expect(await reasonOf(guest.room.quickJoinChannel({ channelId, password: 'milk' }))).toBe('KICKED_OUT');
  expect(told()).toContainEqual(
    expect.objectContaining({ value: expect.objectContaining({ event: expect.objectContaining({ case: 'kick' }) }) }),
  );
});

test('only managers change the room, and its password reaches nobody else', async () => {
  for (const { room } of [owner, guest]) await room.quickJoinChannel({ channelId, password: 'milk' });
  // The flag says which of the settings in info is meant: 4n goes with the password, as 1n goes
  // with the name in the test of the closed room.
  const lock = (person: typeof owner, password: string) => person.room.updateChannel({ channelId, info: { password }, flag: 4n });
  expect(await reasonOf(lock(guest, '1234'))).toBe('NO_PERMISSION');
  expect(await reasonOf(lock(owner, '12345'))).toBe('INVALID_PASSWORD');
  await lock(owner, '4711');
  // JSON.stringify throws on a bigint, so these become strings first. The quotes in the search
  // make it look for 4711 as a whole value, not as digits within a longer number.
  expect(JSON.stringify(told(), (_, value) => (typeof value === 'bigint' ? String(value) : value))).not.toContain('"4711"');
  // The guest is inside already and needs no password to join again; the answer shows them that
  // there is one, but masked.
  expect((await guest.room.quickJoinChannel({ channelId })).channelInfo?.password).toBe('****');
  const late = newPerson();
  // A key names its room, and opensRoom compares that with the room to be entered. The one for the
  // next room number therefore opens nothing here, while the owner's key for this room spares a
  // newcomer the password.
  expect(await reasonOf(late.room.quickJoinChannel({ channelId, shortLivedToken: keyOf(owner, channelId + 1n) }))).toBe('CHANNEL_LOCKED');
  expect(await reasonOf(late.room.quickJoinChannel({ channelId, shortLivedToken: keyOf(owner) }))).toBe('allowed');
});

test('who was put out comes back by a new invitation only', async () => {
  for (const { room } of [owner, guest]) await room.quickJoinChannel({ channelId, password: 'milk' });
  // Made before the guest is put out. opensRoom wants a key that is younger than the ban, so even
  // the owner's own key is worthless afterwards.
  const hoarded = entryKey(service, channelId, owner.uid);
  const friend = newPerson();
  await owner.room.leaveChannel({ channelId, kickOut: { targetUid: guest.uid } });
  const enter = (shortLivedToken: string) => reasonOf(guest.room.quickJoinChannel({ channelId, password: 'milk', shortLivedToken }));
  expect(await enter(hoarded)).toBe('KICKED_OUT');
  expect(await enter(keyOf(friend))).toBe('KICKED_OUT'); // only who looks after the room takes it back
  expect(await enter(keyOf(owner))).toBe('allowed');
});

test('whom the owner has sent the room again after putting them out comes in by any door', async () => {
  for (const { room } of [owner, guest]) await room.quickJoinChannel({ channelId, password: 'milk' });
  const share = () =>
    callAs(service, Messenger, openSession(service, owner.uid, 'phone').accessToken).sendMessage({
      receiver: { type: PeerType.USER, id: guest.uid },
      payload: { content: { case: 'channelShareMessage', value: { channelId } } },
    });
  await share();
  // Times are compared in milliseconds, and the start of the ban is worked out from its end. The
  // pauses keep the first message clearly before it and the second clearly after.
  await new Promise((later) => setTimeout(later, 5));
  await owner.room.leaveChannel({ channelId, kickOut: { targetUid: guest.uid } });
  expect(await reasonOf(guest.room.quickJoinChannel({ channelId }))).toBe('KICKED_OUT');
  await new Promise((later) => setTimeout(later, 5));
  await share();
  // The request carries neither key nor password: needEntry finds the owner's message by itself,
  // since the owner is among those whose calls it looks up.
  expect(await reasonOf(guest.room.quickJoinChannel({ channelId }))).toBe('allowed');
});

test('who was put out doesn’t come back with another account of the same phone', async () => {
  const [again, friend] = [newPerson(), newPerson()];
  // The second account gets a session on the guest's phone. Only the guest is put out, but banOf
  // looks for bans of everybody on that phone; the friend shows that others still come in with the
  // password.
  openSession(service, again.uid, `phone of ${guest.uid}`);
  await owner.room.leaveChannel({ channelId, kickOut: { targetUid: guest.uid } });
  const enter = ({ room }: typeof guest) => reasonOf(room.quickJoinChannel({ channelId, password: 'milk' }));
  expect([await enter(again), await enter(friend)]).toEqual(['KICKED_OUT', 'allowed']);

  // Whom somebody calls back is welcome with both.
  ban(service, channelId, again.uid);
  // Coming in by the owner's key deletes the bans of the whole phone, among them the one just
  // given to the second account, which then needs only the password.
  await guest.room.quickJoinChannel({ channelId, shortLivedToken: keyOf(owner) });
  expect(await enter(again)).toBe('allowed');
});

test('what was sent before opens nothing once there is a new password', async () => {
  // The password is changed by a clock that runs 5 ms ahead, so that the key is older than the new
  // password even when both are made within the same millisecond.
  const [hoarded, later] = [keyOf(owner), { ...service, now: () => Date.now() + 5 }];
  changeSettings(later, roomOf(service, channelId), owner.uid, Named.password, create(ChannelInfoSchema, { password: 'beer' }));
  expect(await reasonOf(guest.room.quickJoinChannel({ channelId, shortLivedToken: hoarded }))).toBe('CHANNEL_LOCKED');
});
