/** The one stream in which a browser gets another's pictures. */
export const PICTURE_SSRC = 100;

const HEADER = 12;
/** Kinds of reports about a stream (RFC 3550, RFC 4585). */
const report = { receiver: 201, packets: 205, pictures: 206 };
/** Kinds of reports about pictures: how much the way carries. */
const BANDWIDTH = 15;
const FULL_PICTURE = 4;

const isReport = (packet: Buffer) => packet[1]! >= 192 && packet[1]! <= 223;
const isNewer = (one: number, other: number) => ((one - other) & 0xffff) < 0x8000;

/**
 * Pictures on their way from one camera to one screen. They pass as they are; only their numbers change, so that the
 * stream goes on when the camera's connection was made anew. What the screen reports finds its way back, and so the camera
 * sends what the whole way carries.
 */
export function createPictureStream() {
  let camera: number | undefined;
  let sequenceShift = 0;
  let timestampShift = 0;
  let last = { sequence: 0, timestamp: 0, at: 0 };

  return {
    /** The packet as the screen gets it, where pictures have the number `payloadType`. Nothing for the camera's own reports. */
    carry(packet: Buffer, payloadType: number, now: number): Buffer | undefined {
      if (packet.length <= HEADER || packet[0]! >> 6 !== 2 || isReport(packet)) return undefined;
      const source = packet.readUInt32BE(8);
      if (source !== camera) {
        camera = source;
        sequenceShift = last.sequence + 1 - packet.readUInt16BE(2);
        timestampShift = last.timestamp + Math.round((now - last.at) * 90) - packet.readUInt32BE(4);
      }
      const sequence = (packet.readUInt16BE(2) + sequenceShift) & 0xffff;
      const timestamp = (packet.readUInt32BE(4) + timestampShift) >>> 0;
      if (isNewer(sequence, last.sequence)) last = { sequence, timestamp, at: now };

      const hasExtensions = packet[0]! & 16;
      let start = HEADER + 4 * (packet[0]! & 15);
      if (hasExtensions) start += 4 + 4 * packet.readUInt16BE(start + 2);
      const passed = Buffer.alloc(HEADER + packet.length - start);
      passed[0] = packet[0]! & 0b1110_0000;
      passed[1] = (packet[1]! & 128) | payloadType;
      passed.writeUInt16BE(sequence, 2);
      passed.writeUInt32BE(timestamp, 4);
      passed.writeUInt32BE(PICTURE_SSRC, 8);
      packet.copy(passed, HEADER, start);
      return passed;
    },

    /** What the screen reports about the pictures, in the camera's own numbers. */
    reportBack(packet: Buffer): Buffer | undefined {
      if (camera === undefined) return undefined;
      const parts: Buffer[] = [];
      for (let at = 0; at + 8 <= packet.length; ) {
        const length = 4 * (packet.readUInt16BE(at + 2) + 1);
        const part = Buffer.from(packet.subarray(at, at + length));
        if (part.length < length) break;
        if (pointAt(part, camera, sequenceShift)) parts.push(part);
        at += length;
      }
      return parts.length ? Buffer.concat(parts) : undefined;
    },
  };
}

/** What a packet carries of a picture, so that it fits the way. */
const LARGEST_PART = 1100;

/** Cuts a picture into packets, as a browser that films would (RFC 7741). */
export function packetsOfPicture(picture: Uint8Array, from: { ssrc: number; sequence: number; timestamp: number }): Buffer[] {
  const packets: Buffer[] = [];
  for (let at = 0; at < picture.length; at += LARGEST_PART) {
    const part = picture.subarray(at, at + LARGEST_PART);
    const packet = Buffer.alloc(HEADER + 1 + part.length);
    packet[0] = 0b1000_0000;
    packet[1] = at + LARGEST_PART >= picture.length ? 128 : 0; // the last one
    packet.writeUInt16BE((from.sequence + packets.length) & 0xffff, 2);
    packet.writeUInt32BE(from.timestamp >>> 0, 4);
    packet.writeUInt32BE(from.ssrc, 8);
    packet[HEADER] = at ? 0 : 16; // the first one
    packet.set(part, HEADER + 1);
    packets.push(packet);
  }
  return packets;
}

/** Makes a report speak of the camera's stream. Returns whether it speaks of pictures at all. */
function pointAt(part: Buffer, camera: number, sequenceShift: number): boolean {
  const [count, kind] = [part[0]! & 31, part[1]!];
  const point = (at: number) => {
    if (part.length < at + 4 || part.readUInt32BE(at) !== PICTURE_SSRC) return false;
    part.writeUInt32BE(camera, at);
    return true;
  };
  if (kind === report.receiver) {
    let found = false;
    for (let block = 0; block < count; block++) {
      const at = 8 + 24 * block;
      if (!point(at)) continue;
      found = true;
      part.writeUInt32BE((part.readUInt32BE(at + 8) - sequenceShift) >>> 0, at + 8);
    }
    return found;
  }
  if (kind === report.packets) {
    if (!point(8)) return false;
    for (let at = 12; at + 4 <= part.length; at += 4) part.writeUInt16BE((part.readUInt16BE(at) - sequenceShift) & 0xffff, at);
    return true;
  }
  if (kind !== report.pictures) return false;
  if (count === BANDWIDTH) return point(20);
  return count === FULL_PICTURE ? point(12) : point(8);
}
