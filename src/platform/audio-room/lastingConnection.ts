import { signal } from '@preact/signals';
import { isOnline, reconnectBackoff } from '#platform/connection/network';
import { whenIdle } from '#platform/idle';
import { lacksSound } from './lacksSound';

/** `broken`: there is no sound, and it comes back by itself. */
export type ConnectionState = 'connecting' | 'connected' | 'broken' | 'left';

interface Options {
  /** Hands an offer to the service and brings its answer. */
  connect(offer: string): Promise<string>;
  /** The voices of the others, anew after each break. */
  onVoices(voices: readonly MediaStreamTrack[]): void;
  /** A record that the other person of a call sent beside their sound */
  onRecord(uid: bigint, record: Uint8Array): void;
  /** Two people, who may see each other and send each other records. In rooms many speak, and hear the rest by pushes. */
  isCall?: boolean;
  log(text: string, error?: unknown): void;
}

/** As many as the service lets speak at a time. */
const VOICES = 8;
/** The most that pictures take, in bits per second: a face is sharp with it. */
const MOST_FOR_PICTURES = 1_200_000;
/** A connection that pauses for longer than this is made anew. */
const PATIENCE_MS = 2_500;

/** A WebRTC connection with one way out and one way in for each voice, made again whenever it breaks. Calls have a way for pictures, too. */
export function openLastingConnection({ connect, onVoices, onRecord, isCall, log }: Options) {
  const state = signal<ConnectionState>('connecting');
  const sender = signal<RTCRtpSender | undefined>(undefined);
  const camera = signal<RTCRtpSender | undefined>(undefined);
  const picture = signal<MediaStreamTrack | undefined>(undefined);
  let latest: RTCPeerConnection | undefined;
  let beside: RTCDataChannel | undefined;
  let retry: ReturnType<typeof setTimeout> | undefined;
  let delay: number | undefined;

  async function open() {
    if (lacksSound) return;
    latest?.close();
    const connection = new RTCPeerConnection({ bundlePolicy: 'max-bundle' });
    latest = connection;
    connection.addEventListener('connectionstatechange', () => {
      if (connection !== latest) return;
      if (connection.connectionState === 'connected') {
        clearTimeout(retry);
        delay = undefined;
        state.value = 'connected';
      } else if (connection.connectionState === 'disconnected') openAgain(PATIENCE_MS);
      else if (connection.connectionState === 'failed') openAgain(0);
    });
    if (isCall) {
      beside = connection.createDataChannel('beside');
      beside.binaryType = 'arraybuffer';
      beside.addEventListener('message', ({ data }: MessageEvent<ArrayBuffer>) =>
        onRecord(new DataView(data).getBigUint64(0), new Uint8Array(data, 8)),
      );
    }
    const out = connection.addTransceiver('audio', { direction: 'sendonly' });
    const voices = Array.from(
      { length: isCall ? 2 : VOICES },
      () => connection.addTransceiver('audio', { direction: 'recvonly' }).receiver.track,
    );
    const filmed = isCall
      ? connection.addTransceiver('video', { direction: 'sendonly', sendEncodings: [{ maxBitrate: MOST_FOR_PICTURES }] })
      : undefined;
    const shown = isCall ? connection.addTransceiver('video', { direction: 'recvonly' }) : undefined;
    try {
      await connection.setLocalDescription();
      const answer = await connect(connection.localDescription?.sdp ?? '');
      if (connection !== latest) return;
      await connection.setRemoteDescription({ type: 'answer', sdp: answer });
      onVoices(voices);
      sender.value = out.sender;
      camera.value = filmed?.sender;
      picture.value = shown?.receiver.track;
    } catch (error) {
      if (connection !== latest) return;
      log('the sound can’t be joined', error);
      delay = reconnectBackoff(delay);
      openAgain(delay);
    }
  }

  function openAgain(ms: number) {
    if (state.peek() === 'connected') log('the sound is interrupted');
    state.value = 'broken';
    clearTimeout(retry);
    retry = setTimeout(() => void open(), ms);
  }

  // A phone that changes from one network to another hears nothing until it asks again.
  const stopWatching = isOnline.subscribe((online) => {
    if (online && state.peek() === 'broken') openAgain(0);
  });
  // Making a connection keeps the browser from drawing for a while. A call is to be heard at once; a room is seen first.
  if (isCall) void open();
  else void whenIdle().then(() => (state.peek() === 'left' ? undefined : open()));

  return {
    state,
    sender,
    /** Sends what the camera sees. */
    camera,
    /** What the other person lets one see, anew after each break. */
    picture,
    receivers: (): readonly RTCRtpReceiver[] => latest?.getReceivers() ?? [],
    /** False when there is no connection now. */
    send(record: Uint8Array<ArrayBuffer>): boolean {
      if (beside?.readyState !== 'open') return false;
      beside.send(record);
      return true;
    },
    close() {
      state.value = 'left';
      clearTimeout(retry);
      stopWatching();
      latest?.close();
      latest = undefined;
    },
  };
}
