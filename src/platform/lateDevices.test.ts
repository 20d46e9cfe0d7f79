/*
 * Lets go of the microphone or camera before `getUserMedia` has answered, and checks that the
 * track it delivers afterwards is stopped.
 */
import { expect, test, vi } from 'vitest';
import { createMicrophone } from './audio-room/microphone';
import { openCamera } from './camera/camera';

function onTrouble(error: unknown): never {
  throw error;
}

function askForMicrophone() {
  const { take, release } = createMicrophone(onTrouble);
  // Not awaited, so that the test can release while the request is still pending.
  void take();
  return release;
}

function askForCamera() {
  const { isOn, close } = openCamera({ softness: () => 0, onTrouble });
  isOn.value = true;
  return close;
}

test.each([
  ['microphone', askForMicrophone],
  ['camera', askForCamera],
])('a %s that the device hands over when nobody wants it any more is off at once', async (_, ask) => {
  const track = Object.assign(new EventTarget(), { stop: vi.fn() });
  const stream = { getAudioTracks: () => [track], getVideoTracks: () => [track] };
  vi.stubGlobal('navigator', { mediaDevices: Object.assign(new EventTarget(), { getUserMedia: async () => stream }) });
  vi.stubGlobal('document', new EventTarget());
  const letGo = ask();
  letGo();
  // The stream arrives only after `letGo` has returned, so the count is still 0 here and has to be
  // polled.
  await expect.poll(() => track.stop.mock.calls.length).toBe(1);
});
