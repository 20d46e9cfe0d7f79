/*
 * Runs offerPartyAfter against a faked service and a faked clock, and counts how often the dialog
 * page was opened. The leave helper gives the total of openings so far in the test, not whether
 * the last call opened one. Each test gets a fresh copy of the module and another user id, so
 * neither the count of rooms left nor the stored limits carry over.
 */
import { signal } from '@preact/signals';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { currentUserId } from '#core/session';
import { MicMode } from '#proto/core/enums_pb';

const outside = vi.hoisted(() => ({ rooms: [{}] as object[] }));
vi.mock('#core/rpc', () => ({
  unaryCall: async ({ name }: { name: string }) => {
    // Without a configuration from the service, the built-in threshold of three rooms holds.
    if (name === 'GetConfig') throw new Error('offline');
    return { target: { case: 'roomTab', value: { channelItemList: outside.rooms } } };
  },
}));
const isNewUser = signal(true);
vi.mock('#features/account', () => ({ isNewUser }));
vi.mock('#core/pages', () => ({ openPage: vi.fn(async () => {}) }));
const { openPage } = await import('#core/pages');

const MINUTE = 60_000;
let leave: (mode?: MicMode) => Promise<number>;

beforeEach(async () => {
  vi.useFakeTimers();
  // The count of rooms left lives in a variable of the module, so only a new import starts it at
  // zero again.
  vi.resetModules();
  vi.doMock('#ui/overlay', () => import('#ui/overlay/showInTurn')); // with the settings of this test
  vi.mocked(openPage).mockClear();
  outside.rooms = [{}];
  isNewUser.value = true;
  // The keys of the stored limits contain the user id: another id means that nothing was shown
  // yet.
  currentUserId.value++;
  const { offerPartyAfter } = await import('./partyGuide');
  leave = async (mode = MicMode.MINI_GAME_MODE) => {
    await offerPartyAfter(mode);
    return vi.mocked(openPage).mock.calls.length;
  };
});
afterEach(() => void vi.useRealTimers());

test('a newcomer is shown a party from the third game room on, at most once an hour and three times in a row', async () => {
  // The entertainment room is not counted, so the fourth call is the third game room and the first
  // to open the dialog.
  expect([await leave(), await leave(), await leave(MicMode.ENTERTAINMENT_MODE), await leave()]).toEqual([0, 0, 0, 1]);
  const after = async (minutes: number) => {
    vi.advanceTimersByTime(minutes * MINUTE);
    return leave();
  };
  // The dialog opened at minute 0 opens again at 61 and 122, but not at 59, which is within the
  // hour, nor at 183, when three showings are used up.
  expect([await after(59), await after(2), await after(61), await after(61)]).toEqual([1, 2, 3, 3]);
  // The day runs from the last showing at minute 122: 23 hours and 1 minute later is still too
  // early, 24 hours and 1 minute is not.
  expect([await after(22 * 60), await after(60)]).toEqual([3, 4]);
});

test('nobody else is, and it does not count when there was no party to show', async () => {
  isNewUser.value = false;
  for (let times = 0; times < 3; times++) expect(await leave()).toBe(0);
  isNewUser.value = true;
  outside.rooms = [];
  expect(await leave()).toBe(0);
  outside.rooms = [{}];
  // No time has passed since the call that found no party, so this one opens the dialog only
  // because the other left no trace in the limits.
  expect(await leave()).toBe(1);
});
