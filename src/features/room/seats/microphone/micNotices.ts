import type { ReadonlySignal } from '@preact/signals';
import { type Scope, setScopedTimeout, watch } from '#core/scope';
import { type HowOften, takeTurn } from '#core/store/howOften';
import { showLocalizedToast } from '#ui/overlay/toast';
import type { Microphone } from './microphone';

const muted: HowOften = { key: 'notice_mute_key', every: 3_600_000, ofDevice: true };
const quiet: HowOften = { key: 'notice_mic_volume_less_then_50', nights: 1, ofDevice: true };
const SEATED_MS = 500;
const NEXT_MS = 2_000;
const QUIET_BELOW = 50;

/**
 * Tells who sits down why nobody may hear them: once an hour that they are muted, once a day that they are quiet. And
 * each time that somebody else has muted their seat, or opened it again.
 * `volume` is how loudly others hear them, from 0 to 100.
 */
export function watchMicNotices(
  microphone: Pick<Microphone, 'isSeated' | 'isSeatMuted' | 'isOpen'>,
  volume: ReadonlySignal<number> | undefined,
  scope: Scope,
): void {
  function remindOfVolume() {
    if (volume && volume.peek() < QUIET_BELOW && takeTurn(quiet)) showLocalizedToast('channel_mic_volume_too_low_toast');
  }
  function remind() {
    if (microphone.isOpen.peek() || microphone.isSeatMuted.peek() || !takeTurn(muted)) return remindOfVolume();
    showLocalizedToast('channel_unmute_mic_to_chat_toast');
    setScopedTimeout(scope, remindOfVolume, NEXT_MS);
  }
  let wasMuted = false;
  watch(scope, () => {
    const isMuted = microphone.isSeatMuted.value;
    if (isMuted !== wasMuted && microphone.isSeated.peek()) {
      showLocalizedToast(isMuted ? 'channel_mute_mic_success_toast' : 'channel_unmute_mic_success_toast');
    }
    wasMuted = isMuted;
  });
  watch(scope, () => (microphone.isSeated.value ? setScopedTimeout(scope, remind, SEATED_MS) : undefined));
}
