import { effect, type ReadonlySignal, signal } from '@preact/signals';
import { type ConnectionState, openLastingConnection } from './lastingConnection';
import { createLevels, loudness } from './levels';
import { createLoudspeaker } from './loudspeaker';
import { createMicrophone } from './microphone';
import { watchWay } from './narrowWay';
import { createOwnSound } from './ownSound';
import type { Reverb } from './reverb';

/** `muted` keeps the microphone at hand and sends nothing. */
type Speaking = 'off' | 'muted' | 'open';

/** How faithfully the own sound is sent, in bits per second. */
const bitRates = { speech: 24_000, standard: 48_000, music: 96_000 };
export type Quality = keyof typeof bitRates;

export interface AudioRoomOptions {
  /** The own user id. */
  uid: bigint;
  /** Hands an offer to the service and brings its answer. */
  connect(offer: string): Promise<string>;
  /** A record that the other person of a call sent beside their sound */
  onRecord?(uid: bigint, record: Uint8Array): void;
  /** A call between two people, who may see each other. */
  isCall?: boolean;
  log(text: string, error?: unknown): void;
}

/** The sound of one room: hears everybody at once, and speaks when asked to. */
export interface AudioRoom {
  readonly state: ReadonlySignal<ConnectionState>;
  /** Fails when the person or the device refuses the microphone. */
  speak(how: Speaking): Promise<void>;
  setQuality(quality: Quality): void;
  /** What these play is heard by the person and, from a seat, by the whole room: short sounds, and songs. */
  readonly player: HTMLAudioElement;
  readonly songPlayer: HTMLAudioElement;
  /** How loudly the own microphone goes out: 1 as it comes, 2 twice as loudly. */
  setGain(gain: number): void;
  /** Lets the person hear their own voice, which takes earphones. */
  setMonitor(on: boolean): void;
  /** Lets the own voice sound as in another place. */
  setReverb(reverb: Reverb): void;
  /** Lets what the device itself plays through the microphone. */
  setTransparent(on: boolean): void;
  /** A phone call or another app has the microphone at the moment. */
  readonly isInterrupted: ReadonlySignal<boolean>;
  /** Of all others, from 0 to 100. */
  setVolume(volume: number): void;
  /** Nothing is heard until the person touches the page. */
  readonly isBlocked: ReadonlySignal<boolean>;
  /** How loudly somebody speaks at the moment, from 0 to 100. */
  levelOf(uid: bigint): ReadonlySignal<number>;
  /** Sends a record of up to 8 KB to the other person of a call, in the time of the sound itself. */
  send(record: Uint8Array<ArrayBuffer>): boolean;
  /** Sends what a camera sees, in a call. */
  film(camera: MediaStreamTrack | undefined): void;
  /** The own pictures rest, for otherwise the voice would suffer. */
  readonly isNarrow: ReadonlySignal<boolean>;
  /** What the other person of a call lets one see. */
  readonly picture: ReadonlySignal<MediaStreamTrack | undefined>;
  /** Silent at once, and for good. */
  leave(): void;
}

const LEVELS_EVERY_MS = 200;

export function joinAudioRoom({ uid, connect, onRecord = () => {}, isCall, log }: AudioRoomOptions): AudioRoom {
  const levels = createLevels();
  const loudspeaker = createLoudspeaker();
  const microphone = createMicrophone((error) => log('the microphone can’t be had', error));
  const speaking = signal<Speaking>('off');
  const camera = signal<MediaStreamTrack | undefined>(undefined);
  const quality = signal<Quality>('standard');
  const isTransparent = signal(false);
  const ownSound = createOwnSound(() => (speaking.value === 'open' ? microphone.track.value : undefined));
  const connection = openLastingConnection({ connect, onVoices: loudspeaker.play, onRecord, isCall, log });

  const way = watchWay(connection.camera);

  /** Who is heard, and how loudly: the packets tell it themselves. */
  function readLevels() {
    const current = new Map<number, number>();
    const recent = performance.timeOrigin + performance.now() - 2 * LEVELS_EVERY_MS;
    for (const receiver of connection.receivers()) {
      const [sound] = receiver.getSynchronizationSources();
      if (!sound || sound.timestamp < recent) continue;
      // The voice remembers who spoke before. Browsers date these in different ways, but all in order.
      const [speaker] = receiver.getContributingSources().sort((one, other) => other.timestamp - one.timestamp);
      if (speaker) current.set(speaker.source, loudness(sound.audioLevel ?? 0));
    }
    current.set(levels.keyOf(uid), loudness(ownSound.amplitude()));
    levels.set(current);
  }

  const ends = [
    effect(() => {
      const { value: sender } = connection.sender;
      const track = speaking.value === 'off' ? undefined : ownSound.track.value;
      void sender?.replaceTrack(track ?? null).catch((error) => log('the own sound can’t be sent', error));
    }),
    effect(() => microphone.setKind({ isMusic: quality.value === 'music', isOpen: isTransparent.value })),
    effect(() => {
      const { value: sender } = connection.sender;
      const parameters = sender?.getParameters();
      for (const encoding of parameters?.encodings ?? []) encoding.maxBitrate = bitRates[quality.value];
      if (parameters) void sender?.setParameters(parameters).catch((error) => log('the quality can’t be changed', error));
    }),
    effect(() => {
      const filmed = (!way.isNarrow.value && camera.value) || null;
      void connection.camera.value?.replaceTrack(filmed).catch((error) => log('the picture can’t be sent', error));
    }),
  ];
  const timer = setInterval(readLevels, LEVELS_EVERY_MS);

  return {
    state: connection.state,
    async speak(how) {
      speaking.value = how;
      if (how === 'off') {
        microphone.release();
        ownSound.player.pause();
        ownSound.songPlayer.pause();
      }
      if (how === 'open') await microphone.take();
    },
    setQuality(wanted) {
      quality.value = wanted;
    },
    isInterrupted: microphone.isInterrupted,
    player: ownSound.player,
    songPlayer: ownSound.songPlayer,
    setGain(gain) {
      ownSound.gain.value = gain;
    },
    setTransparent(on) {
      isTransparent.value = on;
    },
    setMonitor(on) {
      ownSound.isMonitored.value = on;
    },
    setReverb(wanted) {
      ownSound.reverb.value = wanted;
    },
    setVolume: loudspeaker.setVolume,
    isBlocked: loudspeaker.isBlocked,
    levelOf: levels.levelOf,
    send: connection.send,
    film(track) {
      camera.value = track;
    },
    isNarrow: way.isNarrow,
    picture: connection.picture,
    leave() {
      clearInterval(timer);
      way.close();
      for (const end of ends) end();
      loudspeaker.close();
      connection.close();
      ownSound.close();
      microphone.close();
      levels.set(new Map());
    },
  };
}
