import { type ReadonlySignal, signal } from '@preact/signals';
import { logInfo, logWarn } from '#core/log';
import { unaryCall } from '#core/rpc';
import { type Scope, watch } from '#core/scope';
import { currentUserId } from '#core/session';
import { type AudioRoom, joinAudioRoom } from '#platform/audio-room/audioRoom';
import { AudioRoom as AudioRoomService } from '#proto/rtc/audio_room_pb';
import type { RTCInfo } from '#proto/rtc/rtc_pb';

const TAG = 'channel_live_manager';

/** What the person wants, and may, let others hear. */
interface Microphone {
  readonly isSeated: ReadonlySignal<boolean>;
  readonly isOpen: ReadonlySignal<boolean>;
  setSelfMute(mute: boolean): boolean;
}

export type RoomSound = Pick<AudioRoom, 'state' | 'levelOf'>;

const silence: RoomSound = { state: signal('left'), levelOf: () => signal(0) };

/** The sound of a room from now until the scope ends, the own voice included. */
export function createSound(
  info: RTCInfo | undefined,
  { microphone, isSoundOff, scope }: { microphone: Microphone; isSoundOff: ReadonlySignal<boolean>; scope: Scope },
): RoomSound {
  if (info?.provider.case !== 'trtc' || !globalThis.RTCPeerConnection) {
    logInfo(TAG, `no sound for a room with ${info?.provider.case ?? 'no provider'}`);
    return silence;
  }
  const { channelId } = info;
  const room = joinAudioRoom({
    uid: currentUserId.peek(),
    async connect(offer) {
      const request = { channelId, offer };
      return (await unaryCall(AudioRoomService.method.connect, request, { silent: true, signal: scope.signal })).answer;
    },
    log: (text, error) => logWarn(TAG, text, error),
  });
  scope.own(room.leave);
  watch(scope, () => void room.setVolume(isSoundOff.value ? 0 : 100));
  watch(scope, () => {
    const { isSeated, isOpen, setSelfMute } = microphone;
    room.speak(!isSeated.value ? 'off' : isOpen.value ? 'open' : 'muted').catch((error) => {
      logWarn(TAG, 'the microphone can’t be had', error);
      setSelfMute(true);
    });
    return undefined;
  });
  return room;
}
