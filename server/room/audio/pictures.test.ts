/*
 * Plays two camera connections and a screen against one picture stream, to see that numbering runs
 * on across them and that reports return in the camera's numbers.
 */
import { expect, test } from 'vitest';
import { createPictureStream, PICTURE_SSRC } from './pictures';

function packet(ssrc: number, sequence: number, timestamp: number) {
  const bytes = Buffer.alloc(16, 9);
  bytes.writeUInt16BE((0x80 << 8) | 96, 0);
  bytes.writeUInt16BE(sequence, 2);
  bytes.writeUInt32BE(timestamp, 4);
  bytes.writeUInt32BE(ssrc, 8);
  return bytes;
}

/** The screen misses this packet. */
function miss(sequence: number) {
  const bytes = Buffer.alloc(16);
  bytes.set([0x81, 205, 0, 3]);
  bytes.writeUInt32BE(PICTURE_SSRC, 8);
  bytes.writeUInt16BE(sequence, 12);
  return bytes;
}

test('the stream goes on with a new connection of the camera, which learns in its own numbers what is missing', () => {
  const stream = createPictureStream();
  expect(stream.reportBack(miss(1))).toBeUndefined();
  const numbers = (received: Buffer, now: number) => {
    const passed = stream.carry(received, 120, now)!;
    expect([passed[1], passed.readUInt32BE(8)]).toEqual([120, PICTURE_SSRC]);
    return [passed.readUInt16BE(2), passed.readUInt32BE(4)];
  };
  // The stream starts from zeros, so first is 1 and start is 100 ms * 90 = 9000. The next packet
  // wraps from 65,535 to 0 and must still become 2.
  const [first, start] = numbers(packet(7, 65_535, 5000), 100);
  expect(numbers(packet(7, 0, 8000), 133)).toEqual([first! + 1, start! + 3000]);
  // A new source continues at 3, and the 100 ms since the last packet become 9000 ticks.
  expect(numbers(packet(8, 40_000, 1), 233)).toEqual([first! + 2, start! + 3000 + 9000]);

  const report = stream.reportBack(miss(first! + 2))!;
  expect([report.readUInt32BE(8), report.readUInt16BE(12)]).toEqual([8, 40_000]);
});
