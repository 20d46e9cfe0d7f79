import { computed, signal } from '@preact/signals';
import { watch } from '#core/scope';
import { keptSignal } from '#core/store/keptSignal';
import { lacksSound } from '#platform/audio-room/lacksSound';
import { MicStatus } from '#proto/channel/enums_pb';
import { showLocalizedToast } from '#ui/overlay/toast';
import type { Ground } from '../../ground/ground';

/** Whether the own microphone is open: it takes a seat that isn't muted, and the person's own wish to be heard. */
export function createMicrophone({ seats: { mine: seat }, scope }: Pick<Ground, 'seats' | 'scope'>) {
  const isSelfMuted = keptSignal('myself_mute_mic_', false);
  /** A game holds the microphone closed for a while, whatever the person wishes. */
  const isMutedByGame = signal(false);

  /** False when it has to stay closed: a game wants it so, or the browser has no way for sound. */
  function setSelfMute(mute: boolean): boolean {
    if (lacksSound && !mute) {
      showLocalizedToast('live_sound_missing');
      return false;
    }
    if (isMutedByGame.peek() && !mute) return false;
    isSelfMuted.value = mute;
    return true;
  }

  const isSeated = computed(() => seat.value !== undefined);
  /** Somebody who looks after the room has muted the seat: nobody hears the person, whatever they wish. */
  const isSeatMuted = computed(() => seat.value?.micStatus === MicStatus.MUTE);
  watch(scope, () => {
    // Nobody is heard before they ask for it.
    if (isSeated.value) setSelfMute(true);
  });

  return {
    isSeated,
    isSeatMuted,
    isSelfMuted,
    isMutedByGame,
    setSelfMute,
    isOpen: computed(() => isSeated.value && !isSeatMuted.value && !isSelfMuted.value && !isMutedByGame.value),
  };
}

export type Microphone = ReturnType<typeof createMicrophone>;
