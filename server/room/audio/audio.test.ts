/*
 * Checks with real peer connections who hears whom in a room. Ana owns the room and listens, Ben
 * speaks, and the number of packets that reach Ana is the measure. The steps build on each other:
 * seat, mute, choice of voices and leaving all change the state that the next step starts from, so
 * their order matters.
 */
import type { MessageInitShape } from '@bufbuild/protobuf';
import { expect, test, vi } from 'vitest';
import { Channel } from '#proto/channel/channel_pb';
import { MicStatus } from '#proto/channel/enums_pb';
import type { HoldMicReq } from '#proto/channel/seats_pb';
import type { MediaExtraInfoSchema } from '#proto/channel/sei_pb';
import { AudioRoom } from '#proto/rtc/audio_room_pb';
import { callAs, signedInPerson, useService } from '#server/testing';
import { createRoom } from '../rooms';
import { openPeer } from './testPeer';

const service = await useService();

/**
 * Joining comes first, because its answer holds the channel id that the audio calls need. Without
 * a given person, a new one is signed in.
 */
async function enter(channelId: bigint, { uid, token } = signedInPerson(service)) {
  const room = callAs(service, Channel, token);
  const { rtcInfo } = await room.quickJoinChannel({ channelId });
  const connect = async (offer: string) =>
    (await callAs(service, AudioRoom, token).connect({ channelId: rtcInfo!.channelId, offer })).answer;
  const tell = (info: MessageInitShape<typeof MediaExtraInfoSchema>) =>
    callAs(service, AudioRoom, token).sendMediaExtraInfo({ channelId: rtcInfo!.channelId, info });
  const choose = (uids: bigint[], only: boolean) =>
    callAs(service, AudioRoom, token).chooseVoices({ channelId: rtcInfo!.channelId, uids, only });
  return { uid, room, connect, choose, tell, peer: await openPeer(connect) };
}

test('only who sits on an open seat is heard, and only by who is in the room', async () => {
  const owner = signedInPerson(service);
  const channelId = createRoom(service, { ownerUid: owner.uid, name: 'Tea', tabId: 101 });
  const [ana, ben] = [await enter(channelId, owner), await enter(channelId)];
  // Counts on through the whole test, so that no packet repeats a number: the first round sends 0
  // to 9, the next 10 to 19.
  let sequence = 0;
  const pushed = vi.spyOn(service, 'pushToRoom');
  const told = async (timestamp: number) => {
    pushed.mockClear();
    await ben.tell({ timestamp });
    return pushed.mock.calls.map(([room, , record]) => [room, record]);
  };
  /** Ben says ten things, and so many of them reach Ana. */
  async function benIsHeard(times: number) {
    const before = ana.peer.heard;
    for (const end = sequence + 10; sequence < end; sequence++) ben.peer.say(sequence);
    // When silence is expected, the poll below would succeed at once, before a stray packet could
    // arrive. The wait gives it time to show up.
    if (!times) await new Promise((later) => setTimeout(later, 200));
    await expect.poll(() => ana.peer.heard - before).toBe(times);
  }

  await benIsHeard(0);
  expect(await told(1)).toEqual([]);
  await ben.room.operateMic({ channelId, operation: { case: 'holdMicReq', value: { micId: 4 } as HoldMicReq } });
  await benIsHeard(10);
  expect(await told(2)).toMatchObject([[channelId, { uid: ben.uid, info: { timestamp: 2 } }]]);
  const respondent = Array.from({ length: 1000 }, () => ({ user: { nickname: 'Somebody' } }));
  await expect(ben.tell({ content: { case: 'quickChat', value: { respondent } } })).rejects.toThrow('too much');
  const setStatus = (newStatus: MicStatus) =>
    ana.room.operateMic({ channelId, operation: { case: 'setMicStatusReq', value: { micSpace: { micId: 4 }, newStatus } } });
  await setStatus(MicStatus.MUTE);
  await benIsHeard(0);
  await setStatus(MicStatus.NORMAL);
  await benIsHeard(10);

  // Each choice replaces the one before. Naming Ben without only shuts him out, only with an empty
  // list shuts out everybody, only with Ben lets him through, and an empty list without only lets
  // all be heard again.
  for (const [uids, only, heard] of [
    [[ben.uid], false, 0],
    [[], true, 0],
    [[ben.uid], true, 10],
    [[], false, 10],
  ] as const) {
    await ana.choose([...uids], only);
    await benIsHeard(heard);
  }

  await ana.room.leaveChannel({ channelId });
  await benIsHeard(0);
  // Both send the same useless offer. Ana is turned away for having left, while Ben, who is still
  // in the room, gets as far as the offer itself.
  await expect(ana.connect('v=0')).rejects.toThrow('enter the room');
  await expect(ben.connect('v=0')).rejects.toThrow('can’t be joined');
});
