import { effect, type ReadonlySignal, signal } from '@preact/signals';
import { isOnline, reconnectBackoff } from '#platform/connection/network';
import { createLevels, loudness } from './levels';
import { createLoudspeaker } from './loudspeaker';
import { createMeter } from './meter';
import { createMicrophone } from './microphone';

/** `broken`: there was sound, and it comes back by itself. */
export type AudioRoomState = 'connecting' | 'connected' | 'broken' | 'left';

/** `muted` keeps the microphone at hand and sends nothing. */
export type Speaking = 'off' | 'muted' | 'open';

/** How faithfully the own voice is sent, in bits per second. */
const bitRates = { speech: 24_000, standard: 48_000, music: 96_000 };
export type Quality = keyof typeof bitRates;

export interface AudioRoomOptions {
  /** The own user id. */
  uid: bigint;
  /** Hands an offer to the service and brings its answer. */
  connect(offer: string): Promise<string>;
  log(text: string, error?: unknown): void;
}

/** The sound of one room: hears everybody at once, and speaks when asked to. */
export interface AudioRoom {
  readonly state: ReadonlySignal<AudioRoomState>;
  /** Fails when the person or the device refuses the microphone. */
  speak(how: Speaking): Promise<void>;
  setQuality(quality: Quality): void;
  /** Of all others, from 0 to 100. */
  setVolume(volume: number): void;
  /** How loudly somebody speaks at the moment, from 0 to 100. */
  levelOf(uid: bigint): ReadonlySignal<number>;
  /** Silent at once, and for good. */
  leave(): void;
}

/** As many as the service lets speak at a time. */
const VOICES = 8;
const LEVELS_EVERY_MS = 200;
/** A connection that pauses for longer than this is made anew. */
const PATIENCE_MS = 2_500;

export function joinAudioRoom({ uid, connect, log }: AudioRoomOptions): AudioRoom {
  const state = signal<AudioRoomState>('connecting');
  const levels = createLevels();
  const loudspeaker = createLoudspeaker();
  const microphone = createMicrophone((error) => log('the microphone can’t be had', error));
  const meter = createMeter(microphone.track);
  const isOpen = signal(false);
  const quality = signal<Quality>('standard');
  const sender = signal<RTCRtpSender | undefined>(undefined);
  let connection: RTCPeerConnection | undefined;
  let retry: ReturnType<typeof setTimeout> | undefined;
  let delay: number | undefined;

  const hasLeft = () => state.peek() === 'left';

  async function join() {
    clearTimeout(retry);
    retry = undefined;
    connection?.close();
    const current = new RTCPeerConnection({ bundlePolicy: 'max-bundle' });
    connection = current;
    const voices = new Set<MediaStreamTrack>();
    current.addEventListener('track', ({ track }) => voices.add(track));
    current.addEventListener('connectionstatechange', () => {
      if (current !== connection) return;
      if (current.connectionState === 'connected') {
        clearTimeout(retry);
        retry = undefined;
        delay = undefined;
        state.value = 'connected';
      } else if (current.connectionState === 'disconnected') joinAgain(PATIENCE_MS);
      else if (current.connectionState === 'failed') joinAgain(0);
    });
    const voice = current.addTransceiver('audio', { direction: 'sendonly' });
    for (let count = 0; count < VOICES; count++) current.addTransceiver('audio', { direction: 'recvonly' });
    try {
      await current.setLocalDescription();
      const answer = await connect(current.localDescription?.sdp ?? '');
      if (current !== connection) return;
      await current.setRemoteDescription({ type: 'answer', sdp: answer });
      loudspeaker.clear();
      for (const track of voices) loudspeaker.add(track);
      sender.value = voice.sender;
    } catch (error) {
      if (current !== connection) return;
      log('the sound can’t be joined', error);
      delay = reconnectBackoff(delay);
      joinAgain(delay);
    }
  }

  function joinAgain(ms: number) {
    if (hasLeft()) return;
    if (state.peek() === 'connected') log('the sound is interrupted');
    if (state.peek() === 'connected') state.value = 'broken';
    clearTimeout(retry);
    retry = setTimeout(() => void join(), ms);
  }

  /** Who is heard, and how loudly: the packets tell it themselves. */
  function readLevels() {
    const current = new Map<number, number>();
    const recent = performance.timeOrigin + performance.now() - 2 * LEVELS_EVERY_MS;
    for (const { receiver } of connection?.getTransceivers() ?? []) {
      for (const { source, timestamp, audioLevel = 0 } of receiver.getContributingSources()) {
        if (timestamp >= recent) current.set(source, Math.max(loudness(audioLevel), current.get(source) ?? 0));
      }
    }
    if (isOpen.peek()) current.set(levels.keyOf(uid), loudness(meter.read()));
    levels.set(current);
  }

  const ends = [
    effect(() => {
      microphone.setMusic(quality.value === 'music');
      const parameters = sender.value?.getParameters();
      if (!parameters) return;
      for (const encoding of parameters.encodings) encoding.maxBitrate = bitRates[quality.value];
      void sender.value?.setParameters(parameters).catch((error) => log('the quality of the sound can’t be changed', error));
    }),
    effect(() => {
      const track = isOpen.value ? microphone.track.value : undefined;
      void sender.value?.replaceTrack(track ?? null).catch((error) => log('the microphone can’t be sent', error));
    }),
    // A phone that changes from one network to another hears nothing until it asks again.
    isOnline.subscribe((online) => {
      if (online && state.peek() === 'broken') joinAgain(0);
    }),
  ];
  const timer = setInterval(readLevels, LEVELS_EVERY_MS);
  void join();

  return {
    state,
    async speak(how) {
      isOpen.value = how === 'open';
      if (how === 'off') microphone.release();
      if (how === 'open') await microphone.take();
    },
    setQuality: (wanted) => {
      quality.value = wanted;
    },
    setVolume: loudspeaker.setVolume,
    levelOf: levels.levelOf,
    leave() {
      if (hasLeft()) return;
      state.value = 'left';
      clearTimeout(retry);
      clearInterval(timer);
      for (const end of ends) end();
      loudspeaker.close();
      connection?.close();
      connection = undefined;
      microphone.close();
      meter.close();
      levels.set(new Map());
    },
  };
}
