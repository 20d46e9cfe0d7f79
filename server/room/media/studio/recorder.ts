import { BufferTarget, EncodedAudioPacketSource, EncodedPacket, OggOutputFormat, Output } from 'mediabunny';
import OpusScript from 'opusscript';
import { playBand, playTune } from './band';
import { RATE } from './instruments';
import { type Music, type Note, perform, type Song } from './score';
import { sing } from './singing';

/** What is recorded: a song with its voice or without, music alone, or what somebody says. */
export type Wish = { song: Song; isSung: boolean } | { music: Music } | { said: readonly Note[]; seconds: number; voice: Song['voice'] };

const PACKET = RATE / 50;
const BITS_A_SECOND = 56_000;
const QUIETEST = 0.02;
/** The name of this wish among those that Opus knows. */
const COMPLEXITY = 4010;

/** Brings a voice to one loudness, so that no note jumps out. */
function level(samples: Float32Array, loudness: number): void {
  let current = 0;
  for (let index = 0; index < samples.length; index++) {
    const now = Math.abs(samples[index]!);
    current += (now > current ? 0.002 : 0.00006) * (now - current);
    samples[index]! *= loudness / (current + QUIETEST);
  }
}

function play(wish: Wish): Float32Array {
  if ('music' in wish) {
    const performance = perform(wish.music);
    const [band, tune] = [playBand(wish.music.style, performance), playTune(performance)];
    return band.map((sample, index) => sample * 0.5 + tune[index]! * 0.5);
  }
  if ('said' in wish) return sing(wish.said, wish.seconds, wish.voice);
  const { song, isSung } = wish;
  const performance = perform(song, song);
  const band = playBand(song.style, performance).map((sample) => sample * 0.6);
  if (!isSung) return band;
  const voice = sing(performance.notes, performance.length, song.voice);
  level(voice, 0.2);
  return band.map((sample, index) => sample * 0.7 + voice[index]!);
}

/** What tells a player how to begin, see RFC 7845. */
function openingOf(): Uint8Array {
  const opening = Buffer.alloc(19);
  opening.write('OpusHead');
  opening[8] = 1;
  opening[9] = 1;
  opening.writeUInt16LE(312, 10);
  opening.writeUInt32LE(RATE, 12);
  return opening;
}

async function record(wish: Wish): Promise<Uint8Array> {
  const samples = play(wish);
  const output = new Output({ format: new OggOutputFormat(), target: new BufferTarget() });
  const track = new EncodedAudioPacketSource('opus');
  output.addAudioTrack(track);
  if ('song' in wish) output.setMetadataTags({ title: wish.song.title, artist: 'Vemo' });
  await output.start();
  const encoder = new OpusScript(RATE, 1, OpusScript.Application.AUDIO);
  encoder.setBitrate(BITS_A_SECOND);
  encoder.encoderCTL(COMPLEXITY, 5); // half the work, and nobody hears it
  const decoderConfig = { codec: 'opus', numberOfChannels: 1, sampleRate: RATE, description: openingOf() };
  const sound = Buffer.alloc(PACKET * 2);
  for (let first = 0; first < samples.length; first += PACKET) {
    // A loud moment is rounded, not cut.
    for (let index = 0; index < PACKET; index++) sound.writeInt16LE(Math.tanh(samples[first + index] ?? 0) * 32_000, index * 2);
    const packet = new EncodedPacket(encoder.encode(sound, PACKET), 'key', first / RATE, PACKET / RATE);
    await track.add(packet, first ? undefined : { decoderConfig });
  }
  await output.finalize();
  return new Uint8Array(output.target.buffer!);
}

const REST_MS = 30_000;
let ending: NodeJS.Timeout | undefined;
process.once('disconnect', () => process.exit());

process.on('message', async (wish: Wish) => {
  clearTimeout(ending);
  const file = await record(wish);
  process.send?.(file, () => {}); // the service may have ended meanwhile
  ending = setTimeout(() => process.disconnect(), REST_MS);
});
