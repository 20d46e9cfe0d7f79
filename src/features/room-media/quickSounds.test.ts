/*
 * Takes the catalogue of quick sounds through loading, finding new sounds, marking them seen and
 * losing the service. The steps build on each other, because the module remembers when it last
 * asked and which ids are new; the numbers given to loadQuickSounds act as its clock.
 */
import { expect, test } from 'vitest';
import { endSession, startSession } from '#core/session';
import { openBox } from '#core/store/box';
import { GetVoiceBallRespV2Schema } from '#proto/channelmusic/voice_ball_pb';
import { signedInPerson } from '#server/testing';
import { connectToService, until } from '#testing';
import { hasAnyNewSound, hasNewSounds, loadQuickSounds, markSoundsSeen, soundsIn } from './quickSounds';

const service = await connectToService();

test('quick sounds are sound files, and are known without the service once they were loaded', async () => {
  const { uid, token } = signedInPerson(service);
  startSession(uid, token);
  const { default: usual, categoryList } = (await loadQuickSounds(0))!;
  expect(usual.length).toBeGreaterThan(3);
  const [sound] = soundsIn(categoryList[0]!.messageList);
  const file = await fetch(service.address + sound!.voiceUrl);
  expect(file.headers.get('content-type')).toBe('audio/wav');
  expect(Buffer.from(await file.arrayBuffer()).toString('latin1', 0, 12)).toMatch(/^RIFF.{4}WAVE$/s);

  // As if the last sound had come since this device asked the last time.
  const box = await openBox('quick_sounds', GetVoiceBallRespV2Schema);
  // Taking a sound out with pop changes the list, so it is done on a clone.
  const before = structuredClone(box.get('quick_sound_categories_v1')!);
  const latest = soundsIn([before.categoryList[0]!.messageList.pop()!]);
  await box.set('quick_sound_categories_v1', before);
  expect(hasAnyNewSound()).toBe(false);
  // The first load was at 0, so 600,000 ms later the catalogue is no longer fresh. The kept one is
  // returned without waiting for the new one, hence the until below.
  await loadQuickSounds(600_000);
  await until(() => expect(hasNewSounds(latest)).toBe(true));
  expect(hasNewSounds([sound!])).toBe(false);
  markSoundsSeen(latest);
  expect(hasAnyNewSound()).toBe(false);

  endSession(); // from here on the service refuses every call
  // Another 600,000 ms have passed, so the service is asked and fails, and the kept catalogue
  // answers.
  expect((await loadQuickSounds(1_200_000))?.categoryList).toEqual(categoryList);
});
