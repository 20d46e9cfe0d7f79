/*
 * Checks how createBoxes joins two sources whose times cross: the answer to a request and the
 * progress told by the room.
 */
import { timestampFromMs } from '@bufbuild/protobuf/wkt';
import { signal } from '@preact/signals';
import { expect, test, vi } from 'vitest';
import { unaryCall } from '#core/rpc';
import { until } from '#testing';
import type { Ground } from '../ground/ground';
import { createTestGround } from '../testing';
import { createBoxes } from './boxes';

vi.mock('#core/rpc', async (original) => ({ ...(await original<object>()), unaryCall: vi.fn() }));

test('a late answer doesn’t empty a box that gifts have filled meanwhile', async () => {
  const { ground, tell, scope } = createTestGround();
  const box = (progressBarVal: bigint) => ({ level: 1, progressBarVal, progressBarMax: 100n });
  // Older than the news below (1000 against 2000) but the only one with prizes, so the result has
  // to take something from both.
  const late = { enableBox: true, boxList: [{ ...box(20n), prizeList: ['a prize'] }], updateAt: timestampFromMs(1000) };
  vi.mocked(unaryCall).mockResolvedValue(late as never);
  const boxes = createBoxes({ ...ground, info: { ...ground.info, tabId: signal(101) } as Ground['info'] });
  // Told before the mocked answer is handled, as a promise settles only after the running code.
  tell({ case: 'channelBoxProgress', value: { channelId: ground.id, tabId: 101, updateAt: timestampFromMs(2000), boxList: [box(70n)] } });
  await until(() => expect(boxes.all.value).toMatchObject([{ progressBarVal: 70n, prizeList: ['a prize'] }]));
  scope.end();
});
