import type { VoicePacket } from './rtp';

/** What comes later than this after the first of two goes alone. */
const PATIENCE_MS = 25;
/** Browsers send sound in pieces of 20 ms. */
const PIECE = 960;
/** Of the first byte: whether a packet holds one frame, two of a size, or two. */
const [COUNT, SAME_SIZE, TWO_SIZES] = [0b11, 1, 2];

/** A length as Opus writes it. */
const sizeOf = (length: number): number[] => (length < 252 ? [length] : [252 + (length & 3), (length - 252 - (length & 3)) >> 2]);

/** Two pieces of Opus sound as one (RFC 6716, section 3.2); undefined when they are of different kinds. */
function joinSounds(first: Uint8Array, second: Uint8Array): Uint8Array | undefined {
  const [kind, other] = [first[0]!, second[0]!];
  if (kind !== other || kind & COUNT) return undefined;
  const opening = first.length === second.length ? [kind | SAME_SIZE] : [kind | TWO_SIZES, ...sizeOf(first.length - 1)];
  return Buffer.concat([Uint8Array.from(opening), first.subarray(1), second.subarray(1)]);
}

/** Sends one speaker's sound on in pairs, as long as that is wanted: half the packets, for 20 ms of delay. */
export function createPairs(send: (voice: VoicePacket) => void) {
  let waiting: VoicePacket | undefined;
  let joined = 0;
  let timer: NodeJS.Timeout | undefined;
  const sendOn = (voice: VoicePacket) => send({ ...voice, sequence: (voice.sequence - joined) & 0xffff });

  function flush() {
    clearTimeout(timer);
    const first = waiting;
    waiting = undefined;
    if (first) sendOn(first);
  }

  return (voice: VoicePacket, inPairs: boolean) => {
    const follows =
      waiting && (voice.timestamp - waiting.timestamp) >>> 0 === PIECE && ((voice.sequence - waiting.sequence) & 0xffff) === 1;
    const sound = follows && joinSounds(waiting!.sound, voice.sound);
    if (sound) {
      waiting = { ...waiting!, sound, quietness: Math.min(waiting!.quietness, voice.quietness) };
      flush();
      joined++;
      return;
    }
    flush();
    if (!inPairs) return sendOn(voice);
    waiting = voice;
    timer = setTimeout(flush, PATIENCE_MS);
  };
}
