import OpusScript from 'opusscript';
import { createMp3Encoder } from 'wasm-media-encoders';
import { playBand, playTune } from './band';
import { RATE } from './instruments';
import { type Music, type Note, perform, type Song } from './score';
import { sing } from './singing';

/** What is recorded: a song with its voice or without, music alone, or what somebody says. */
export type Wish = { song: Song; isSung: boolean } | { music: Music } | { said: readonly Note[]; seconds: number; voice: Song['voice'] };

export interface Recording {
  /** As MP3, which every browser plays. */
  file: Uint8Array;
  /** What somebody sings or says, as it travels to listeners: in Opus, 20 ms each. */
  packets: readonly Uint8Array[];
}

const FILE_KBITS_A_SECOND = 80;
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

async function toFile(samples: Float32Array): Promise<Uint8Array> {
  const encoder = await createMp3Encoder();
  encoder.configure({ sampleRate: RATE, channels: 1, bitrate: FILE_KBITS_A_SECOND });
  const parts: Uint8Array[] = [];
  for (let first = 0; first < samples.length; first += RATE) parts.push(encoder.encode([samples.subarray(first, first + RATE)]).slice());
  return Buffer.concat([...parts, encoder.finalize()]);
}

function toPackets(samples: Float32Array): Uint8Array[] {
  const encoder = new OpusScript(RATE, 1, OpusScript.Application.AUDIO);
  encoder.setBitrate(BITS_A_SECOND);
  encoder.encoderCTL(COMPLEXITY, 5); // half the work, and nobody hears it
  const sound = Buffer.alloc(PACKET * 2);
  return Array.from({ length: Math.ceil(samples.length / PACKET) }, (_, packet) => {
    for (let index = 0; index < PACKET; index++) sound.writeInt16LE((samples[packet * PACKET + index] ?? 0) * 32_767, index * 2);
    return encoder.encode(sound, PACKET);
  });
}

async function record(wish: Wish): Promise<Recording> {
  const samples = play(wish).map((sample) => Math.tanh(sample) * 0.98); // a loud moment is rounded, not cut
  const isVoice = 'said' in wish || ('song' in wish && wish.isSung);
  return { file: await toFile(samples), packets: isVoice ? toPackets(samples) : [] };
}

const REST_MS = 30_000;
let ending: NodeJS.Timeout | undefined;
process.once('disconnect', () => process.exit());

process.on('message', async (wish: Wish) => {
  clearTimeout(ending);
  const recording = await record(wish);
  process.send?.(recording, () => {}); // the service may have ended meanwhile
  ending = setTimeout(() => process.disconnect(), REST_MS);
});
