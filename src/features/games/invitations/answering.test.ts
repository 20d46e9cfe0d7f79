/*
 * Checks that the end of an invitation is converted from the server's clock to the device's.
 */
import { create } from '@bufbuild/protobuf';
import { afterEach, expect, test } from 'vitest';
import { setServerTime } from '#core/serverClock';
import { GameInviteMessageSchema } from '#proto/messenger/invitations_pb';
import { endOf } from './answering';

const service = (ms: number) => new Date(ms).toUTCString();
afterEach(() => setServerTime(service(Date.now()), Date.now()));

test('a question whether to play waits for its minute also on a phone whose clock is wrong', () => {
  const there = Date.now() - 300_000;
  setServerTime(service(there), Date.now());
  const question = create(GameInviteMessageSchema, { createTime: BigInt(Math.floor(there / 1000)), expireTime: 60 });
  // Uncorrected, the end would lie 240 seconds in the past. The ten seconds of slack absorb the
  // rounding to whole seconds.
  expect(endOf(question) - Date.now()).toBeGreaterThan(50_000);
});
