/*
 * Checks the rules for seats by sending requests as several people and comparing the refusal
 * reasons, the seats and the events that come of them. The people, the room and the service come
 * from ./testing; where a request would only be in the way, tests call the service's functions
 * directly. reasonOf turns a request into its refusal reason, or 'allowed' when it goes through.
 * Steps within a test build on each other, so their order matters: people must be in the room
 * before they sit, and a mute or ban must stand before it is tried.
 */
import { expect, test } from 'vitest';
import { MicSpaceMode, MicStatus } from '#proto/channel/enums_pb';
import { OperateAdminOp } from '#proto/channel/settings_pb';
import { ChannelAdminRole } from '#proto/core/enums_pb';
import { openSession } from '#server/account/sessions';
import { moveCoins } from '#server/wallet/wallet';
import { enterRoom } from './presence';
import { createRoom, roomOf } from './rooms';
import { leaveSeat, seatsOf, takeSeat } from './seats';
import { become, channelId, guest, newPerson, owner, reasonOf, service, told } from './testing';

test('seats are for those in the room, one each, and every change counts', async () => {
  const sit = (person: typeof guest, micId: number) =>
    person.room.operateMic({ channelId, operation: { case: 'holdMicReq', value: { micId } } });
  // The guest hasn't joined yet, so presence is refused before any seat is looked at.
  expect(await reasonOf(sit(guest, 2))).toBe('NOT_IN_CHANNEL');
  await guest.room.quickJoinChannel({ channelId, password: 'milk' });
  await owner.room.quickJoinChannel({ channelId });
  const first = await sit(guest, 2);
  expect(first.targetSpace).toMatchObject({ micId: 2, micUid: guest.uid });
  expect(await reasonOf(sit(owner, 2))).toBe('MIC_OTHER_USER_HOLDING');

  // Taking seat 3 while sitting on 2 is a move: takeSeat empties the old seat first, so the guest
  // shows up once.
  const second = await sit(guest, 3);
  expect(second.spaces.filter(({ micUid }) => micUid === guest.uid).map(({ micId }) => micId)).toEqual([3]);
  const versions = told().flatMap((event) => (event.case === 'channelOpMic' ? event.value.version : []));
  // Two changes went through, and the move counts as one, not as leaving plus sitting down. The
  // refused attempts raise nothing.
  expect(versions).toEqual([2n, 3n]);
  expect(second.version).toBe(3n);

  const lock = (person: typeof guest) =>
    person.room.operateMic({
      channelId,
      operation: { case: 'setMicStatusReq', value: { micSpace: { micId: 5 }, newStatus: MicStatus.LOCK } },
    });
  expect(await reasonOf(lock(guest))).toBe('NO_PERMISSION');
  await lock(owner);
  // The guest neither asks to unlock nor manages the room, so the locked seat is filtered out in
  // freeSeat.
  expect(await reasonOf(sit(guest, 5))).toBe('MIC_LOCKED');
  const bringUp = (micId: number) =>
    owner.room.operateMic({ channelId, operation: { case: 'hugUpMicReq', value: { micId, targetUid: guest.uid } } });
  // An invitation by a manager unlocks the seat, and sitting down turns LOCK into NORMAL. Index 4
  // is seat 5, as the list is ordered by number from 1.
  expect((await bringUp(5)).spaces[4]).toMatchObject({ micUid: guest.uid, micStatus: MicStatus.NORMAL });
});

test('fewer seats make nobody stand up while one is free', async () => {
  const others = Array.from({ length: 4 }, newPerson);
  for (const [index, { uid }] of [owner, guest, ...others].entries()) {
    enterRoom(service, roomOf(service, channelId), uid);
    // Owner and guest get seats 1 and 2, the four others 5 to 8, which leaves 3 and 4 free.
    takeSeat(service, channelId, uid, { number: index < 2 ? index + 1 : index + 3 });
  }
  // This locks 3 and 4. People who lose their seat must still be able to move there, because
  // changeSeatCount lets them onto locked seats while auto_lock is on.
  await owner.room.operateMic({ channelId, operation: { case: 'autoLockReq', value: { autoLock: true } } });
  await owner.room.operateMic({ channelId, operation: { case: 'setMicCountReq', value: { micCount: 5 } } });
  // Seats 6, 7 and 8 go. Their people move in seat order: others[1] to 3 and others[2] to 4, while
  // others[3] finds nothing free and stands up. others[0] stays on 5.
  expect(seatsOf(service, channelId).map(({ micUid }) => micUid)).toEqual(
    [owner, guest, others[1], others[2], others[0]].map((one) => one!.uid),
  );
});

test('who is banned from the chat neither writes nor talks until the ban is lifted', async () => {
  for (const { room } of [owner, guest]) await room.quickJoinChannel({ channelId, password: 'milk' });
  const sit = () => guest.room.operateMic({ channelId, operation: { case: 'holdMicReq', value: { micId: 2 } } });
  const rule = (kind: 'forbidUser' | 'permitUser') =>
    owner.room.operateSpeakingPermission({ channelId, operation: { case: kind, value: { targetUidList: [guest.uid] } } });
  await sit();
  await rule('forbidUser');
  // The ban also takes the guest off the seat they had, not just off later ones.
  expect(seatsOf(service, channelId).filter(({ micUid }) => micUid)).toEqual([]);
  expect(await reasonOf(sit())).toBe('SILENCED');
  expect(await reasonOf(guest.room.joinWaitMicList({ channelId }))).toBe('SILENCED');
  const again = newPerson();
  // The ban names the guest alone. This other person shares nothing with them here but the text
  // that the session is opened with, and is silenced too.
  openSession(service, again.uid, `phone of ${guest.uid}`);
  await again.room.quickJoinChannel({ channelId, password: 'milk' });
  expect(await reasonOf(again.room.joinWaitMicList({ channelId }))).toBe('SILENCED');
  await rule('permitUser');
  expect(await reasonOf(sit())).toBe('allowed');
});

test('who is muted stays so on every seat, and whoever comes after them on theirs is heard', async () => {
  const next = newPerson();
  for (const { room } of [owner, guest, next]) await room.quickJoinChannel({ channelId, password: 'milk' });
  const sit = ({ room }: typeof guest, micId: number) =>
    room.operateMic({ channelId, operation: { case: 'holdMicReq', value: { micId } } });
  const set = (micId: number, newStatus: MicStatus) =>
    owner.room.operateMic({ channelId, operation: { case: 'setMicStatusReq', value: { micSpace: { micId }, newStatus } } });
  const statusOf = (number: number) => seatsOf(service, channelId).find(({ micId }) => micId === number)?.micStatus;
  await sit(guest, 2);
  await set(2, MicStatus.MUTE);
  await sit(guest, 3);
  // The mute belongs to the person: emptySeatOf reopens seat 2 behind them, and sit mutes seat 3
  // because room_visit still notes it.
  expect([statusOf(2), statusOf(3)]).toEqual([MicStatus.NORMAL, MicStatus.MUTE]);
  await guest.room.leaveChannel({ channelId });
  await sit(next, 3);
  expect(statusOf(3)).toBe(MicStatus.NORMAL);
  await guest.room.quickJoinChannel({ channelId, password: 'milk' });
  await sit(guest, 2);
  // Leaving the room doesn't wipe the note in room_visit, so coming back within the hour of
  // MUTED_MS brings the mute back.
  expect(statusOf(2)).toBe(MicStatus.MUTE);
  await set(2, MicStatus.NORMAL);
  await sit(guest, 4);
  // Opening seat 2 while the guest sat there cleared the note, so nothing follows them to seat 4.
  expect(statusOf(4)).toBe(MicStatus.NORMAL);
});

test('whom somebody has muted, nobody below them makes heard again, nor who locks the seat a moment too late', async () => {
  const [helper, other] = [newPerson(), newPerson()];
  for (const { room } of [owner, helper, other, guest]) await room.quickJoinChannel({ channelId, password: 'milk' });
  // Both get the same role, so neither stands above the other, while the owner stands above both.
  for (const { uid: targetUid } of [helper, other])
    await owner.room.operateAdmin({ channelId, targetUid, op: OperateAdminOp.ADD, role: ChannelAdminRole.ADMIN });
  const { micId } = takeSeat(service, channelId, guest.uid, { number: 3 });
  // Gives the outcome together with the seat's status afterwards, since a request can be allowed
  // and yet change nothing.
  const set = async ({ room }: typeof guest, newStatus: MicStatus) => {
    const reason = await reasonOf(
      room.operateMic({ channelId, operation: { case: 'setMicStatusReq', value: { micSpace: { micId }, newStatus } } }),
    );
    return [reason, seatsOf(service, channelId).find((seat) => seat.micId === micId)?.micStatus];
  };
  const { LOCK, MUTE, NORMAL } = MicStatus;
  expect([await set(helper, MUTE), await set(other, NORMAL)]).toEqual([
    ['allowed', MUTE],
    ['allowed', NORMAL],
  ]);
  expect(await set(owner, MUTE)).toEqual(['allowed', MUTE]);
  // The helper can't lift the owner's mute. The owner's lock is accepted but dropped, as
  // setStatusOf returns early for a muted person, so the status stays MUTE.
  expect([await set(helper, NORMAL), await set(owner, LOCK)]).toEqual([
    ['NO_PERMISSION', MUTE],
    ['allowed', MUTE],
  ]);
  const kickOut = { targetUid: guest.uid };
  expect((await helper.room.preKickOutCheck({ channelId, kickOut })).muteForbidden).toBe(true);
  expect(await set(owner, NORMAL)).toEqual(['allowed', NORMAL]);
});

test('who waits for a seat leaves the queue with it', async () => {
  become(106n);
  for (const { room } of [owner, guest]) await room.quickJoinChannel({ channelId, password: 'milk' });
  await guest.room.joinWaitMicList({ channelId });
  expect((await owner.room.getWaitMicList({ channelId })).list).toMatchObject([{ uid: guest.uid, nickname: 'Ana' }]);
  // Without a seat number the first that fits is taken, and takeSeat removes the person from the
  // queue on the way.
  await owner.room.operateMic({ channelId, operation: { case: 'hugUpMicReq', value: { targetUid: guest.uid } } });
  expect((await owner.room.getWaitMicList({ channelId })).list).toEqual([]);
  expect(await reasonOf(guest.room.joinWaitMicList({ channelId }))).toBe('ON_MIC');
});

test('who is invited twice keeps their seat, and nobody waits any more where seats can be taken', async () => {
  become(106n);
  for (const { room } of [owner, guest]) await room.quickJoinChannel({ channelId, password: 'milk' });
  const invite = async () => {
    const operation = { case: 'hugUpMicReq', value: { targetUid: guest.uid } } as const;
    return (await owner.room.operateMic({ channelId, operation })).spaces.find(({ micUid }) => micUid === guest.uid)?.micId;
  };
  // The second invitation names no seat, so takeSeat returns the one the guest already has instead
  // of moving them on to seat 2.
  expect([await invite(), await invite()]).toEqual([1, 1]);

  // Somebody on a seat can't join the queue, so the guest has to stand up first.
  await guest.room.operateMic({ channelId, operation: { case: 'releaseMicReq', value: {} } });
  await guest.room.joinWaitMicList({ channelId });
  const fixed = { micSpaceMode: MicSpaceMode.FIXED_MODE, fixedMicCount: 5 };
  await owner.room.operateMic({ channelId, operation: { case: 'setMicSpaceModeReq', value: fixed } });
  expect((await owner.room.getWaitMicList({ channelId })).list).toEqual([]);
});

test('where companions are hired, seats are for the host, for who can pay, and for companions', async () => {
  const id = createRoom(service, { ownerUid: owner.uid, name: 'Duo', tabId: 107 });
  for (const { room } of [owner, guest]) await room.quickJoinChannel({ channelId: id });
  const sit = ({ room }: typeof owner, micId: number) =>
    reasonOf(room.operateMic({ channelId: id, operation: { case: 'holdMicReq', value: { micId } } }));
  // The guest is no manager, has too few coins and is no companion, so each seat refuses them for
  // its own reason.
  expect([await sit(guest, 1), await sit(guest, 2), await sit(guest, 3)]).toEqual([
    'MIC_HOST_ONLY',
    'BALANCE_NOT_ENOUGH',
    'MIC_COMPANION_ONLY',
  ]);
  // Exactly CUSTOMER_COINS, the least that opens the customer's seat.
  moveCoins(service, { requestId: 'just enough', to: guest.uid, amount: 700, reason: 'top up' });
  expect([await sit(owner, 1), await sit(guest, 2)]).toEqual(['allowed', 'allowed']);

  // Who wants any seat gets the one that fits: companions sit among their like, also with a full purse.
  const companion = newPerson();
  service.database.run("INSERT INTO companion_skill (uid, collection, price) VALUES (?, 'mobile_legends', 10)", [companion.uid]);
  moveCoins(service, { requestId: 'a full purse', to: companion.uid, amount: 700, reason: 'top up' });
  // Seat 2 must be free, or the companion would get seat 3 merely because nothing else was left.
  leaveSeat(service, guest.uid);
  await companion.room.quickJoinChannel({ channelId: id });
  // The companion could pay for seat 2 but didn't ask for it by number, so fitsOrder passes it
  // over and gives 3. The guest, no companion, then gets 2.
  expect([takeSeat(service, id, companion.uid).micId, takeSeat(service, id, guest.uid).micId]).toEqual([3, 2]);
});
