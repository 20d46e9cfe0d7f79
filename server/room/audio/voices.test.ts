/*
 * Checks how sound packets travel through a room: how they are numbered, when silence is held
 * back, how many can speak, and how two packets become one in a crowd. The time is handed to
 * `carry` as a plain number, so pauses need no waiting. What comes out is a written packet, which
 * `read` numbers for one browser and parses again.
 */
import { expect, test } from 'vitest';
import { createPairs } from './pairs';
import { readVoice, renumber, type VoicePacket } from './rtp';
import { createVoices, VOICES } from './voices';

const numbering = { opus: 111, level: 1 };
/**
 * Numbers wrap as they do on the wire: `packet(70_000)` carries 70_000 - 65_536 = 4_464. The
 * timestamp grows by 960 a packet, which is 20 ms at 48 samples each.
 */
const packet = (sequence: number, quietness = 20): VoicePacket => ({
  sequence: sequence & 0xffff,
  timestamp: (sequence * 960) >>> 0,
  quietness,
  sound: Uint8Array.of(1, 2, 3),
});
type Carried = ReturnType<ReturnType<typeof createVoices>['carry']>;
const read = (carried: Carried) => readVoice(renumber(carried!.packet, numbering), numbering)!;

test('a packet arrives as it was sent, with the name of who speaks', () => {
  const carried = createVoices().carry({}, 100_007, packet(70_000), 1000);
  expect(read(carried)).toMatchObject({ quietness: 20, sound: Buffer.of(1, 2, 3) });
  expect(carried!.packet.readUInt32BE(12)).toBe(100_007);
  // The second byte holds 200, and its lower seven bits give 72 instead of 111, so this isn't
  // taken for sound.
  expect(readVoice(Buffer.of(0x80, 200, 0, 6, 0, 0, 0, 1, 0, 0, 0, 0, 0, 0, 0, 0), numbering)).toBeUndefined();
});

test('the next speaker goes on where the one before stopped, so that a listener hears one stream', () => {
  const voices = createVoices();
  const [ana, ben] = [{}, {}];
  const last = read(voices.carry(ana, 1, packet(65_535), 1000));
  // Without this the first voice would stay taken until 700 ms after the last word, and Ben would
  // get the second one.
  voices.release(ana);
  const next = read(voices.carry(ben, 2, packet(12), 1100));
  expect((next.sequence - last.sequence) & 0xffff).toBe(1);
  expect((next.timestamp - last.timestamp) >>> 0).toBe(100 * 48);
});

test('silence is not carried, but the short pauses between words are', () => {
  const voices = createVoices();
  const ana = {};
  expect(voices.carry(ana, 1, packet(1, 127), 0)).toBeUndefined();
  expect(voices.carry(ana, 1, packet(2), 20)).toBeDefined();
  // 480 ms after the last word this still belongs to speaking. It doesn't prolong the voice, for
  // only audible packets do, so at 1500 the pause counts as 1480 ms.
  expect(voices.carry(ana, 1, packet(3, 127), 500)).toBeDefined();
  expect(voices.carry(ana, 1, packet(4, 127), 1500)).toBeUndefined();
});

test('a ninth speaker is heard as soon as one of eight pauses', () => {
  const voices = createVoices();
  const speakers = Array.from({ length: VOICES + 1 }, () => ({}));
  const carriedBy = speakers.map((speaker, name) => voices.carry(speaker, name, packet(1), 0)?.voice);
  expect(carriedBy).toEqual([0, 1, 2, 3, 4, 5, 6, 7, undefined]);
  // Seven go on speaking, so at 1001 only the first voice has been quiet for more than 700 ms.
  for (const speaker of speakers.slice(1, VOICES)) voices.carry(speaker, 0, packet(50), 1000);
  expect(voices.carry(speakers.at(-1)!, 9, packet(2), 1001)?.voice).toBe(0);
});

test('in a crowd two pieces of sound travel as one, and none gets lost or waits for long', async () => {
  const sent: VoicePacket[] = [];
  const speak = createPairs((voice) => sent.push(voice));
  const say = (sequence: number, ...frame: number[]) => speak({ ...packet(sequence), sound: Uint8Array.of(0x78, ...frame) }, true);
  say(65_535, 1, 2);
  say(65_536, 3, 4);
  say(65_537, 5);
  say(65_538, 6, 7);
  say(65_539, 8);
  say(65_541, 9); // one got lost before it
  // The lower two bits of the first byte tell what is inside: 0x78 is one frame, 0x79 two of equal
  // size, 0x7a two of different sizes, with the length of the first in the next byte.
  expect(sent.map(({ sequence, sound }) => [sequence, ...sound])).toEqual([
    [65_535, 0x79, 1, 2, 3, 4],
    [0, 0x7a, 1, 5, 6, 7],
    [1, 0x78, 8],
  ]);
  // No piece follows that could pair with the last one, so it goes out alone a little later. The
  // lost piece leaves a gap: 3 comes after 1.
  await expect.poll(() => sent.at(-1)!.sound.at(-1)).toBe(9);
  expect(sent.at(-1)!.sequence).toBe(3);
});
