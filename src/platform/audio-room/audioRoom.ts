import { computed, effect, type ReadonlySignal, signal } from '@preact/signals';
import type { ConnectionState } from './lastingConnection';
import { createLevels, loudness } from './levels';
import { createMicrophone } from './microphone';
import { createOwnSound } from './ownSound';
import type { Reverb } from './reverb';
import { openProviderWay, type ProviderOptions } from './throughProvider';
import { openServiceWay, type ServiceOptions } from './throughService';
import type { Heard, Quality, Way } from './way';

/**
 * `muted` keeps the microphone at hand, and sends only what is played. On a `silenced` seat nothing goes out: a provider
 * refuses it, and would have to be asked again.
 */
type Speaking = 'off' | 'silenced' | 'muted' | 'open';

interface Options {
  /** The own user id. */
  uid: bigint;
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
  /** Silent at once, and for good. */
  leave(): void;
}

/** What two people in a call have besides. */
export interface CallRoom extends AudioRoom {
  /** Sends a record of up to 8 KB to the other person of a call, in the time of the sound itself. */
  send(record: Uint8Array<ArrayBuffer>): boolean;
  /** Sends what a camera sees, in a call. */
  film(camera: MediaStreamTrack | undefined): void;
  /** The own pictures rest, for otherwise the voice would suffer. */
  readonly isNarrow: ReadonlySignal<boolean>;
  /** What the other person of a call lets one see. */
  readonly picture: ReadonlySignal<MediaStreamTrack | undefined>;
}

/** A room whose sound an outside provider carries: it also keeps apart who hears whom. */
export interface ProvidedRoom extends AudioRoom {
  choose(heard: Heard): void;
}

const LEVELS_EVERY_MS = 200;

export function joinAudioRoom({ uid, log, ...service }: Options & ServiceOptions): CallRoom {
  const camera = signal<MediaStreamTrack | undefined>(undefined);
  const own = createOwnSide(log);
  const way = openServiceWay(service, own, camera);
  return {
    ...join(uid, own, way),
    send: way.send,
    film(track) {
      camera.value = track;
    },
    isNarrow: way.isNarrow,
    picture: way.picture,
  };
}

export function joinProvidedRoom({ uid, log, ...provider }: Options & ProviderOptions): ProvidedRoom {
  const own = createOwnSide(log);
  const way = openProviderWay(provider, own);
  return { ...join(uid, own, way), choose: way.choose };
}

/** The person's part in a room: their microphone, what they play, and how it sounds. */
function createOwnSide(log: Options['log']) {
  const microphone = createMicrophone((error) => log('the microphone can’t be had', error));
  const speaking = signal<Speaking>('off');
  const quality = signal<Quality>('standard');
  const isTransparent = signal(false);
  const ownSound = createOwnSound(() => (speaking.value === 'open' ? microphone.track.value : undefined));
  const stopChoosing = effect(() => microphone.setKind({ isMusic: quality.value === 'music', isOpen: isTransparent.value }));

  return {
    sound: computed(() => (speaking.value === 'off' || speaking.value === 'silenced' ? undefined : ownSound.track.value)),
    quality,
    log,
    amplitude: ownSound.amplitude,
    controls: {
      async speak(how: Speaking) {
        speaking.value = how;
        if (how === 'off') {
          microphone.release();
          ownSound.player.pause();
          ownSound.songPlayer.pause();
        }
        if (how === 'open') await microphone.take();
      },
      setQuality(wanted: Quality) {
        quality.value = wanted;
      },
      isInterrupted: microphone.isInterrupted,
      player: ownSound.player,
      songPlayer: ownSound.songPlayer,
      setGain(gain: number) {
        ownSound.gain.value = gain;
      },
      setTransparent(on: boolean) {
        isTransparent.value = on;
      },
      setMonitor(on: boolean) {
        ownSound.isMonitored.value = on;
      },
      setReverb(wanted: Reverb) {
        ownSound.reverb.value = wanted;
      },
    },
    close() {
      stopChoosing();
      ownSound.close();
      microphone.close();
    },
  };
}

function join(uid: bigint, own: ReturnType<typeof createOwnSide>, way: Way): AudioRoom {
  const levels = createLevels();
  const timer = setInterval(() => {
    const current = new Map([...way.heardNow()].map(([who, level]) => [levels.keyOf(BigInt(who)), level]));
    levels.set(current.set(levels.keyOf(uid), loudness(own.amplitude())));
  }, LEVELS_EVERY_MS);

  return {
    ...own.controls,
    state: way.state,
    setVolume: way.setVolume,
    isBlocked: way.isBlocked,
    levelOf: levels.levelOf,
    leave() {
      clearInterval(timer);
      way.close();
      own.close();
      levels.set(new Map());
    },
  };
}
