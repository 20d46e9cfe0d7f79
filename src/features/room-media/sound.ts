/*
 * Joins the live sound of a room and keeps it in step with the room's signals. createSound first
 * decides whether there can be sound at all; if not, it returns a silent object that still passes
 * on what others tell about their sound. Otherwise it joins in one of two ways, and watchers then
 * push volume, quality, microphone and the choice of voices into the joined room whenever a signal
 * they read changes. The end of the scope leaves the room.
 */
import type { MessageInitShape } from '@bufbuild/protobuf';
import { computed, type ReadonlySignal, signal } from '@preact/signals';
import { logError, logInfo, logWarn } from '#core/log';
import { subscribePush } from '#core/push';
import type { RoomKind } from '#core/roomKinds';
import { unaryCall } from '#core/rpc';
import { watch } from '#core/scope';
import { currentUserId } from '#core/session';
import { keptSignal } from '#core/store/keptSignal';
import type { Ground } from '#features/room/ground/ground';
import type { Microphone } from '#features/room/seats/microphone/microphone';
import { type AudioRoom, joinAudioRoom, joinProvidedRoom, type ProvidedRoom } from '#platform/audio-room/audioRoom';
import { hasLiveSound, lacksSound } from '#platform/audio-room/lacksSound';
import type { Heard, Quality } from '#platform/audio-room/way';
import { type MediaExtraInfo, MediaExtraInfoPushSchema, type MediaExtraInfoSchema } from '#proto/channel/sei_pb';
import { AudioRoom as AudioRoomService } from '#proto/rtc/audio_room_pb';
import { showLocalizedToast } from '#ui/overlay/toast';
import { createOwnVoice, type OwnVoice } from './ownVoice';

const TAG = 'channel_live_manager';

export interface RoomSound extends Pick<AudioRoom, 'state' | 'levelOf' | 'isBlocked' | 'isInterrupted'> {
  /**
   * The silent sound has none of these three, so whoever uses them must cope with their absence.
   */
  player?: HTMLAudioElement;
  songPlayer?: HTMLAudioElement;
  ownVoice?: OwnVoice;
  /** How loudly the others are heard, from 0 to 100, in this and other rooms. */
  volume: ReadonlySignal<number>;
  setVolume(volume: number): void;
  /** Games decide who hears whom. Without a choice everybody is heard. */
  hear(heard?: Heard): void;
  /** Tells all who hear the person something about their sound. What gets lost is not told again. */
  sendMediaExtraInfo(info: MessageInitShape<typeof MediaExtraInfoSchema>): void;
  /** Hears what others tell so. */
  onMediaExtraInfo(hear: (uid: bigint, info: MediaExtraInfo) => void): void;
}

/**
 * One object serves every room without sound, so nothing of a single room may be kept in it.
 * onMediaExtraInfo is left out because it needs that room's scope and choice of voices.
 */
const silence: Omit<RoomSound, 'onMediaExtraInfo'> = {
  state: signal('left'),
  levelOf: () => signal(0),
  isBlocked: signal(false),
  isInterrupted: signal(false),
  volume: signal(0),
  setVolume() {},
  hear() {},
  sendMediaExtraInfo() {},
};

/**
 * Kinds that aren't listed get 'standard'.
 */
const qualities: { readonly [Kind in RoomKind]?: Quality } = {
  team: 'speech', // rooms for games, where the connection has other things to carry
  karaoke: 'music',
};

/** Notes how long a step of the sound took and how it ended, for the performance records. */
function measureStep(name: string) {
  // The clock starts when measureStep is called; nothing is recorded until the returned function
  // is.
  const start = performance.now();
  return (detail: { success: boolean; roomId?: string; msg?: string }) => void performance.measure(name, { start, detail });
}

interface Needed extends Pick<Ground, 'info' | 'isSoundOff' | 'joined' | 'scope'> {
  microphone: Microphone;
}

/** The sound of a room from now until the scope ends, the own voice included. */
export function createSound({ info, isSoundOff, joined, microphone, scope }: Needed): RoomSound {
  const { rtcInfo } = joined.peek();
  const heard = signal<Heard | undefined>(undefined);
  function onMediaExtraInfo(hear: (uid: bigint, info: MediaExtraInfo) => void) {
    subscribePush(
      MediaExtraInfoPushSchema,
      ({ uid, info }) => {
        // Without a choice, includes gives false, which equals only, so everybody passes. With
        // uids [7n], only = true lets just 7n through, and only = false lets through all but 7n.
        // The choice is read anew for each message, so a later one applies without subscribing
        // again.
        const { uids, only } = heard.peek() ?? { uids: [], only: false };
        if (info && uid !== currentUserId.peek() && uids.includes(uid) === only) hear(uid, info);
      },
      scope,
    );
  }
  if (rtcInfo?.provider.case !== 'trtc' || !hasLiveSound) {
    logInfo(TAG, `no sound for a room with ${rtcInfo?.provider.case ?? 'no provider'}`);
    if (lacksSound) showLocalizedToast('live_sound_missing');
    return { ...silence, onMediaExtraInfo };
  }
  const { channelId, userId } = rtcInfo;
  const { appId } = rtcInfo.provider.value;
  const connected = measureStep('OnJoinRTCSdkRoom');
  const quietly = { silent: true, signal: scope.signal };
  const own = {
    uid: currentUserId.peek(),
    log(text: string, error?: unknown) {
      if (!scope.ended) logError(TAG, text, error, error ? 'rtcError' : undefined);
    },
  };
  // With an appId the room is joined by passes, asked for through getPass; without one, an offer
  // is sent to the service and its answer returned. Only the first way may bring a choose of its
  // own, which is why it is checked for below.
  const room: AudioRoom & Partial<ProvidedRoom> = appId
    ? joinProvidedRoom({
        ...own,
        appId,
        userId,
        roomId: channelId,
        getPass: (toSpeak) => unaryCall(AudioRoomService.method.getPass, { channelId, toSpeak }, quietly),
      })
    : joinAudioRoom({
        ...own,
        connect: async (offer) => (await unaryCall(AudioRoomService.method.connect, { channelId, offer }, quietly)).answer,
      });
  scope.own(room.leave);

  const stopWaiting = watch(scope, () => {
    const { value: state } = room.state;
    if (state === 'connecting' || state === 'left') return;
    connected({ success: state === 'connected', roomId: channelId });
    // The watcher may find a settled state on its very first run, before stopWaiting has been
    // assigned; calling it directly would then throw. The microtask waits until the assignment is
    // done.
    queueMicrotask(() => stopWaiting());
  });
  const volume = keptSignal('channel_room_volume', 100);
  watch(scope, () => void room.setVolume(isSoundOff.value ? 0 : volume.value));
  watch(scope, () => void room.setQuality(qualities[info.kind.value] ?? 'standard'));
  watch(scope, () => {
    const closed = microphone.isSeatMuted.value ? 'silenced' : 'muted';
    // Having no seat comes first and gives 'off', whatever the microphone says. On a seat an open
    // microphone gives 'open'; a closed one is 'silenced' if the seat is muted, else 'muted'.
    const how = !microphone.isSeated.value ? 'off' : microphone.isOpen.value ? 'open' : closed;
    // Each run starts a measurement, but success is recorded for 'open' alone, while a failure is
    // recorded for any wish.
    const published = measureStep('RtcSdkPublish');
    room.speak(how).then(
      () => how === 'open' && published({ success: true }),
      (error) => {
        published({ success: false, msg: String(error) });
        logWarn(TAG, 'the microphone can’t be had', error);
        showLocalizedToast('channel_hold_mic_failing_without_audio_permission');
        microphone.setSelfMute(true);
      },
    );
  });

  // Tells whether a choice may still have to be taken back. At first nothing is sent, as everybody
  // is heard anyway. After hear(x) it is true, so hear(undefined) still sends one empty choice and
  // turns it false; later connections then send nothing. It is no signal, so setting it after a
  // failure doesn't repeat the request at once.
  let isChosen = false;
  watch(scope, () => {
    if (room.state.value !== 'connected' || (!heard.value && !isChosen)) return;
    isChosen = heard.value !== undefined;
    const { uids, only } = heard.value ?? { uids: [], only: false };
    // A room that can choose by itself does so, and the service isn't asked.
    if (room.choose) return room.choose({ uids, only });
    unaryCall(AudioRoomService.method.chooseVoices, { channelId, uids: [...uids], only }, quietly).catch((error) => {
      isChosen = true; // to be told again with the next connection
      logWarn(TAG, 'the voices can’t be chosen', error);
    });
  });

  const isKaraoke = computed(() => info.has('songStage'));
  const isParty = computed(() => info.kind.value === 'party');
  // What follows the spread replaces the room's members of the same name. So setVolume here only
  // changes signals, and the watcher above hands the result to room.setVolume.
  return {
    ...room,
    ownVoice: createOwnVoice(room, { isSeated: microphone.isSeated, isKaraoke, isParty, scope }),
    volume: computed(() => (isSoundOff.value ? 0 : volume.value)),
    // With 80 kept, 0 turns the sound off and leaves 80 stored; 30 turns it on and stores 30.
    setVolume(wanted) {
      isSoundOff.value = wanted === 0;
      if (!wanted) return; // the sound comes back as loudly as before
      volume.value = wanted;
    },
    hear(wanted) {
      heard.value = wanted;
    },
    sendMediaExtraInfo(info) {
      unaryCall(AudioRoomService.method.sendMediaExtraInfo, { channelId, info }, quietly).catch(
        (error) => !scope.ended && logWarn(TAG, 'the others don’t learn about the own sound', error),
      );
    },
    onMediaExtraInfo,
  };
}
