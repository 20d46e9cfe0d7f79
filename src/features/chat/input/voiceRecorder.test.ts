/*
 * Tests the voice recorder with a microphone that is always allowed and a recorder that the test
 * drives by hand. The first test covers finishing from outside, by way of finishRecording; the
 * second covers calls that interrupt or prevent a recording. Both rely on currentCall being
 * undefined at the start, since it is shared by the module.
 */
import { signal } from '@preact/signals';
import { expect, test, vi } from 'vitest';
import { createScope } from '#core/scope';
import type { Call } from '#features/calls/call';
import { currentCall } from '#features/calls/currentCall';
import { type RecordingProgress, startRecording } from '#platform/recorder';
import { createVoiceRecorder, finishRecording } from './voiceRecorder';

/**
 * Holds the recorder's own onProgress once a recording has started, so a test can report seconds
 * without waiting for them.
 */
let tell: (progress: RecordingProgress) => void;
// Vitest lifts these mocks above the imports. That works with tell because it is assigned only
// when startRecording is called, not when the mock is made.
vi.mock('#ui/permissions', () => ({ requestPermission: async () => true }));
vi.mock('#platform/recorder', () => ({
  startRecording: vi.fn(async ({ onProgress }: { onProgress: typeof tell }) => {
    tell = onProgress;
    return { stop: async () => new File(['voice'], 'voice.ogg'), cancel() {} };
  }),
}));

test('what somebody is still saying goes along with what they send, unless it is too short', async () => {
  const clips: number[] = [];
  const recorder = createVoiceRecorder(createScope('page'), (_clip, seconds) => clips.push(seconds), { shortestSeconds: 5 });
  expect(await finishRecording()).toBe(true);
  // With a minimum of 5, the 6 seconds are handed on and give true; the 2 seconds are dropped and
  // give false.
  for (const seconds of [6, 2]) {
    await recorder.start();
    tell({ seconds, level: -20 });
    expect(await finishRecording()).toBe(seconds > 5);
  }
  // With nothing left to finish, finishRecording gives true, so sending isn't held up.
  expect([clips, recorder.state.value, await finishRecording()]).toEqual([[6], undefined, true]);
});

test('a call that begins ends what is being recorded, and nothing of it is handed on', async () => {
  const onRecorded = vi.fn();
  const recorder = createVoiceRecorder(createScope('page'), onRecorded);
  const state = signal<'isInvited' | 'calling'>('isInvited');
  await recorder.start();
  // Only state is read from the call here, so an object with that one signal is enough.
  currentCall.value = { state } as unknown as Call;
  expect(recorder.state.value).toBeDefined(); // it only rings yet
  state.value = 'calling';
  expect(recorder.state.value).toBeUndefined();
  // While the call goes on, a new start is refused before the microphone is asked for.
  await recorder.start();
  expect(recorder.state.value).toBeUndefined();

  // Nor does any begin that was still waiting to be allowed.
  currentCall.value = undefined;
  // Forgets the start from above, which would otherwise count in the check below.
  vi.mocked(startRecording).mockClear();
  // Not awaited on purpose: start passes its first check and waits for the permission, and the
  // call is set in that gap. The check after the permission has to stop it.
  const starting = recorder.start();
  currentCall.value = { state } as unknown as Call;
  await starting;
  expect(startRecording).not.toHaveBeenCalled();
  currentCall.value = undefined;
  expect(onRecorded).not.toHaveBeenCalled();
});
