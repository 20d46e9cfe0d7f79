/** Samples in a second, as Opus takes them. */
export const RATE = 48_000;

/**
 * Has to be a power of two, because playNote wraps its place in the table with a bit mask.
 */
const TABLE = 4096;

/** One period of a sound with these overtones, the first being the note itself. */
const waveOf = (overtones: readonly number[]): Float32Array =>
  Float32Array.from({ length: TABLE }, (_, at) =>
    overtones.reduce((sum, loudness, index) => sum + loudness * Math.sin((2 * Math.PI * (index + 1) * at) / TABLE), 0),
  );

/**
 * Note 69 is 440 Hz and twelve notes double it, so 81 gives 880 and 57 gives 220.
 */
export const pitchOf = (note: number): number => 440 * 2 ** ((note - 69) / 12);

interface Instrument {
  wave: Float32Array;
  /** How fast it comes and goes, in seconds; without `fades` it lasts as long as the note. */
  rises: number;
  fades?: number;
}

export const instruments = {
  piano: { wave: waveOf([1, 0.45, 0.25, 0.12, 0.08, 0.05, 0.03]), rises: 0.004, fades: 0.7 },
  guitar: { wave: waveOf([1, 0.7, 0.5, 0.35, 0.2, 0.15, 0.1, 0.07, 0.05]), rises: 0.002, fades: 0.35 },
  bass: { wave: waveOf([1, 0.35, 0.1]), rises: 0.008, fades: 0.6 },
  strings: { wave: waveOf([1, 0.5, 0.33, 0.25, 0.12, 0.08]), rises: 0.35 },
  flute: { wave: waveOf([1, 0.25, 0.06]), rises: 0.05 },
} satisfies Record<string, Instrument>;

/**
 * Seconds that a note sounds beyond its length while it fades out in a straight line.
 */
const RELEASE = 0.08;

/** Adds a note to the samples. */
export function playNote(
  into: Float32Array,
  name: keyof typeof instruments,
  { at, length, pitch, loudness }: { at: number; length: number; pitch: number; loudness: number },
): void {
  const { wave, rises, fades }: Instrument = instruments[name];
  const first = Math.round(at * RATE);
  // Cuts off what would run past the buffer. For a note that starts behind its end the count is
  // negative and nothing is written.
  const count = Math.min(Math.round((length + RELEASE) * RATE), into.length - first);
  // Table entries to move on per sample: 440 Hz takes about 37.5, so the phase has a fraction,
  // which the mask below drops.
  const step = (pitchOf(pitch) * TABLE) / RATE;
  // Multiplied in once per sample, this leaves about 37% of the loudness after `fades` seconds.
  const fading = fades ? Math.exp(-1 / (fades * RATE)) : 1;
  const [rising, releasing, end] = [rises * RATE, RELEASE * RATE, length * RATE];
  let phase = 0;
  let left = loudness;
  for (let index = 0; index < count; index++) {
    const edge = index < rising ? index / rising : index > end ? 1 - (index - end) / releasing : 1;
    into[first + index]! += wave[phase & (TABLE - 1)]! * left * edge;
    phase += step;
    left *= fading;
  }
}

/** Noise that is the same each time. */
function createNoise() {
  let state = 1;
  return () => {
    // Math.imul and `| 0` keep the state a signed 32-bit integer, so what is returned stays from
    // -1 up to just below 1.
    state = (Math.imul(state, 1_664_525) + 1_013_904_223) | 0;
    return state / 2 ** 31;
  };
}
/**
 * Shared by every drum, which takes one number per sample even if it has no hiss. What a stroke
 * sounds like therefore depends on the strokes before it.
 */
export const noise = createNoise();

const drums = {
  kick: { from: 120, to: 45, seconds: 0.22, hiss: 0, tone: 1 },
  snare: { from: 210, to: 170, seconds: 0.14, hiss: 0.6, tone: 0.35 },
  hat: { from: 0, to: 0, seconds: 0.05, hiss: 0.35, tone: 0 },
  doum: { from: 150, to: 80, seconds: 0.3, hiss: 0, tone: 0.9 },
  tek: { from: 700, to: 640, seconds: 0.07, hiss: 0.25, tone: 0.3 },
} as const;
export type Drum = keyof typeof drums;

export function playDrum(into: Float32Array, name: Drum, at: number, loudness: number): void {
  const { from, to, seconds, hiss, tone } = drums[name];
  const first = Math.round(at * RATE);
  const count = Math.min(Math.round(seconds * RATE), into.length - first);
  let phase = 0;
  let last = 0;
  for (let index = 0; index < count; index++) {
    const done = index / count;
    // Counts turns sample by sample, so that the wave doesn't jump while its pitch slides. The
    // root makes the slide fastest at the start: a quarter through, the kick has gone half the way
    // from 120 to 45 Hz, to 82.5.
    phase += (from + (to - from) * Math.sqrt(done)) / RATE;
    const raw = noise();
    // The difference between neighbouring samples weakens the low part of the noise.
    const bright = raw - last;
    last = raw;
    into[first + index]! += loudness * (1 - done) ** 2 * (tone * Math.sin(2 * Math.PI * phase) + hiss * bright);
  }
}

/** What a room with hard walls adds to the sound. */
export function addEcho(samples: Float32Array, share: number): void {
  // Kept apart until the end, so that each delay line hears the dry sound and not the other lines.
  const echo = new Float32Array(samples.length);
  for (const [delay, back] of [
    [1687, 0.78],
    [2053, 0.76],
    [2389, 0.74],
    [2777, 0.72],
  ] as const) {
    // A ring: the entry is read before it is overwritten, so it comes back `delay` samples later,
    // about 35 ms for 1687.
    const line = new Float32Array(delay);
    let place = 0;
    let soft = 0;
    for (let index = 0; index < samples.length; index++) {
      const out = line[place]!;
      soft += 0.45 * (out - soft);
      // Each round returns duller through `soft` and weaker through `back`, which must stay below
      // 1 or the echo would grow instead of dying away.
      line[place] = samples[index]! + soft * back;
      echo[index]! += out;
      if (++place === delay) place = 0;
    }
  }
  for (let index = 0; index < samples.length; index++) samples[index]! += echo[index]! * share * 0.25;
}
