import { afterAll, beforeAll, expect, test } from 'vitest';
import { WebSocket } from 'ws';
import { setServer } from '#core/rpc/endpoints';
import { endSession, startSession } from '#core/session';
import { type RunningService, startService } from '#server/service';
import { signedInPerson } from '#server/testing';
import { loadQuickSounds, soundsIn } from './quickSounds';

let service: RunningService;
beforeAll(async () => {
  Object.assign(globalThis, { WebSocket });
  service = await startService();
  setServer(service.address);
  const { uid, token } = signedInPerson(service);
  startSession(uid, token);
});
afterAll(() => service.close());

test('quick sounds are sound files, and are known without the service once they were loaded', async () => {
  const { default: usual, categoryList } = (await loadQuickSounds(0))!;
  expect(usual.length).toBeGreaterThan(3);
  const [sound] = soundsIn(categoryList[0]!.messageList);
  const file = await fetch(service.address + sound!.voiceUrl);
  expect(file.headers.get('content-type')).toBe('audio/wav');
  expect(Buffer.from(await file.arrayBuffer()).toString('latin1', 0, 12)).toMatch(/^RIFF.{4}WAVE$/s);

  endSession(); // from here on the service refuses every call
  expect((await loadQuickSounds(600_000))?.categoryList).toEqual(categoryList);
});
