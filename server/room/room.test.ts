import { fromBinary } from '@bufbuild/protobuf';
import { anyUnpack } from '@bufbuild/protobuf/wkt';
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest';
import { Channel } from '#proto/channel/channel_pb';
import { MicStatus } from '#proto/channel/enums_pb';
import { type ChannelNotifyMessage, ChannelNotifyMessageSchema } from '#proto/channel/notify_pb';
import { ErrorInfoSchema } from '#proto/core/error_pb';
import { Heartbeat } from '#proto/heartbeat/heartbeat_pb';
import { type RunningService, startService } from '#server/service';
import { callAs, signedInPerson } from '#server/testing';
import { sayInRoom } from './chat';
import { sweepRooms } from './heartbeat';
import { enterRoom } from './presence';
import { createRoom, roomOf } from './rooms';

let service: RunningService;
beforeAll(async () => {
  service = await startService();
});
afterAll(() => service.close());

const newPerson = () => {
  const { uid, token } = signedInPerson(service);
  return { uid, room: callAs(service, Channel, token) };
};
let owner: ReturnType<typeof newPerson>;
let guest: ReturnType<typeof newPerson>;
let channelId: bigint;
beforeEach(() => {
  [owner, guest] = [newPerson(), newPerson()];
  channelId = createRoom(service, { ownerUid: owner.uid, name: 'Tea', tabId: 101, password: 'milk' });
});

const reasonOf = (call: Promise<unknown>) =>
  call.then(
    () => 'allowed',
    (error) => error.findDetails(ErrorInfoSchema)[0]?.reason,
  );
const events = (): ChannelNotifyMessage[] =>
  service.database
    .all<{ event: Uint8Array }>('SELECT event FROM room_event WHERE room_id = ? ORDER BY number', [channelId])
    .map(({ event }) => fromBinary(ChannelNotifyMessageSchema, event));

test('a locked room opens for its password and its owner', async () => {
  expect(await reasonOf(guest.room.quickJoinChannel({ channelId }))).toBe('CHANNEL_LOCKED');
  expect(await reasonOf(guest.room.quickJoinChannel({ channelId, password: 'sugar' }))).toBe('CHANNEL_LOCKED');
  expect((await guest.room.quickJoinChannel({ channelId, password: 'milk' })).channelInfo?.name).toBe('Tea');
  await owner.room.quickJoinChannel({ channelId });
  expect((await guest.room.getChannelOnlineMemberList({ channelId })).totalCount).toBe(2);
});

test('seats are for those in the room, one each, and every change counts', async () => {
  const sit = (person: typeof guest, micId: number) =>
    person.room.operateMic({ channelId, operation: { case: 'holdMicReq', value: { micId } } });
  expect(await reasonOf(sit(guest, 2))).toBe('NOT_IN_CHANNEL');
  await guest.room.quickJoinChannel({ channelId, password: 'milk' });
  await owner.room.quickJoinChannel({ channelId });
  const first = await sit(guest, 2);
  expect(first.targetSpace).toMatchObject({ micId: 2, micUid: guest.uid });
  expect(await reasonOf(sit(owner, 2))).toBe('MIC_OTHER_USER_HOLDING');

  const second = await sit(guest, 3);
  expect(second.spaces.filter(({ micUid }) => micUid === guest.uid).map(({ micId }) => micId)).toEqual([3]);
  const versions = events().flatMap(({ event }) => (event.case === 'channelOpMic' ? event.value.version : []));
  expect(versions).toEqual([2n, 3n]);
  expect(second.version).toBe(3n);

  const lock = (person: typeof guest) =>
    person.room.operateMic({
      channelId,
      operation: { case: 'setMicStatusReq', value: { micSpace: { micId: 5 }, newStatus: MicStatus.LOCK } },
    });
  expect(await reasonOf(lock(guest))).toBe('NO_PERMISSION');
  await lock(owner);
  expect(await reasonOf(sit(guest, 5))).toBe('MIC_LOCKED');
});

test('who comes later reads what was said, and who is outside does not', async () => {
  await owner.room.quickJoinChannel({ channelId });
  await owner.room.sendImMessage({ channelId, message: { content: { case: 'text', value: { message: 'Milk first' } } } });
  const pull = () => guest.room.pullMessage({ channelId, policy: { policy: { case: 'initial', value: {} } } });
  expect(await reasonOf(pull())).toBe('NOT_IN_CHANNEL');
  await guest.room.quickJoinChannel({ channelId, password: 'milk' });
  const said = (await pull()).messages
    .map(({ message }) => anyUnpack(message!, ChannelNotifyMessageSchema)!.event)
    .flatMap((event) => (event.case === 'channelImMessage' ? event.value : []));
  expect(said).toMatchObject([{ sender: { uid: owner.uid }, message: { content: { value: { message: 'Milk first' } } } }]);
});

test('whoever is put out stays out, and only managers put out', async () => {
  await owner.room.quickJoinChannel({ channelId });
  await guest.room.quickJoinChannel({ channelId, password: 'milk' });
  expect(await reasonOf(guest.room.leaveChannel({ channelId, kickOut: { targetUid: owner.uid } }))).toBe('NO_PERMISSION');
  const { kickOutDuration } = await owner.room.leaveChannel({ channelId, kickOut: { targetUid: guest.uid } });
  expect(kickOutDuration).toBeGreaterThan(0n);
  expect(await reasonOf(guest.room.quickJoinChannel({ channelId, password: 'milk' }))).toBe('KICKED_OUT');
  expect(events().some(({ event }) => event.case === 'channelOnlineEvent' && event.value.event.case === 'kick')).toBe(true);
});

test('a room keeps only its latest events', () => {
  for (let i = 0; i < 205; i++) sayInRoom(service, channelId, owner.uid, { content: { case: 'text', value: { message: `${i}` } } });
  const kept = events().map(({ event }) => event.case === 'channelImMessage' && event.value.message?.content.value);
  expect([kept.length, kept.at(-1)]).toMatchObject([200, { message: '204' }]);
});

test('a heartbeat corrects an app that thinks it is in another room', async () => {
  const { uid, token } = signedInPerson(service);
  const beat = (room: bigint) =>
    callAs(service, Heartbeat, token).keepHeartbeat({ seq: 3n, heartbeat: { case: 'channelOnline', value: { channelId: room } } });
  expect((await beat(channelId)).answer).toMatchObject({ case: 'correctChannelStatus', value: { channelId: 0n } });
  enterRoom(service, roomOf(service, channelId), uid, 'milk');
  expect(await beat(channelId)).toMatchObject({ seq: 3n, answer: { case: undefined } });
});

test('a closed tab keeps its seat for half a minute', async () => {
  await owner.room.quickJoinChannel({ channelId });
  await owner.room.operateMic({ channelId, operation: { case: 'holdMicReq', value: { micId: 1 } } });
  const seatAfter = async (seconds: number) => {
    sweepRooms({ ...service, now: () => Date.now() + seconds * 1000 });
    return (await guest.room.getMicList({ channelId })).spaces[0]?.micUid;
  };
  expect(await seatAfter(25)).toBe(owner.uid);
  await owner.room.quickJoinChannel({ channelId });
  expect(await seatAfter(25)).toBe(owner.uid);
  expect(await seatAfter(35)).toBe(0n);
});
