/*
 * Plays whole evenings on the karaoke stage through the calls that the app makes, with a service
 * shared by all tests. Nothing moves on the stage by itself here: a test calls `later`, or
 * leadStages directly, for each step. Time passes by shifting the clock that leadStages sees,
 * while calls from the app keep the real one. As a finished turn and the call of the next singer
 * take two passes, `later(0)` often follows a longer jump.
 */
import { expect, test, vi } from 'vitest';
import { Channel } from '#proto/channel/channel_pb';
import { MicStatus } from '#proto/channel/enums_pb';
import { MediaExtraInfoPushSchema } from '#proto/channel/sei_pb';
import { ChannelMusic } from '#proto/channelmusic/channel_music_pb';
import { Media } from '#proto/media/media_pb';
import { AudioRoom } from '#proto/rtc/audio_room_pb';
import { KtvCurrentInfoRespStatus as Status } from '#proto/topic_channel/ktv_pb';
import { TopicChannel } from '#proto/topic_channel/topic_channel_pb';
import { callAs, signedInPerson, useService } from '#server/testing';
import { until } from '#testing';
import { maySpeak } from '../audio/calls';
import { openPeer } from '../audio/testPeer';
import { createRoom } from '../rooms';
import { recordingOfSong, songOf, songsIn } from './library';
import { singInTurn, voiceSingers } from './singers';
import { leadStages } from './stage';

const service = await useService();
/**
 * Grows through all tests and is never set back, so the clock of leadStages doesn't run backwards
 * from one test to the next.
 */
let passed = 0;
/** The same service, some time later. */
const later = (ms: number) => {
  passed += ms;
  leadStages({ ...service, now: () => Date.now() + passed });
};

/**
 * Brings somebody into the room, a new person unless one is given, and adds shorthands for the
 * karaoke calls. `look` keeps just three fields, so that toEqual can compare the whole result.
 */
async function enter(channelId: bigint, person = signedInPerson(service, {}, { room: Channel, karaoke: TopicChannel })) {
  await person.room.quickJoinChannel({ channelId });
  const choose = (songId: bigint) => person.room.joinWaitMicList({ channelId, info: { case: 'music', value: { songId } } });
  const operate = (name: 'start' | 'cancel') => person.karaoke.ktvOperate({ operation: { case: name, value: { channelId } } });
  const look = async () => {
    const { singerUid, status, likeScore } = await person.karaoke.ktvCurrentInfo({ channelId });
    return { singerUid, status, likeScore };
  };
  return { ...person, choose, operate, look };
}

test('nobody is called to the stage of a room that has become another one, and no film holds up its music', async () => {
  const ana = signedInPerson(service, {}, { room: Channel, karaoke: TopicChannel, films: Media, music: ChannelMusic });
  const channelId = createRoom(service, { ownerUid: ana.uid, name: 'Ballads', tabId: 103 });
  await (await enter(channelId, ana)).choose(1n);
  // This closes the stage and empties the queue, so the pass that follows finds nobody to call.
  await ana.karaoke.switchTab({ channelId, tabId: 104 });
  later(0);
  expect(service.database.get('SELECT 1 FROM seat WHERE room_id = ? AND uid IS NOT NULL', [channelId])).toBeUndefined();

  // These four calls have no expectation of their own: the test fails if one of them is refused.
  await ana.films.operateVideoPlayer({ channelId, operation: { case: 'play', value: { video: { id: 'abc', duration: '5:00' } } } });
  await ana.karaoke.switchTab({ channelId, tabId: 101 });
  await ana.room.operateMic({ channelId, operation: { case: 'holdMicReq', value: { micId: 1 } } });
  await ana.music.operatePlayer({ channelId, operation: { case: 'stopMusic', value: {} } });
});

test('one sings after the other, whoever leaves, cancels or doesn’t begin', async () => {
  const owner = signedInPerson(service, {}, { room: Channel, karaoke: TopicChannel });
  const channelId = createRoom(service, { ownerUid: owner.uid, name: 'Ballads', tabId: 103 });
  const [ana, ben, cem] = [await enter(channelId, owner), await enter(channelId), await enter(channelId)];
  // One after the other, as the order of joining is the order of singing.
  for (const person of [ana, ben, cem]) await person.choose(1n);
  await expect(ana.choose(999n)).rejects.toThrow('isn’t there any more');
  later(0);
  expect(await ben.look()).toMatchObject({ singerUid: ana.uid, status: Status.UPCOMING });
  await expect(ben.operate('start')).rejects.toThrow('isn’t your turn');
  await ana.operate('start');
  await ben.karaoke.ktvLike({ channelId, receiverUid: ana.uid });
  await expect(ana.karaoke.ktvLike({ channelId, receiverUid: ana.uid })).rejects.toThrow('like yourself');
  expect(await cem.look()).toEqual({ singerUid: ana.uid, status: Status.PLAYING, likeScore: 1 });
  // Five seconds before the end lies within the last fifteen, where PLAYING becomes NEAR_THE_END.
  later(songOf(1n)!.duration - 5000);
  expect(await cem.look()).toMatchObject({ status: Status.NEAR_THE_END });
  // Now five seconds past the end, more than the 1.5 seconds of patience, so the turn ends and the
  // song enters Ana's history.
  later(10_000);
  expect((await ana.karaoke.ktvSongHistoryList({})).songInfos).toMatchObject([{ times: 1, songInfo: { id: 1n } }]);
  // Ana mutes after her turn is over. Calling Ben sets the first seat back to normal, which is why
  // he may speak below.
  const operation = { case: 'multiSetMicStatusReq', value: { newStatus: MicStatus.MUTE } } as const;
  await ana.room.operateMic({ channelId, operation });
  later(0);
  expect(await cem.look()).toMatchObject({ singerUid: ben.uid, status: Status.UPCOMING });
  expect(maySpeak(service, ben.uid, channelId)).toBe(true);
  // A call lasts 10 + 3 + 1.5 = 14.5 seconds, so 15 are enough to end it; the next pass calls Cem.
  later(15_000); // Ben doesn't begin
  later(0);
  expect(await ana.look()).toMatchObject({ singerUid: cem.uid });
  // One pass is enough here: it drops Cem's wish first, and then ends the turn that has lost it.
  await cem.room.leaveChannel({ channelId });
  later(0);
  expect(await ana.look()).toMatchObject({ singerUid: 0n });
  expect((await ana.room.getWaitMicList({ channelId })).list).toEqual([]);
  expect(service.database.get('SELECT 1 FROM seat WHERE room_id = ? AND uid IS NOT NULL', [channelId])).toBeUndefined();
});

// The first pass gives Ana notice for 11.5 seconds. After 5 she still sits there and nobody is
// called; after 12 she has to leave, and one more pass calls Ben.
test('who sits on the stage without singing has a moment to leave it', async () => {
  const owner = signedInPerson(service, {}, { room: Channel, karaoke: TopicChannel });
  const channelId = createRoom(service, { ownerUid: owner.uid, name: 'Ballads', tabId: 103 });
  const [ana, ben] = [await enter(channelId, owner), await enter(channelId)];
  await ana.room.operateMic({ channelId, operation: { case: 'holdMicReq', value: { micId: 1 } as never } });
  await ben.choose(2n);
  later(0);
  later(5000);
  expect(await ana.look()).toMatchObject({ singerUid: 0n });
  later(7000);
  later(0);
  expect(await ana.look()).toMatchObject({ singerUid: ben.uid });
});

test('somebody who comes in alone hears the world sing, and learns where the song is', async () => {
  const singer = signedInPerson(service, { nickname: 'Dewi' });
  // Makes the singer one of the world's people, whose language decides among which songs
  // singInTurn picks.
  service.database.run('INSERT INTO world_person VALUES (?, ?)', [singer.uid, 'tl']);
  const channelId = createRoom(service, { ownerUid: singer.uid, name: 'Videoke', tabId: 103 });
  const room = callAs(service, Channel, singer.token);
  await room.quickJoinChannel({ channelId });
  const ana = signedInPerson(service, {}, { room: Channel, audio: AudioRoom });
  const { rtcInfo } = await ana.room.quickJoinChannel({ channelId });
  const peer = await openPeer(async (offer) => (await ana.audio.connect({ channelId: rtcInfo!.channelId, offer })).answer);
  // Takes the first of every list, so the song is `songsIn('tl')[0]`, the one whose recording is
  // awaited below.
  const random = { next: () => 0, below: () => 0, pick: <T>(list: readonly T[]) => list[0]!, chance: () => true };
  const told = vi.spyOn(service, 'pushToRoom');
  // Shifts the clock for singInTurn alone; leadStages and voiceSingers get the real one in this
  // test.
  const live = (ms = 0) => singInTurn({ ...service, now: () => Date.now() + ms }, random);
  live();
  leadStages(service);
  // More than the three seconds a singer takes to get ready, so the song starts. Its `since` then
  // lies five seconds ahead of the real clock, and the first packets are due only when that has
  // caught up.
  live(5000);
  voiceSingers(service);
  await recordingOfSong(songsIn('tl')[0]!, true); // on a busy machine that takes longer than anything else here
  await until(() => expect(peer.heard).toBeGreaterThan(20));
  await until(() =>
    expect(told.mock.calls).toContainEqual([channelId, MediaExtraInfoPushSchema, expect.objectContaining({ uid: singer.uid })]),
  );
  peer.close();
});
