/*
 * Checks that a game ID reaches the opponents in a tournament even if the chat is closed or
 * refuses the line. The sheet, the service and the overlays are replaced, so just the order and
 * conditions in tellCode are at work.
 */
import { signal } from '@preact/signals';
import { expect, test, vi } from 'vitest';
import { unaryCall } from '#core/rpc';
import { ChampionService } from '#proto/champion/champion_pb';
import { ChannelType } from '#proto/core/enums_pb';
import type { Room } from '../room';
import { createTestGround } from '../testing';
import { tellCode } from './tellCode';

// The rest of the module stays real; calls to the service succeed with an empty answer.
vi.mock('#core/rpc', async (original) => ({ ...(await original<object>()), unaryCall: vi.fn(async () => ({})) }));
// Stands in for the sheet with a fixed ID. A refused delivery gives undefined, as if the person
// had then closed the sheet.
vi.mock('./askForCode', () => ({
  async askForCode(_room: Room, _wanted: string, deliver: (code: object) => Promise<void>) {
    const code = { kind: 'gameId', text: '98765432' };
    return deliver(code).then(
      () => code,
      () => undefined,
    );
  },
}));
vi.mock('../guides/ball', () => ({ recommendBall() {} }));
vi.mock('#ui/overlay', () => ({ showLocalizedToast: vi.fn() }));

test.each([
  ['who may not write there', false, async () => {}],
  ['whose line the chat refuses', true, () => Promise.reject(new Error('refused'))],
])('opponents in a tournament learn the game ID also of somebody %s', async (_, isOpen, say) => {
  // Both rows share the mock; without this, the call from the first would satisfy the second.
  vi.mocked(unaryCall).mockClear();
  const { ground } = createTestGround();
  const chat = { isOpenToMe: signal(isOpen), tellClosed: vi.fn(), tellCode: vi.fn(say) };
  await tellCode({ ...ground, info: { ...ground.info, type: ChannelType.COMPETITION }, chat } as unknown as Room, 'identity');
  expect(unaryCall).toHaveBeenCalledWith(ChampionService.method.sendGameID, { gameProfile: { gameId: '98765432' } });
  // A closed chat must not turn the person away before the ID is sent.
  expect(chat.tellClosed).not.toHaveBeenCalled();
});
