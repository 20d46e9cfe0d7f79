import { type ReadonlySignal, signal } from '@preact/signals';
import { type Scope, watch } from '#core/scope';
import { currentUserId } from '#core/session';
import { keptSignal } from '#core/store/keptSignal';
import { preferenceStore } from '#core/store/settings';
import type { AudioRoom } from '#platform/audio-room/audioRoom';
import type { Reverb } from '#platform/audio-room/reverb';
import { onAudioDeviceGone } from '#platform/audioDevices';

const BOOST = 1.25;

/** As their numbers are kept. */
export const reverbs: readonly Reverb[] = ['none', 'karaoke', 'liveConcert', 'concertHall', 'studio', 'pop', 'rock'];

interface Surroundings {
  isSeated: ReadonlySignal<boolean>;
  /** Whether people sing here: elsewhere a voice sounds as it is. */
  isKaraoke: ReadonlySignal<boolean>;
  /** Only at parties may the phone's own sound be heard. */
  isParty: ReadonlySignal<boolean>;
  scope: Scope;
}

/** How the person wants to be heard, and whether by themselves too. It is kept for other rooms. */
export function createOwnVoice(
  room: Pick<AudioRoom, 'setGain' | 'setMonitor' | 'setReverb' | 'setTransparent'>,
  { isSeated, isKaraoke, isParty, scope }: Surroundings,
) {
  const keyOf = (name: string) => `${name}${currentUserId.peek()}`;
  const reverbKey = keyOf('channel_ktv_reverb');
  const monitorKey = keyOf('chanel_ear_key');
  /** From 0 to 100. */
  const volume = keptSignal(keyOf('channel_ktv_voice'), 100);
  const isBoosted = keptSignal(keyOf('channel_microphone_enhance'), false);
  const isMonitored = signal(false);
  const isTransparent = keptSignal(keyOf('channel_transparent_voice'), false);
  const reverb = signal<Reverb>(reverbs[preferenceStore.get(reverbKey, 0)] ?? 'none');
  watch(scope, () => void room.setGain((volume.value / 100) * (isBoosted.value ? BOOST : 1)));
  watch(scope, () => void room.setTransparent(isParty.value && isTransparent.value));
  watch(scope, () => void room.setMonitor(isMonitored.value));
  watch(scope, () => void room.setReverb(isKaraoke.value ? reverb.value : 'none'));
  watch(scope, () => {
    // Only singers want to hear themselves again the next time.
    isMonitored.value = isSeated.value && isKaraoke.value && preferenceStore.get(monitorKey, false);
  });
  // Without earphones the person's voice would come back through their own microphone.
  onAudioDeviceGone(() => {
    isMonitored.value = false;
  }, scope.signal);

  return {
    volume,
    isBoosted,
    isMonitored: isMonitored as ReadonlySignal<boolean>,
    isKaraoke,
    isParty,
    isTransparent,
    reverb,
    setVolume(wanted: number) {
      volume.value = wanted;
    },
    setBoosted(on: boolean) {
      isBoosted.value = on;
    },
    setTransparent(on: boolean) {
      isTransparent.value = on;
    },
    setMonitored(on: boolean) {
      isMonitored.value = on;
      if (isKaraoke.peek()) preferenceStore.set(monitorKey, on);
    },
    setReverb(wanted: Reverb) {
      reverb.value = wanted;
      preferenceStore.set(reverbKey, reverbs.indexOf(wanted));
    },
  };
}

export type OwnVoice = ReturnType<typeof createOwnVoice>;
