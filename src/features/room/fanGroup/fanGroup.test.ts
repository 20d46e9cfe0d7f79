/*
 * Plays a guest's client against a test service while the owner acts through direct calls. It
 * follows the group from unset to shown, then moves a faked clock through the tip's delay and
 * display time, and repeats the visit to see that the tip stays away.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { endSession, startSession } from '#core/session';
import { Channel } from '#proto/channel/channel_pb';
import { createGroup } from '#server/groups/membership';
import { createRoom } from '#server/room/rooms';
import { callAs, signedInPerson } from '#server/testing';
import { connectToService, until } from '#testing';
import { joinChannel, leaveChannel } from '../entry/joining';

const service = await connectToService();
afterEach(() => {
  // A faked clock would otherwise outlast the test.
  vi.useRealTimers();
  endSession();
});

test('guests see the group that the owner chooses, and are told of it once in three days', async () => {
  const owner = signedInPerson(service);
  const guest = signedInPerson(service);
  const channelId = createRoom(service, { ownerUid: owner.uid, name: 'Squad', tabId: 202 });
  // One group each: `others` belongs to the guest, which gives the owner a group that the service
  // must refuse.
  const [mine, others] = [owner, guest].map(({ uid }) => createGroup(service, { owner: uid, name: 'Night squad' }, []));
  const owners = callAs(service, Channel, owner.token);
  await owners.quickJoinChannel({ channelId });
  startSession(guest.uid, guest.token);

  // Faked before the room is entered, because the tip's timer starts when the fan group is
  // created. `shouldAdvanceTime` keeps the clock moving with real time, so timers still fire while
  // the test awaits.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date'], shouldAdvanceTime: true });
  const enter = async () => {
    const room = await joinChannel({ channelId });
    await until(() => expect(room.isConnected.value).toBe(true));
    return room.fanGroup;
  };
  const group = await enter();
  expect(group.shown.value).toBeUndefined();
  await owners.updateDisplayGroupEntrance({ channelId, groupId: mine, isOpen: true });
  await until(() => expect(group.shown.value?.groupId).toBe(mine));
  await expect(owners.updateDisplayGroupEntrance({ channelId, groupId: others, isOpen: true })).rejects.toThrow('owners');

  vi.advanceTimersByTime(180_000);
  expect(group.isTipShown.value).toBe(true);
  vi.advanceTimersByTime(15_000);
  expect(group.isTipShown.value).toBe(false);

  await leaveChannel();
  const later = await enter();
  // Waits for the group first, so that a missing group can't be the reason for the missing tip.
  await until(() => expect(later.shown.value).toBeDefined());
  // The full delay passes again, yet little more than 15 + 180 = 195 s have gone by since the tip
  // was noted, far less than three days.
  vi.advanceTimersByTime(180_000);
  expect(later.isTipShown.value).toBe(false);
});
