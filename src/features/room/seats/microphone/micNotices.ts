import type { ReadonlySignal } from '@preact/signals';
import { isSameDay } from '#core/clock';
import { type Scope, setScopedTimeout, watch } from '#core/scope';
import { preferenceStore } from '#core/store/settings';
import { showLocalizedToast } from '#ui/overlay/toast';
import type { Microphone } from './microphone';

const MUTED = 'notice_mute_key'; // in seconds
const QUIET = 'notice_mic_volume_less_then_50'; // in milliseconds
const SEATED_MS = 500;
const NEXT_MS = 2_000;
const PAUSE_S = 3_600;
const QUIET_BELOW = 50;

/**
 * Tells who sits down why nobody may hear them: once an hour that they are muted, once a day that they are quiet.
 * `volume` is how loudly others hear them, from 0 to 100.
 */
export function watchMicNotices(
  microphone: Pick<Microphone, 'isSeated' | 'isOpen'>,
  volume: ReadonlySignal<number> | undefined,
  scope: Scope,
): void {
  function remindOfVolume() {
    const isToday = isSameDay(preferenceStore.get(QUIET, 0));
    if (!volume || volume.peek() >= QUIET_BELOW || isToday) return;
    preferenceStore.set(QUIET, Date.now());
    showLocalizedToast('channel_mic_volume_too_low_toast');
  }
  function remind() {
    const now = Math.floor(Date.now() / 1000);
    if (microphone.isOpen.peek() || now - preferenceStore.get(MUTED, 0) <= PAUSE_S) return remindOfVolume();
    preferenceStore.set(MUTED, now);
    showLocalizedToast('channel_unmute_mic_to_chat_toast');
    setScopedTimeout(scope, remindOfVolume, NEXT_MS);
  }
  watch(scope, () => (microphone.isSeated.value ? setScopedTimeout(scope, remind, SEATED_MS) : undefined));
}
