/** Notes of a melody: how high, in Hertz, when, and for how long, in seconds. */
export type Melody = readonly (readonly [pitch: number, at: number, length: number])[];

const RATE = 22_050;
const ATTACK_S = 0.01;
/** How loud a bell's note is, and the tone that rings above it. */
const overtones = [
  [1, 0.3],
  [2.76, 0.06],
] as const;

function draw(melody: Melody): Float32Array<ArrayBuffer> {
  const seconds = Math.max(...melody.map(([, at, length]) => at + length));
  const wave = new Float32Array(Math.ceil(seconds * RATE) + 1);
  for (const [pitch, at, length] of melody) {
    for (const [overtone, share] of overtones) {
      const step = (2 * Math.PI * pitch * overtone) / RATE;
      const fade = (0.0001 / share) ** (1 / ((length - ATTACK_S) * RATE));
      const first = Math.round(at * RATE);
      const attack = ATTACK_S * RATE;
      let loudness = share;
      for (let i = 0; i < length * RATE; i++) {
        if (i > attack) loudness *= fade;
        wave[first + i]! += Math.sin(i * step) * loudness * Math.min(1, i / attack);
      }
    }
  }
  return wave;
}

/** Four letters as the number that is written like them. */
const word = (letters: string) => [...letters].reduceRight((number, letter) => (number << 8) | letter.charCodeAt(0), 0);

/** A melody of soft bells as a WAV file. To open the device's own sound for so little would hold up what is being drawn. */
function record(melody: Melody): Blob {
  const wave = draw(melody);
  const format = [3 | (1 << 16), RATE, RATE * 4, 4 | (32 << 16)]; // fractions, on one channel, four bytes each
  const opening = [word('RIFF'), 36 + wave.byteLength, word('WAVE'), word('fmt '), 16, ...format, word('data'), wave.byteLength];
  return new Blob([Uint32Array.from(opening), wave], { type: 'audio/wav' });
}

/** Until the returned function is called. */
export const playOnce = (melody: Melody): (() => void) => playMelody(melody, 0);

/** Every so many seconds, until the returned function is called. */
export function playMelody(melody: Melody, every: number): () => void {
  const address = URL.createObjectURL(record(melody));
  const sound = new Audio(address);
  const play = () => void sound.play().catch(() => {}); // before the first tap browsers let no page be heard
  play();
  const timer = every > 0 ? setInterval(play, every * 1000) : undefined;
  return () => {
    clearInterval(timer);
    sound.pause();
    URL.revokeObjectURL(address);
  };
}
