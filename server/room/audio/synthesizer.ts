const RATE = 22_050;
const TWO_PI = 2 * Math.PI;

/** How a wave looks at a point of its period, from 0 to 1; noise has no period, and takes the place of one. */
const instruments = {
  bell: (phase: number) => Math.sin(TWO_PI * phase) + 0.4 * Math.sin(TWO_PI * 2.76 * phase),
  brass: (phase: number) => [1, 2, 3, 4, 5, 6].reduce((sum, part) => sum + Math.sin(TWO_PI * part * phase) / part, 0),
  whistle: (phase: number) => Math.sin(TWO_PI * phase) + 0.1 * Math.sin(TWO_PI * 2 * phase),
  drum: (phase: number) => Math.sin(TWO_PI * phase),
  clap: () => Math.random() * 2 - 1,
};
/** How fast each dies away: those with 0 are blown and last. */
const decay: Record<keyof typeof instruments, number> = { bell: 5, brass: 0, whistle: 0, drum: 6, clap: 5 };

/** An instrument, when and for how long in milliseconds, and the pitch in Hertz, which may glide to another. */
export type Stroke = readonly [instrument: keyof typeof instruments, at: number, length: number, pitch: number, endPitch?: number];

function play(samples: Float64Array, [instrument, at, length, pitch, endPitch = pitch]: Stroke) {
  const [first, count] = [Math.floor((at / 1000) * RATE), Math.floor((length / 1000) * RATE)];
  const edge = RATE * 0.008; // softened, or else it clicks
  let phase = 0;
  let last = 0;
  for (let index = 0; index < count; index++) {
    const done = index / count;
    const current = pitch + (endPitch - pitch) * done;
    phase += current / RATE;
    const loudness = Math.exp(-decay[instrument] * done) * Math.min(1, index / edge, (count - index) / edge);
    const raw = instruments[instrument](phase);
    // The pitch of noise is how bright it is.
    last = instrument === 'clap' ? last + Math.min(1, current / 4000) * (raw - last) : raw;
    samples[first + index]! += last * loudness;
  }
}

/** The strokes as a sound file, as loud as speech. */
export function waveFile(strokes: readonly Stroke[]): Buffer {
  const length = Math.max(...strokes.map(([, at, duration]) => at + duration));
  const samples = new Float64Array(Math.ceil((length / 1000) * RATE) + 1);
  for (const stroke of strokes) play(samples, stroke);
  const loudest = samples.reduce((peak, sample) => Math.max(peak, Math.abs(sample)), 0);
  const file = Buffer.alloc(44 + samples.length * 2);
  file.write('RIFF');
  file.writeUInt32LE(file.length - 8, 4);
  file.write('WAVEfmt ', 8);
  file.writeUInt32LE(16, 16);
  file.writeUInt16LE(1, 20); // plain samples
  file.writeUInt16LE(1, 22); // one channel
  file.writeUInt32LE(RATE, 24);
  file.writeUInt32LE(RATE * 2, 28);
  file.writeUInt16LE(2, 32);
  file.writeUInt16LE(16, 34);
  file.write('data', 36);
  file.writeUInt32LE(samples.length * 2, 40);
  for (const [index, sample] of samples.entries()) file.writeInt16LE(Math.round((sample / loudest) * 0.6 * 32767), 44 + index * 2);
  return file;
}
