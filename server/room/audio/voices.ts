import { type VoicePacket, writeVoice } from './rtp';

/** How many people can be heard at the same time. */
export const VOICES = 8;

/** A stream that lasts as long as the room and carries one speaker after the other, so that nobody has to connect anew. */
interface Voice {
  readonly ssrc: number;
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

/** The voices of one room. Whoever speaks up takes a free one and gives it back by falling silent: silence costs nothing. */
export function createVoices() {
  const voices: Voice[] = Array.from({ length: VOICES }, (_, index) => ({
    ssrc: index + 1,
    sequenceShift: 0,
    timestampShift: 0,
    sequence: 0,
    timestamp: 0,
    at: 0,
    heardAt: 0,
  }));

  function take(speaker: object, packet: VoicePacket, now: number): Voice | undefined {
    const voice = voices.find((one) => !one.speaker || now - one.heardAt > PAUSE_MS);
    if (!voice) return undefined;
    voice.speaker = speaker;
    voice.sequenceShift = voice.sequence + 1 - packet.sequence;
    voice.timestampShift = voice.timestamp + Math.round((now - voice.at) * SAMPLES_PER_MS) - packet.timestamp;
    return voice;
  }

  return {
    /** The packet as all others in the room get it, and by which voice. Nothing for silence, nor while eight others speak. */
    carry(speaker: object, name: number, packet: VoicePacket, now: number): { voice: number; packet: Buffer } | undefined {
      const isAudible = packet.quietness <= AUDIBLE;
      let voice = voices.find((one) => one.speaker === speaker);
      if (voice && !isAudible && now - voice.heardAt > PAUSE_MS) voice.speaker = undefined;
      if (!voice?.speaker) voice = isAudible ? take(speaker, packet, now) : undefined;
      if (!voice) return undefined;
      voice.sequence = (packet.sequence + voice.sequenceShift) & 0xffff;
      voice.timestamp = (packet.timestamp + voice.timestampShift) >>> 0;
      voice.at = now;
      if (isAudible) voice.heardAt = now;
      const { ssrc, sequence, timestamp } = voice;
      return { voice: ssrc - 1, packet: writeVoice({ ...packet, sequence, timestamp }, { ssrc, speaker: name }) };
    },
    release(speaker: object) {
      for (const voice of voices) if (voice.speaker === speaker) voice.speaker = undefined;
    },
  };
}
