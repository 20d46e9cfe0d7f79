/** Notes of a melody: how high, in Hertz, when, and for how long, in seconds. */
export type Melody = readonly (readonly [pitch: number, at: number, length: number])[];

const RATE = 22_050;
const ATTACK_S = 0.01;
/** How loud a bell's note is, and the tone that rings above it. */
const overtones = [
  [1, 0.3],
  [2.76, 0.06],
] as const;

function draw(melody: Melody): Float32Array {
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

/** A melody of soft bells as a file. To open the device's own sound for so little would hold up what is being drawn. */
function record(melody: Melody): Blob {
  const wave = draw(melody);
  const header = new DataView(new ArrayBuffer(44));
  const text = (at: number, letters: string) => {
    for (let i = 0; i < letters.length; i++) header.setUint8(at + i, letters.charCodeAt(i));
  };
  text(0, 'RIFF');
  header.setUint32(4, 36 + wave.length * 2, true);
  text(8, 'WAVEfmt ');
  header.setUint32(16, 16, true);
  header.setUint16(20, 1, true); // plain numbers
  header.setUint16(22, 1, true); // one channel
  header.setUint32(24, RATE, true);
  header.setUint32(28, RATE * 2, true);
  header.setUint16(32, 2, true);
  header.setUint16(34, 16, true);
  text(36, 'data');
  header.setUint32(40, wave.length * 2, true);
  return new Blob([header, Int16Array.from(wave, (value) => Math.max(-1, Math.min(1, value)) * 32_767)], { type: 'audio/wav' });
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
