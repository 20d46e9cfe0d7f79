/*
 * Follows somebody who sits down and stands up over several days of faked time, and compares which
 * toasts they get. The turns taken at one sitting decide what the next one may say, so the order
 * and the minutes matter.
 */
import { signal } from '@preact/signals';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createScope, type Scope } from '#core/scope';
import { showLocalizedToast } from '#ui/overlay/toast';
import { watchMicNotices } from './micNotices';

vi.mock('#ui/overlay/toast', () => ({ showLocalizedToast: vi.fn() }));
/**
 * Empties the recorded calls as it reads them, so each reading has only the toasts since the last.
 */
const told = () => vi.mocked(showLocalizedToast).mock.calls.splice(0).flat();

let scope: Scope;
beforeEach(() => {
  vi.useFakeTimers({ now: new Date(2026, 0, 1, 12) });
  scope = createScope('room');
});
afterEach(() => {
  scope.end();
  vi.useRealTimers();
});

test('who sits down muted or quiet is told, but not each time', async () => {
  const isSeated = signal(false);
  const volume = signal(49);
  const isSeatMuted = signal(false);
  watchMicNotices({ isSeated, isSeatMuted, isOpen: signal(false) }, volume, scope);
  const sit = async (minutes: number) => {
    isSeated.value = true;
    await vi.advanceTimersByTimeAsync(minutes * 60_000);
    isSeated.value = false;
    return told();
  };
  expect(await sit(30)).toEqual(['channel_unmute_mic_to_chat_toast', 'channel_mic_volume_too_low_toast']);
  // Only 30 minutes after the first reminder. The next sitting starts at 70 minutes: the hourly
  // one is due again, the daily one isn't.
  expect(await sit(40)).toEqual([]);
  expect(await sit(24 * 60)).toEqual(['channel_unmute_mic_to_chat_toast']);
  expect(await sit(1)).toEqual(['channel_unmute_mic_to_chat_toast', 'channel_mic_volume_too_low_toast']);
  isSeated.value = true;
  isSeatMuted.value = true;
  isSeatMuted.value = false;
  // No time passes between these steps, so the reminder, due 500 ms after sitting down, never
  // comes.
  isSeated.value = false;
  expect(told()).toEqual(['channel_mute_mic_success_toast', 'channel_unmute_mic_success_toast']);
  // Exactly 50 no longer counts as quiet, so even a day later only the muted notice is left.
  volume.value = 50;
  expect(await sit(24 * 60)).toEqual([]);
  expect(await sit(1)).toEqual(['channel_unmute_mic_to_chat_toast']);
});
