import { expect, test } from 'vitest';
import { OvoRecommend } from '#proto/messenger/ovorecommend/ovorecommend_pb';
import { AudioRoom } from '#proto/rtc/audio_room_pb';
import { setFollow } from '#server/contacts/follows';
import { openPeer } from '#server/room/audio/testPeer';
import { callAs, signedInPerson, useService } from '#server/testing';
import { createRandom } from '#server/world/random';
import { openCallOf } from './calls';
import { answerCalls, talkOnPhone } from './life';

const service = await useService({ world: 'still' });

test('somebody who knows nobody yet is followed back, and can call: the other one answers and says something', async () => {
  const { uid, token, video } = signedInPerson(service, {}, { video: OvoRecommend });
  const target = service.database.get<{ uid: bigint }>('SELECT uid FROM world_person LIMIT 1')!.uid;
  const later = { ...service, now: () => Date.now() + 20_000 };
  setFollow(service, uid, target);
  await expect(video.inviteOvoChatRecommend({ targetUid: target })).rejects.toThrow('follow each other');
  answerCalls(later);
  const { chatInfo } = await video.inviteOvoChatRecommend({ targetUid: target });
  answerCalls(later);
  expect(openCallOf(service, uid)?.answered_at).not.toBeNull();

  const { channelId } = chatInfo!.rtcInfo!;
  const phone = await openPeer(async (offer) => (await callAs(service, AudioRoom, token).connect({ channelId, offer })).answer);
  talkOnPhone(service, createRandom(1));
  await expect.poll(() => phone.heard, { timeout: 60_000 }).toBeGreaterThan(20);
  await video.cancelOvoChat({});
  talkOnPhone(service, createRandom(1)); // hangs up, too
  phone.close();
}, 90_000);
