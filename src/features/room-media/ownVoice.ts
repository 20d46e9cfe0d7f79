import { signal } from '@preact/signals';
import { type Scope, watch } from '#core/scope';
import { currentUserId } from '#core/session';
import { preferenceStore } from '#core/store/settings';
import type { AudioRoom } from '#platform/audio-room/audioRoom';

const BOOST = 1.25;

/** How the person wants to be heard: how loudly, and whether by themselves too. The loudness is kept for other rooms. */
export function createOwnVoice(room: Pick<AudioRoom, 'setGain' | 'setMonitor'>, scope: Scope) {
  const volumeKey = `channel_ktv_voice${currentUserId.peek()}`;
  const boostKey = `channel_microphone_enhance${currentUserId.peek()}`;
  /** From 0 to 100. */
  const volume = signal(preferenceStore.get(volumeKey, 100));
  const isBoosted = signal(preferenceStore.get(boostKey, false));
  const isMonitored = signal(false);
  watch(scope, () => void room.setGain((volume.value / 100) * (isBoosted.value ? BOOST : 1)));
  watch(scope, () => void room.setMonitor(isMonitored.value));

  return {
    volume,
    isBoosted,
    isMonitored,
    setVolume(wanted: number) {
      volume.value = wanted;
      preferenceStore.set(volumeKey, wanted);
    },
    setBoosted(on: boolean) {
      isBoosted.value = on;
      preferenceStore.set(boostKey, on);
    },
  };
}

export type OwnVoice = ReturnType<typeof createOwnVoice>;
