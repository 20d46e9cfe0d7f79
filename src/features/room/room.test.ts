/*
 * Runs the client's room against a connected test service, with `me` as the client under test and
 * `owner` and others acting through direct calls. Each test starts with a fresh locked room that
 * the owner has already entered. Some tests write to the database or silence the pushes, so that
 * client and service disagree and the client has to notice it. Since changes arrive
 * asynchronously, most results are awaited with `until`; a plain `expect` marks what must hold at
 * that very moment.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { postEvent } from '#core/events';
import { keepHeartbeat, roomCorrected } from '#core/heartbeat';
import { interceptors } from '#core/rpc/interceptors';
import { sessionScope, startSession } from '#core/session';
import { Channel } from '#proto/channel/channel_pb';
import { MicStatus } from '#proto/channel/enums_pb';
import type { HoldMicReq, HugUpMicReq, OperateMicReq, SetMicStatusReq } from '#proto/channel/seats_pb';
import { createPerson } from '#server/account/accounts';
import { roomTabOf } from '#server/configuration/tabs';
import { switchTab } from '#server/home/ownRoom';
import { leaveRoom } from '#server/room/presence';
import { isInRoom } from '#server/room/rights';
import { createRoom, roomOf } from '#server/room/rooms';
import { signedInPerson } from '#server/testing';
import { connectToService, until } from '#testing';
import { showLocalizedToast, showRequestError } from '#ui/overlay/toast';
import { currentRoom } from './currentRoom';
import { joinChannel, leaveChannel } from './entry/joining';
import type { Room } from './room';
import { autoHoldMicOnJoin, holdMic } from './seats/holdMic';

// With `spy` the real toasts still run, while their calls are recorded for the tests that check
// what was told.
vi.mock('#ui/overlay/toast', { spy: true });
const service = await connectToService();

const newPerson = () => signedInPerson(service, {}, { calls: Channel });
let me: ReturnType<typeof newPerson>;
let owner: ReturnType<typeof newPerson>;
let channelId: bigint;
// New people and a new room for each test keep seats, kicks and presence from carrying over.
beforeEach(async () => {
  [me, owner] = [newPerson(), newPerson()];
  channelId = createRoom(service, { ownerUid: owner.uid, name: 'Tea', tabId: 101, password: '1234' });
  // The owner gets in without the password, and so counts as present in the member totals and
  // lists below.
  await owner.calls.quickJoinChannel({ channelId });
  startSession(me.uid, me.token);
});

/**
 * Joining resolves before everything is loaded. Waiting for the connection and the seats, then
 * refreshing, gives the tests a settled start, so that later changes are not lost in the first
 * load.
 */
const enterAndListen = async () => {
  const room = await joinChannel({ channelId, password: '1234' });
  await until(() => expect(room.isConnected.value && room.seats.isLoaded.value).toBe(true));
  await room.seats.refresh();
  return room;
};
/**
 * Pairs of seat number and uid. An empty seat has uid 0, which is falsy and drops out, so `[[4,
 * uid]]` also proves that no other seat is taken.
 */
const seated = ({ seats }: Room) => seats.all.value.flatMap(({ micId, micUid }) => (micUid ? [[micId, micUid]] : []));
const operate = (person: typeof me, operation: OperateMicReq['operation']) => person.calls.operateMic({ channelId, operation });
/**
 * Sits down directly at the service; the client under test learns of it only by what the service
 * sends.
 */
const hold = (person: typeof me, micId: number) => operate(person, { case: 'holdMicReq', value: { micId } as HoldMicReq });

test('a locked room lets in who knows the password, and forgets them when they leave', async () => {
  await expect(joinChannel({ channelId })).rejects.toMatchObject({ reason: 'CHANNEL_LOCKED' });
  expect(currentRoom.value).toBeUndefined();
  const room = await enterAndListen();
  expect(room.info.name.value).toBe('Tea');
  expect(room.info.isLocked.value).toBe(true);
  // The room keeps the password in another form than the one typed.
  expect(room.info.password.value).not.toContain('1234');
  const left = leaveChannel();
  // Checked before `left` is awaited: the room is gone from the screen at once, without waiting
  // for the service.
  expect(currentRoom.value).toBeUndefined();
  await left;
  // The one who remains is the owner.
  expect((await owner.calls.getChannelOnlineMemberList({ channelId })).totalCount).toBe(1);
});

test('who turns from one room to another that refuses them is in none', async () => {
  const other = createRoom(service, { ownerUid: owner.uid, name: 'Coffee', tabId: 101 });
  // Both are started without waiting in between. The first would be let in but is overtaken by the
  // second, which lacks the password and is refused.
  const tries = await Promise.allSettled([joinChannel({ channelId: other }), joinChannel({ channelId })]);
  expect(tries.map(({ status }) => status)).toEqual(['rejected', 'rejected']);
  // The first request may already have put the person into the other room, so the service too must
  // come to show them outside.
  await until(() => expect(isInRoom(service, me.uid, other)).toBe(false));
});

test('an owner who loads the page again finds themselves on the seat where they sat', async () => {
  // Sits down before the client enters, as if from the page that was open before.
  await hold(owner, 4);
  startSession(owner.uid, owner.token);
  const room = await enterAndListen();
  // `autoHoldMicOnJoin` finds the microphone already permitted here, so no prompt stands in the
  // way. The stub is removed even if the call fails.
  vi.stubGlobal('navigator', { permissions: { query: async () => ({ state: 'granted' }) } });
  await autoHoldMicOnJoin(room).finally(vi.unstubAllGlobals);
  expect(seated(room)).toEqual([[4, owner.uid]]);
});

test('two who tap one seat at the same moment end with one on it, on all screens', async () => {
  const room = await enterAndListen();
  // `allSettled` rather than `all`, since one of the two must fail. Which one is left open, and
  // the checks below follow the actual winner.
  const [mine, others] = await Promise.allSettled([room.seats.take(4), hold(owner, 4)]);
  expect([mine.status, others.status].sort()).toEqual(['fulfilled', 'rejected']);
  const winner = mine.status === 'fulfilled' ? me : owner;
  await until(() => expect(seated(room)).toEqual([[4, winner.uid]]));
  expect(room.seats.mine.value?.micId).toBe(winner === me ? 4 : undefined);
  // Seats are numbered from 1 and the array from 0, so index 3 is seat 4.
  expect((await owner.calls.getMicList({ channelId })).spaces[3]?.micUid).toBe(winner.uid);
});

test('whoever wants any seat gets another when somebody was faster', async () => {
  const room = await enterAndListen();
  // Written past the service's own calls, so nothing is pushed and the client still takes seat 1
  // for free.
  service.database.run('UPDATE seat SET uid = ? WHERE room_id = ? AND number = 1', [owner.uid, channelId]); // not yet heard of
  vi.stubGlobal('navigator', { permissions: { query: async () => ({ state: 'granted' }) } });
  // Both calls succeed, yet the person sits once, on seat 2: the refusal of seat 1 leads on to the
  // next one, and the second tap does not take a further seat.
  expect(await Promise.all([holdMic(room), holdMic(room)]).finally(vi.unstubAllGlobals)).toEqual([true, true]); // a double tap
  expect(seated(room)).toEqual([
    [1, owner.uid],
    [2, me.uid],
  ]);
  const refuse = async () => false;
  expect(await holdMic(room, undefined, refuse)).toBe(true); // who sits needs no microphone to stay
  // Naming another seat is a real move, which does need the microphone, so the refusal counts
  // here.
  expect(await holdMic(room, 3, refuse)).toBe(false);
});

test('seats follow what others do, and a missed change is fetched', async () => {
  const room = await enterAndListen();
  await hold(owner, 3);
  await until(() => expect(seated(room)).toEqual([[3, owner.uid]]));

  // Raises the version and locks seat 7 without a push. The next push therefore carries a version
  // that is one further than the client expects, which is how it can tell that it missed
  // something.
  service.database.run('UPDATE room SET seat_version = seat_version + 1 WHERE id = ?', [channelId]);
  service.database.run('UPDATE seat SET status = ? WHERE room_id = ? AND number = 7', [MicStatus.LOCK, channelId]);
  await hold(owner, 5);
  // The owner moves from seat 3 to 5, so one change must both empty the old seat and fill the new
  // one.
  await until(() => expect(seated(room)).toEqual([[5, owner.uid]]));
  // Still the old status at this moment: the pushed change is applied at once, and the lock
  // arrives only with the fetch that follows. Index 6 is seat 7.
  expect(room.seats.all.value[6]?.micStatus).toBe(MicStatus.NORMAL);
  await until(() => expect(room.seats.all.value[6]?.micStatus).toBe(MicStatus.LOCK));
});

test('whoever is brought up sits there silent, and whoever is put out is out', async () => {
  const room = await enterAndListen();
  await operate(owner, { case: 'hugUpMicReq', value: { micId: 6, targetUid: me.uid } as HugUpMicReq });
  await until(() => expect(room.seats.mine.value?.micId).toBe(6));
  // Being seated by somebody else must not open the microphone; it opens only when the person
  // unmutes themselves in the next step.
  expect(room.microphone.isOpen.value).toBe(false);
  room.microphone.setSelfMute(false);
  expect(room.microphone.isOpen.value).toBe(true);
  // Muting the seat closes the microphone even though the person has not muted themselves.
  await operate(owner, { case: 'setMicStatusReq', value: { micSpace: { micId: 6 }, newStatus: MicStatus.MUTE } as SetMicStatusReq });
  await until(() => expect(room.microphone.isOpen.value).toBe(false));

  // The same call as for leaving, but with `kickOut` it puts out another person.
  await owner.calls.leaveChannel({ channelId, kickOut: { targetUid: me.uid } });
  await until(() => expect(currentRoom.value).toBeUndefined());
});

test('those without a seat are listed in the order of their coming', async () => {
  switchTab(service, roomOf(service, channelId), roomTabOf(106n)!, []);
  const room = await enterAndListen();
  const names = () => room.audience.listeners.value.map(({ member }) => member?.uid);
  // The owner entered in the setup, before `me`, and so stands first.
  await until(() => expect(names()).toEqual([owner.uid, me.uid]));
  const third = newPerson();
  await third.calls.quickJoinChannel({ channelId, password: '1234' });
  // Taking a seat removes the owner from the listeners, while `third` joins at the end.
  await hold(owner, 1);
  await until(() => expect(names()).toEqual([me.uid, third.uid]));
  await third.calls.joinWaitMicList({ channelId });
  await until(() => expect(room.waitList.all.value.map(({ uid }) => uid)).toEqual([third.uid]));
  await third.calls.leaveChannel({ channelId });
  await until(() => expect(names()).toEqual([me.uid]));
  // Needs no waiting: once the listeners no longer show `third`, the waiting list must have
  // dropped them as well.
  expect(room.waitList.all.value).toEqual([]);
  // Seated people count too: the owner on seat 1 and `me`.
  await until(() => expect(room.info.onlineCount.value).toBe(2));
  await until(() => expect(room.info.more.value?.channelOwnerFeature?.isInRoom).toBe(true));
});

test('who chooses among all in a full room finds those who came last', async () => {
  // Enough people that the first load does not bring all of them, which `hasMore` confirms below.
  // They are written straight into the table instead of joining one by one.
  const guests = Array.from({ length: 101 }, () => createPerson(service, { nickname: 'Guest' }));
  service.database.run(
    `INSERT INTO presence (uid, room_id, entered_at, known_until, revision) SELECT value, ?, 0, ?, 100 + key FROM json_each(?)`,
    [channelId, Number.MAX_SAFE_INTEGER, `[${guests}]`],
  );
  const { audience } = await enterAndListen();
  await until(() => expect(audience.hasMore.value).toBe(true));
  await audience.loadAll();
  // 101 guests, the owner and `me` make 103, and `me` is last as the latest to come.
  expect([audience.listeners.value.length, audience.listeners.value.at(-1)?.member?.uid]).toEqual([103, me.uid]);
});

test('whoever comes while the list is on its way stands in it too', async () => {
  // The promise's executor runs at once, so `deliver` is already the real resolver when the
  // interceptor and the test use it.
  let deliver = () => {};
  const delivery = new Promise<void>((done) => {
    deliver = done;
  });
  const isOnItsWay = vi.fn();
  interceptors.unshift(async ({ path }, next) => {
    // The service answers first and only the delivery is held back, so the list is already fixed
    // and cannot contain whoever comes afterwards.
    const answer = await next();
    if (path.endsWith('/GetChannelAudienceList')) {
      isOnItsWay();
      await delivery;
    }
    // Other calls pass without delay, which lets the client finish entering while the list is
    // held.
    return answer;
  });
  try {
    const room = await enterAndListen();
    const come = async () => {
      const person = newPerson();
      await person.calls.quickJoinChannel({ channelId, password: '1234' });
      return person.uid;
    };
    const entered = () => room.chat.lines.value.filter(({ content }) => content.case === 'enter').length;
    // `early` may come only once the list has been made; otherwise it could already contain them
    // and the test would prove nothing.
    await until(() => expect(isOnItsWay).toHaveBeenCalled());
    const early = await come();
    // Waits for the line in the chat, so the client has heard of `early` before the older list
    // reaches it.
    await until(() => expect(entered()).toBe(1));
    deliver();
    const late = await come();
    await until(() => expect(entered()).toBe(2));
    const uids = () => room.audience.listeners.value.map(({ member }) => member?.uid);
    // A list that simply replaced what was there would lose `early`. The order is not checked.
    await until(() => expect(uids()).toEqual(expect.arrayContaining([early, late])));
  } finally {
    // Takes out the interceptor put in front above, even after a failure, so that it does not
    // delay the lists of later tests.
    interceptors.shift();
  }
});

test('whoever enters another room on another device leaves this one to it, and reads why', async () => {
  const other = createRoom(service, { ownerUid: owner.uid, name: 'Coffee', tabId: 101 });
  await enterAndListen();
  // The same account enters elsewhere by a direct call, past the client under test, just as a
  // second device would.
  await me.calls.quickJoinChannel({ channelId: other });
  await until(() => expect(showLocalizedToast).toHaveBeenCalledWith('channel_other_device_toast'));
  expect(currentRoom.value).toBeUndefined();
});

test('whoever was lost for too long is brought back in when the service misses them', async () => {
  // In this test nothing is pushed about the removal, so the heartbeat is what lets the client
  // find out.
  keepHeartbeat(sessionScope());
  const before = await enterAndListen();
  await before.seats.take(3);
  // Silences the pushes only while the person is removed, so the client goes on believing that it
  // is in the room and on seat 3.
  const push = vi.spyOn(service, 'pushToRoom').mockImplementation(() => {});
  leaveRoom(service, me.uid);
  push.mockRestore();
  // A different `Room` object shows that the client joined anew and did not just keep the old
  // room.
  await until(() => expect(currentRoom.value && currentRoom.value !== before).toBe(true));
  // Coming back does not restore the seat, and the person is told so.
  await until(() => expect(showLocalizedToast).toHaveBeenLastCalledWith('channel_self_be_remove_from_mic'));
  expect((await owner.calls.getChannelOnlineMemberList({ channelId })).totalCount).toBe(2);
});

test('whoever was missed is back at once, also when the service says so twice', async () => {
  const room = await enterAndListen();
  const push = vi.spyOn(service, 'pushToRoom').mockImplementation(() => {});
  leaveRoom(service, me.uid);
  push.mockRestore();
  const isOut = vi.fn();
  // Each time the room is empty, a timer looks again shortly after. A gap that is filled before
  // the timer runs is allowed; one that lasts counts as being out.
  const stop = currentRoom.subscribe((now) => void (now || setTimeout(() => currentRoom.peek() || isOut())));
  postEvent(roomCorrected, 0n);
  // The second notice arrives while the first is still being handled and must not throw the person
  // out or break the return.
  postEvent(roomCorrected, 0n);
  // A later `joinedAt` proves a new entry, where a check for any room would pass with the old one.
  await until(() => expect(currentRoom.value?.joinedAt).toBeGreaterThan(room.joinedAt));
  stop();
  expect(isOut).not.toHaveBeenCalled();
});

test('whoever is not let back in reads why', async () => {
  keepHeartbeat(sessionScope());
  await enterAndListen();
  const push = vi.spyOn(service, 'pushToRoom').mockImplementation(() => {});
  // The kick goes unheard, so the client tries to come back as if it had merely been lost, and the
  // service refuses it.
  await owner.calls.leaveChannel({ channelId, kickOut: { targetUid: me.uid } });
  push.mockRestore();
  await until(() => expect(currentRoom.value).toBeUndefined());
  expect(showRequestError).toHaveBeenLastCalledWith(expect.objectContaining({ reason: 'KICKED_OUT' }));
});

test('a room for one game that becomes one for another shows that, and who loses their seat by it is told', async () => {
  const become = (tabId: bigint) => switchTab(service, roomOf(service, channelId), roomTabOf(tabId)!, []);
  // Done before entering, so the first game has to come with the room and the second as a change
  // to the open one.
  become(301n);
  const room = await enterAndListen();
  const game = () => room.game.set.value?.baseInfo?.gameId;
  await until(() => expect(game()).toBe(301));
  // The seat is kept for the last change, which takes it away.
  await room.seats.take(7);
  become(302n);
  await until(() => expect(game()).toBe(302));
  become(201n);
  await until(() => expect(showLocalizedToast).toHaveBeenLastCalledWith('channel_self_be_remove_from_mic'));
});
