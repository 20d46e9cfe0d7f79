/*
 * Plays through calls with the world's people, mostly by moving the clock instead of waiting: the
 * functions under test get a copy of the service whose now() is shifted. Only the talk on the
 * phone runs in real time. The tests share one service and its database, so each signs in people
 * of its own. Within a test the order matters, for the follows, calls and offers of one step
 * decide what the next one finds.
 */
import { expect, test } from 'vitest';
import { DAY_MS } from '#core/clock';
import { OneVOneChangeType, OvoRecommend } from '#proto/messenger/ovorecommend/ovorecommend_pb';
import { AudioRoom } from '#proto/rtc/audio_room_pb';
import { createRandom } from '#server/base/random';
import { setFollow } from '#server/contacts/follows';
import { openPeer } from '#server/room/audio/testPeer';
import { enterRoom, leaveRoom } from '#server/room/presence';
import { createRoom, roomOf } from '#server/room/rooms';
import { callAs, signedInPerson, useService } from '#server/testing';
import { callOf, openCallOf } from './calls';
import { answerCalls, callFriend, talkOnPhone } from './life';
import { recommendCalls } from './recommendations';
import { callInfo } from './records';

const service = await useService({ world: 'still' });

test('somebody who knows nobody yet is followed back, and can call: the other one answers and says something', async () => {
  const { uid, token, video } = signedInPerson(service, {}, { video: OvoRecommend });
  const target = service.database.get<{ uid: bigint }>('SELECT uid FROM world_person LIMIT 1')!.uid;
  // 20 seconds are past both the 15 before somebody is followed back and the 2.5 before a call is
  // answered, so one shifted clock serves both uses of answerCalls.
  const later = { ...service, now: () => Date.now() + 20_000 };
  setFollow(service, uid, target);
  await expect(video.inviteOvoChatRecommend({ targetUid: target })).rejects.toThrow('follow each other');
  // Nothing rings yet, so this round only follows back; the round after the invitation answers.
  answerCalls(later);
  const { chatInfo } = await video.inviteOvoChatRecommend({ targetUid: target });
  answerCalls(later);
  expect(openCallOf(service, uid)?.answered_at).not.toBeNull();

  const { channelId } = chatInfo!.rtcInfo!;
  const connect = () => openPeer(async (offer) => (await callAs(service, AudioRoom, token).connect({ channelId, offer })).answer);
  const [phone, silent] = [await connect(), await connect()];
  const microphone = setInterval(phone.beThere, 200);
  // Once is enough, for the talk goes on by its own timers. Its speech is prepared asynchronously,
  // which is why the packets are polled for.
  talkOnPhone(service, createRandom(1));
  await expect.poll(() => phone.heard, { timeout: 60_000 }).toBeGreaterThan(20);
  clearInterval(microphone);
  expect(silent.heard).toBe(0); // its minutes wouldn't count
  await video.cancelOvoChat({});
  // The call now has an end, so it is no longer among those found, and the timers of its talk are
  // cleared.
  talkOnPhone(service, createRandom(1)); // hangs up, too
  phone.close();
  silent.close();
}, 90_000);

test('a friend among the world’s people whom somebody has called calls them, too, once a day, and nobody who is in a room', async () => {
  const { uid, video } = signedInPerson(service, {}, { video: OvoRecommend });
  const friend = service.database.get<{ uid: bigint }>('SELECT uid FROM world_person ORDER BY uid DESC LIMIT 1')!.uid;
  const think = (minutes: number) =>
    callFriend({ ...service, now: () => Date.now() + minutes * 60_000, connected: () => [uid] }, createRandom(1));
  setFollow(service, uid, friend);
  think(10);
  setFollow(service, friend, uid);
  // By this clock the friend has followed for one minute, less than the three that callFriend asks
  // for.
  think(1);
  const channelId = createRoom(service, { ownerUid: uid, name: 'Evening', tabId: 101 });
  enterRoom(service, roomOf(service, channelId), uid);
  think(10);
  expect(openCallOf(service, uid)).toBeUndefined();
  leaveRoom(service, uid);
  // Out of the room and friends for long enough, but uid has never called this friend.
  think(10);
  expect(openCallOf(service, uid)).toBeUndefined();
  // A call that is cancelled at once still counts as having called the friend.
  await video.inviteOvoChatRecommend({ targetUid: friend });
  await video.cancelOvoChat({});
  think(10);
  expect(openCallOf(service, uid)).toMatchObject({ caller: friend, callee: uid, payer: null });
  await video.cancelOvoChat({});
  // The friend's call is about ten minutes old by this clock, and one a day is the limit.
  think(20);
  expect(openCallOf(service, uid)).toBeUndefined();
});

test('who has called somebody before today is offered a call, once a day, that needs no friendship and costs nothing', async () => {
  const { uid, video } = signedInPerson(service, { createdAt: Date.now() - 2 * DAY_MS }, { video: OvoRecommend });
  const newcomer = signedInPerson(service).uid;
  const friend = signedInPerson(service).uid;
  // A call that is over, since an open one would rule out an offer. Whom it went to doesn't matter
  // to recommendCalls.
  const call = (caller: bigint) =>
    service.database.run('INSERT INTO call (caller, callee, has_pictures, invited_at, ended_at) VALUES (?, ?, 0, 0, 1)', [caller, friend]);
  call(newcomer);
  const offers = () => service.database.all<{ target: bigint; id: bigint }>('SELECT * FROM call_offer WHERE uid = ?', [uid]);
  const look = (seconds: number) =>
    recommendCalls({ ...service, now: () => Date.now() + seconds * 1000, connected: () => [uid, newcomer] }, createRandom(1));
  // Without a call of their own uid isn't waiting yet, so these looks don't start the 90 seconds.
  // If they did, the look at 0 would already bring an offer, 200 seconds after the first.
  for (const seconds of [-200, -10]) look(seconds);
  expect(offers()).toEqual([]);
  call(uid);
  // The look at 0 starts the count, 60 is short of 90, 100 is past it, and at 200 the offer just
  // made rules out another for a day.
  for (const [seconds, count] of [
    [0, 0],
    [60, 0],
    [100, 1],
    [200, 1],
  ] as const) {
    look(seconds);
    expect(offers(), `after ${seconds} seconds`).toHaveLength(count);
  }
  const { id, target } = offers()[0]!;
  // An offer's id is negated to make its record id, so this one asks for offer id + 1, which
  // doesn't exist, and the rule of friendship applies.
  await expect(video.inviteOvoChatRecommend({ recordId: -id - 1n, targetUid: target })).rejects.toThrow('follow each other');
  expect(await video.inviteOvoChatRecommend({ recordId: -id, targetUid: target })).toMatchObject({ free: true });

  // Who talks for a while gets the gift, and no other.
  const bears = () => service.database.get<{ amount: bigint }>('SELECT amount FROM backpack WHERE uid = ?', [uid])?.amount;
  for (const [talked, has] of [
    [29_000, undefined],
    [31_000, 1n],
  ] as const) {
    const { recordId } = await video.inviteOvoChatRecommend({ recordId: -id, targetUid: target });
    // Sets the talked time by hand, one second to either side of the 30 that earn the gift.
    service.database.run('UPDATE call SET answered_at = invited_at, talked_ms = ? WHERE id = ?', [talked, recordId]);
    const { reward } = callInfo(service, callOf(service, recordId), OneVOneChangeType.TYPE_DEFAULT); // it is told while they talk
    expect(reward?.amount).toBe(has);
    await video.cancelOvoChat({});
    expect(bears()).toBe(has);
  }
  // The call of 31 seconds has used up the offer, which the one of 29 seconds had left open.
  await expect(video.inviteOvoChatRecommend({ recordId: -id, targetUid: target })).rejects.toThrow('follow each other');
});
