/*
 * Checks how long people count as present when their app falls silent. Nobody waits for real:
 * sweepRooms gets a copy of the service whose clock runs ahead, while the database stays the same,
 * so whoever a sweep takes out is really gone for the rest of the test. The last test stops and
 * restarts a whole service on one data folder.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { Heartbeat } from '#proto/heartbeat/heartbeat_pb';
import { startService } from '#server/start';
import { callAs, signedInPerson } from '#server/testing';
import { minutesTogether } from './company';
import { sweepRooms } from './heartbeat';
import { enterRoom } from './presence';
import { isInRoom } from './rights';
import { createRoom, roomOf } from './rooms';
import { seatsOf, takeSeat } from './seats';
import { channelId, owner, service } from './testing';

const HOUR_MS = 3_600_000;

test('a heartbeat corrects an app that thinks it is in another room', async () => {
  const { uid, token } = signedInPerson(service);
  const beat = (room: bigint) =>
    callAs(service, Heartbeat, token).keepHeartbeat({ seq: 3n, heartbeat: { case: 'channelOnline', value: { channelId: room } } });
  // The app claims a room that the person never entered, so it is told 0, which means none. Once
  // they are in, the same heartbeat needs no correction.
  expect((await beat(channelId)).answer).toMatchObject({ case: 'correctChannelStatus', value: { channelId: 0n } });
  enterRoom(service, roomOf(service, channelId), uid);
  expect(await beat(channelId)).toMatchObject({ seq: 3n, answer: { case: undefined } });
});

test('a closed tab keeps its seat for half a minute', async () => {
  await owner.room.quickJoinChannel({ channelId });
  await owner.room.operateMic({ channelId, operation: { case: 'holdMicReq', value: { micId: 1 } } });
  const seatAfter = async (seconds: number) => {
    sweepRooms({ ...service, now: () => Date.now() + seconds * 1000 });
    return seatsOf(service, channelId)[0]?.micUid;
  };
  expect(await seatAfter(25)).toBe(owner.uid);
  await owner.room.quickJoinChannel({ channelId });
  expect(await seatAfter(25)).toBe(owner.uid);
  const { keepHeartbeat } = callAs(service, Heartbeat, owner.token);
  await keepHeartbeat({ heartbeat: { case: 'channelOnline', value: { channelId } } });
  // A heartbeat from within the room is good for 75 seconds, so now even 35 seconds of silence
  // leave the seat alone.
  expect(await seatAfter(35)).toBe(owner.uid);
});

test('an app that is opened anew doesn’t hold the seat that the closed one had', async () => {
  await owner.room.quickJoinChannel({ channelId });
  await owner.room.operateMic({ channelId, operation: { case: 'holdMicReq', value: { micId: 1 } } });
  // A plain 'online' doesn't come from a room and so doesn't prolong the stay there.
  await callAs(service, Heartbeat, owner.token).keepHeartbeat({ heartbeat: { case: 'online', value: {} } });
  sweepRooms({ ...service, now: () => Date.now() + 35_000 });
  expect(isInRoom(service, owner.uid, channelId)).toBe(false);
});

test('whoever is in a room when the service starts anew keeps their seat, and half a minute to be heard of; the night between counts for nothing', async () => {
  const dataFolder = mkdtempSync(join(tmpdir(), 'vemo-'));
  onTestFinished(() => rmSync(dataFolder, { recursive: true }));
  const first = await startService({ dataFolder, world: 'still' });
  const { uid } = signedInPerson(first);
  const own = createRoom(first, { ownerUid: uid, name: 'Tea', tabId: 101 });
  enterRoom(first, roomOf(first, own), uid);
  takeSeat(first, own, uid);
  const friend = signedInPerson(first).uid;
  enterRoom(first, roomOf(first, own), friend);
  takeSeat(first, own, friend);
  // Makes it look as if both were last heard of eight hours ago and sat down nine hours ago: one
  // hour together, then eight of standstill.
  first.database.run('UPDATE presence SET known_until = ?', [first.now() - 8 * HOUR_MS]);
  first.database.run('UPDATE seat SET since = ? WHERE uid NOT NULL', [Math.floor((first.now() - 9 * HOUR_MS) / 1000)]);
  await first.close();

  const second = await startService({ dataFolder, world: 'still' });
  // Without the half minute that resumeRooms grants, this first sweep would take both out at once.
  sweepRooms(second);
  expect(seatsOf(second, own).map(({ micUid }) => micUid)).toContain(uid);
  sweepRooms({ ...second, now: () => Date.now() + 35_000 });
  expect(isInRoom(second, uid, own)).toBe(false);
  // The start of sitting was moved on by the eight silent hours, from nine hours ago to one, which
  // leaves 60 minutes. Rounding down drops the odd seconds.
  expect(Math.floor(minutesTogether(second, uid, friend))).toBe(60);
  await second.close();
});
