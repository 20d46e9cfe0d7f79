/*
 * Runs the call logic against a test service and checks what the person's own client makes of
 * calls begun, answered and ended there. The service functions act directly on the service, as a
 * friend or another device would, and the outcome arrives by push in `currentCall`. Media,
 * ringing, permissions and leaving a room are mocked, so the tests look at whether `begin` was
 * called and what the signals hold. These signals are shared by the tests, so each test hangs up
 * at its end.
 */
import { signal } from '@preact/signals';
import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { setPageDefinitions } from '#core/pages/navigation';
import { createEntry, openPages, setEntries } from '#core/pages/stack';
import { isPushConnected } from '#core/push';
import { keepPersonalPush } from '#core/push/pushStream';
import { appScope, startSession } from '#core/session';
import { currentRoom } from '#features/room';
import type { Room } from '#features/room/room';
import { VoiceChat } from '#proto/messenger/voicechat/voicechat_pb';
import { answer, hangUp, invite, openCallOf } from '#server/calls/calls';
import { setFollow } from '#server/contacts/follows';
import { signedInPerson } from '#server/testing';
import { connectToService, until } from '#testing';
import { acceptCall, keepCalls, startCall } from './calling';
import { currentCall } from './currentCall';

/**
 * Vitest hoists `vi.mock` above the imports, so a factory must not read `begin` while it runs.
 * Here it is read later, when a call creates its media.
 */
const begin = vi.fn();
vi.mock('./media', () => ({ createCallMedia: () => ({ state: signal('connected'), begin }) }));
vi.mock('./ringing', () => ({ ringUntil: vi.fn() }));
vi.mock('#ui/permissions', () => ({ requestPermission: async () => true }));

vi.mock('#features/room/entry/joining', () => ({ leaveChannel: async () => (currentRoom.value = undefined) }));

const service = await connectToService();
beforeAll(() => {
  setPageDefinitions(() => ({ look: () => ({ kind: 'page', draw: () => null }) }));
  keepPersonalPush(appScope);
  keepCalls(appScope);
});
beforeEach(() => begin.mockClear());
// `startCall` and `hear` act differently while a call is open, so the next test may only start
// once the last hang-up has arrived.
afterEach(() => until(() => expect(currentCall.value).toBeUndefined()));

function befriend(one: bigint, other: bigint) {
  setFollow(service, one, other);
  setFollow(service, other, one);
}

/** Somebody who uses the app, and a friend of theirs. */
async function friends() {
  const [own, friend] = [signedInPerson(service), signedInPerson(service, {}, { voice: VoiceChat })];
  befriend(own.uid, friend.uid);
  startSession(own.uid, own.token);
  await until(() => expect(isPushConnected.value).toBe(true));
  return { own, friend };
}

const callFrom = (caller: bigint, callee: bigint) => invite(service, { caller, callee, hasPictures: false, price: 0 });

test('a call rings until somebody answers on another device', async () => {
  const { own, friend } = await friends();
  const call = callFrom(friend.uid, own.uid);
  await until(() => expect(currentCall.value?.state.value).toBe('isInvited'));
  answer(service, call);
  await until(() => expect(currentCall.value).toBeUndefined());
  expect(begin).not.toHaveBeenCalled();
  hangUp(service, own.uid);
});

test('who is in a room stays there unless there is a call', async () => {
  const { own, friend } = await friends();
  const room = { game: { isPlaying: (_uid: bigint) => false } } as Room;
  const sure = () => openPages.peek().at(-1)!.close(true);
  setEntries([createEntry('main', {}, { kind: 'page', draw: () => null })]);
  currentRoom.value = room;

  callFrom(friend.uid, own.uid);
  await until(() => expect(currentCall.value?.state.value).toBe('isInvited'));
  const answered = acceptCall();
  await until(() => expect(openPages.value).toHaveLength(2));
  // Ending the call ends its scope, which closes the question without an answer. `wouldLeaveRoom`
  // then returns false, so the room stays and one page is left.
  hangUp(service, friend.uid); // while the person thinks about it
  await answered;
  expect([openPages.value.length, currentRoom.value]).toEqual([1, room]);

  const other = signedInPerson(service);
  befriend(friend.uid, other.uid);
  callFrom(friend.uid, other.uid);
  // The friend is calling a third person. Agreeing to leave isn't enough: the room is left in
  // `showCall`, which runs once the person takes part in a call, and here they don't.
  const refused = startCall(friend.uid, 'free');
  await until(() => expect(openPages.value).toHaveLength(2));
  sure();
  await refused;
  expect(currentRoom.value).toBe(room);
  hangUp(service, friend.uid);

  answer(service, callFrom(friend.uid, own.uid)); // on another device
  await until(() => expect(currentRoom.value).toBeUndefined());
  hangUp(service, own.uid);
});

test.each([
  ['the ring comes first', 0],
  ['both call at once', 1],
])('two who call each other talk: %s', async (_, order) => {
  const { own, friend } = await friends();
  const calls = [() => callFrom(friend.uid, own.uid), () => startCall(friend.uid, 'free')];
  if (order) await Promise.all(calls.map((call) => call()));
  else for (const call of calls) await call();
  await until(() => expect(currentCall.value?.state.value).toBe('calling'));
  // `acceptCall`, `hear` and the end of `startCall` can each take part in a mutual call, depending
  // on which news comes first. Only one of them may do so.
  expect(begin).toHaveBeenCalledTimes(1);
  expect(openCallOf(service, own.uid)?.answered_at).not.toBeNull();
  hangUp(service, friend.uid);
});
