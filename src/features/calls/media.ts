import { computed, signal } from '@preact/signals';
import { logError, logInfo, logWarn } from '#core/log';
import { unaryCall } from '#core/rpc';
import { type Scope, setScopedInterval, watch } from '#core/scope';
import { currentUserId } from '#core/session';
import { keptSignal } from '#core/store/keptSignal';
import { joinAudioRoom } from '#platform/audio-room/audioRoom';
import { openCamera } from '#platform/camera/camera';
import { AudioRoom } from '#proto/rtc/audio_room_pb';
import { beautyLevel, MOST_BEAUTY } from './beauty';

const TAG = 'video 1v1';
/** What the two apps tell each other beside the sound: whether a microphone is open, and whether a camera is on. */
const MICROPHONE = 1;
const CAMERA = 2;
const TELL_MS = 1000;
/** Who hasn't been heard of for so long has lost the connection. */
const GONE_MS = 4500;

/**
 * The sound and the pictures of a call. They are connected while it still rings, so that the two hear each other as soon as
 * it is answered.
 */
export function createCallMedia(channelId: string, { hasPictures, scope }: { hasPictures: boolean; scope: Scope }) {
  const isMicrophoneOn = signal(true);
  const isSpeakerOn = signal(true);
  const volume = keptSignal('call_volume', 100);
  const isTalking = signal(false);
  const others = signal(MICROPHONE | (hasPictures ? CAMERA : 0));
  const isOtherHere = signal(false);
  let toldAt = 0;

  const room = joinAudioRoom({
    uid: currentUserId.peek(),
    isCall: true,
    connect: async (offer) =>
      (await unaryCall(AudioRoom.method.connect, { channelId, offer }, { silent: true, signal: scope.signal })).answer,
    onRecord(_uid, [state]) {
      if (state !== undefined) others.value = state;
      toldAt = Date.now();
      isOtherHere.value = true;
    },
    log: (text, error) => !scope.ended && logError(TAG, text, error, error ? 'rtcError' : undefined),
  });
  scope.own(room.leave);
  const camera = openCamera({
    softness: () => beautyLevel.value / MOST_BEAUTY,
    onTrouble(error) {
      logWarn(TAG, 'the camera can’t be had', error);
      camera.isOn.value = false;
    },
  });
  scope.own(camera.close);

  const isFilming = computed(() => Boolean(camera.track.value) && !room.isNarrow.value);
  const tell = () => void room.send(new Uint8Array([(isMicrophoneOn.value ? MICROPHONE : 0) | (isFilming.value ? CAMERA : 0)]));
  watch(scope, tell);
  setScopedInterval(
    scope,
    () => {
      tell(); // again and again, for the other side may have come back just now
      isOtherHere.value = Date.now() - toldAt < GONE_MS;
    },
    TELL_MS,
  );
  watch(scope, () => {
    logInfo(TAG, `enableMic ${isMicrophoneOn.value} from rtc_mixin`);
    const how = !isTalking.value ? 'off' : isMicrophoneOn.value ? 'open' : 'muted';
    room.speak(how).catch((error) => {
      logWarn(TAG, 'the microphone can’t be had', error);
      isMicrophoneOn.value = false;
    });
  });
  watch(scope, () => void room.setVolume(isSpeakerOn.value ? volume.value : 0));
  watch(scope, () => void room.film(camera.track.value));

  return {
    /** "broken" while it comes back by itself */
    state: room.state,
    /** Both are connected, and hear each other. */
    isTogether: computed(() => room.state.value === 'connected' && isOtherHere.value),
    levelOf: room.levelOf,
    camera,
    /** What the other person shows; nothing while their camera is off. */
    picture: computed(() => (others.value & CAMERA ? room.picture.value : undefined)),
    isOtherMuted: computed(() => !(others.value & MICROPHONE)),
    /** The own pictures rest, so that the voice gets through. */
    isNarrow: room.isNarrow,
    isMicrophoneOn,
    isSpeakerOn,
    /** How loudly the other person is heard, from 0 to 100, in this and other calls */
    volume,
    setVolume(wanted: number) {
      isSpeakerOn.value = true;
      volume.value = wanted;
    },
    /** Opens the microphone, and the camera where people see each other. */
    begin() {
      isTalking.value = true;
      if (hasPictures) camera.isOn.value = true;
    },
  };
}

export type CallMedia = ReturnType<typeof createCallMedia>;
