/** A piece of sound, 20 ms as a rule, the way it travels (RFC 3550). */
export interface VoicePacket {
  sequence: number;
  timestamp: number;
  /** How far below the loudest possible sound this is, in decibels: 127 is silence (RFC 6464). */
  quietness: number;
  sound: Uint8Array;
}

/** What a packet counts as that doesn't tell: an ordinary voice. */
const UNTOLD = 30;

/** How one browser numbers what its packets carry. */
export interface Numbering {
  opus: number;
  level: number;
}

const HEADER = 12;
const ONE_BYTE_EXTENSIONS = 0xbede;

function quietnessIn(extensions: Buffer, level: number): number {
  for (let at = 0; at < extensions.length; ) {
    const [id, size] = [extensions[at]! >> 4, (extensions[at]! & 15) + 1];
    if (id === level) return (extensions[at + 1] ?? UNTOLD) & 127;
    at += id === 0 ? 1 : size + 1;
  }
  return UNTOLD;
}

/** Undefined for anything but a sound packet, such as the reports that share the connection. */
export function readVoice(packet: Buffer, { opus, level }: Numbering): VoicePacket | undefined {
  if (packet.length <= HEADER || packet[0]! >> 6 !== 2 || (packet[1]! & 127) !== opus) return undefined;
  const hasPadding = packet[0]! & 32;
  const hasExtensions = packet[0]! & 16;
  let start = HEADER + 4 * (packet[0]! & 15);
  let quietness = UNTOLD;
  if (hasExtensions) {
    if (packet.length < start + 4) return undefined;
    const end = start + 4 + 4 * packet.readUInt16BE(start + 2);
    if (packet.readUInt16BE(start) === ONE_BYTE_EXTENSIONS) quietness = quietnessIn(packet.subarray(start + 4, end), level);
    start = end;
  }
  const end = packet.length - (hasPadding ? packet.at(-1)! : 0);
  if (start >= end) return undefined;
  return { sequence: packet.readUInt16BE(2), timestamp: packet.readUInt32BE(4), quietness, sound: packet.subarray(start, end) };
}

/** The stream of sound that a packet belongs to, and who is heard in it. */
interface Stream {
  ssrc: number;
  speaker: number;
}

const WRITTEN_HEADER = HEADER + 4 + 8;

export function writeVoice({ sequence, timestamp, quietness, sound }: VoicePacket, { ssrc, speaker }: Stream): Buffer {
  const packet = Buffer.alloc(WRITTEN_HEADER + sound.length);
  packet[0] = 0b10_0_1_0001; // version 2, with an extension and one contributing source
  packet.writeUInt16BE(sequence, 2);
  packet.writeUInt32BE(timestamp, 4);
  packet.writeUInt32BE(ssrc, 8);
  packet.writeUInt32BE(speaker, 12);
  packet.writeUInt16BE(ONE_BYTE_EXTENSIONS, 16);
  packet.writeUInt16BE(1, 18);
  packet[21] = quietness;
  packet.set(sound, WRITTEN_HEADER);
  return packet;
}

/** Makes a written packet readable for one browser. */
export function renumber(packet: Buffer, { opus, level }: Numbering): Buffer {
  packet[1] = opus;
  packet[20] = level << 4;
  return packet;
}
