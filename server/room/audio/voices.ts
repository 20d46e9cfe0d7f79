import { type VoicePacket, writeVoice } from './rtp';

/** How many people can be heard at the same time. */
export const VOICES = 8;

/** A stream that lasts as long as the room and carries one speaker after the other, so that nobody has to connect anew. */
interface Voice {
  readonly ssrc: number;
  /** Who is heard in it, or was the last. */
  speaker?: object;
  /** What is added to the speaker's own numbers, so that the stream counts on from what it carried before. */
  sequenceShift: number;
  timestampShift: number;
  sequence: number;
  timestamp: number;
  /** When it last carried a packet, and one that could be heard. */
  at: number;
  heardAt: number;
}

const AUDIBLE = 60;
/** Shorter silences belong to speaking. */
const PAUSE_MS = 700;
const SAMPLES_PER_MS = 48;
/** Clocks that differ by less are the same clock, seen through a network. */
const SAME_CLOCK = 100 * SAMPLES_PER_MS;

/** The voices of one room. Whoever speaks up takes a free one, and frees it by falling silent: silence costs nothing. */
export function createVoices() {
  const voices: Voice[] = Array.from({ length: VOICES }, (_, index) => ({
    ssrc: index + 1,
    sequenceShift: 0,
    timestampShift: 0,
    sequence: 0,
    timestamp: 0,
    at: 0,
    heardAt: Number.NEGATIVE_INFINITY,
  }));
  const isFree = ({ heardAt }: Voice, now: number) => now - heardAt > PAUSE_MS;

  /** Goes on after a silence, with the same speaker or another. */
  function resume(voice: Voice, speaker: object, packet: VoicePacket, now: number) {
    const expected = voice.timestamp + Math.round((now - voice.at) * SAMPLES_PER_MS);
    // As a signed difference, for the numbers start again from 0 when they are used up.
    const difference = (packet.timestamp + voice.timestampShift - expected) | 0;
    if (voice.speaker !== speaker || Math.abs(difference) > SAME_CLOCK) voice.timestampShift = expected - packet.timestamp;
    voice.sequenceShift = voice.sequence + 1 - packet.sequence;
    voice.speaker = speaker;
  }

  return {
    /** The packet as all others in the room get it, and by which voice. Nothing for silence, nor while eight others speak. */
    carry(speaker: object, name: number, packet: VoicePacket, now: number): { voice: number; packet: Buffer } | undefined {
      const isAudible = packet.quietness <= AUDIBLE;
      const voice = voices.find((one) => one.speaker === speaker) ?? voices.find((one) => isFree(one, now));
      if (!voice) return undefined;
      if (isFree(voice, now)) {
        if (!isAudible) return undefined;
        resume(voice, speaker, packet, now);
      }
      voice.sequence = (packet.sequence + voice.sequenceShift) & 0xffff;
      voice.timestamp = (packet.timestamp + voice.timestampShift) >>> 0;
      voice.at = now;
      if (isAudible) voice.heardAt = now;
      const { ssrc, sequence, timestamp } = voice;
      return { voice: ssrc - 1, packet: writeVoice({ ...packet, sequence, timestamp }, { ssrc, speaker: name }) };
    },
    /** Frees the voice of whoever left. */
    release(speaker: object) {
      for (const voice of voices)
        if (voice.speaker === speaker) Object.assign(voice, { speaker: undefined, heardAt: Number.NEGATIVE_INFINITY });
    },
  };
}
