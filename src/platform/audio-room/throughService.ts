import { effect, type ReadonlySignal } from '@preact/signals';
import { openLastingConnection } from './lastingConnection';
import { loudness } from './levels';
import { createLoudspeaker } from './loudspeaker';
import { watchWay } from './narrowWay';
import { bitRates, type Outgoing, type Way } from './way';

export interface ServiceOptions {
  /** Hands an offer to the service and brings its answer. */
  connect(offer: string): Promise<string>;
  /** A record that the other person of a call sent beside their sound */
  onRecord?(uid: bigint, record: Uint8Array): void;
  /** A call between two people, who may see each other. */
  isCall?: boolean;
}

/** A voice that hasn't been heard for so long is silent. */
const RECENT_MS = 400;

export function openServiceWay(
  { connect, onRecord = () => {}, isCall }: ServiceOptions,
  { sound, quality, log }: Outgoing,
  camera: ReadonlySignal<MediaStreamTrack | undefined>,
) {
  const loudspeaker = createLoudspeaker();
  const connection = openLastingConnection({ connect, onVoices: loudspeaker.play, onRecord, isCall, log });
  const narrowness = watchWay(connection.camera);

  const ends = [
    effect(() => {
      const { value: sender } = connection.sender;
      void sender?.replaceTrack(sound.value ?? null).catch((error) => log('the own sound can’t be sent', error));
    }),
    effect(() => {
      const { value: sender } = connection.sender;
      const parameters = sender?.getParameters();
      for (const encoding of parameters?.encodings ?? []) encoding.maxBitrate = bitRates[quality.value];
      if (parameters) void sender?.setParameters(parameters).catch((error) => log('the quality can’t be changed', error));
    }),
    effect(() => {
      const filmed = (!narrowness.isNarrow.value && camera.value) || null;
      void connection.camera.value?.replaceTrack(filmed).catch((error) => log('the picture can’t be sent', error));
    }),
  ];

  return {
    state: connection.state,
    /** The packets tell it themselves. */
    *heardNow() {
      const recent = performance.timeOrigin + performance.now() - RECENT_MS;
      for (const receiver of connection.receivers()) {
        const [source] = receiver.getSynchronizationSources();
        if (!source || source.timestamp < recent) continue;
        // The voice remembers who spoke before. Browsers date these in different ways, but all in order.
        const [speaker] = receiver.getContributingSources().sort((one, other) => other.timestamp - one.timestamp);
        if (speaker) yield [speaker.source, loudness(source.audioLevel ?? 0)] as const;
      }
    },
    setVolume: loudspeaker.setVolume,
    isBlocked: loudspeaker.isBlocked,
    send: connection.send,
    isNarrow: narrowness.isNarrow,
    picture: connection.picture,
    close() {
      narrowness.close();
      for (const end of ends) end();
      loudspeaker.close();
      connection.close();
    },
  } satisfies Way & Record<string, unknown>;
}
