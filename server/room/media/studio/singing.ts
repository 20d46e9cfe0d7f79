import { addEcho, noise, pitchOf, RATE } from './instruments';
import type { Note } from './score';

/** Where a mouth that is formed like this lets sound through, in Hertz: for low voices; high ones have a shorter throat. */
const vowels = {
  a: [730, 1090, 2440, 3400],
  e: [500, 1750, 2450, 3400],
  i: [290, 2200, 2950, 3500],
  o: [480, 880, 2400, 3300],
  u: [320, 800, 2250, 3250],
} as const;
type Vowel = keyof typeof vowels;
const WIDTHS = [80, 100, 130, 180];

/** How each vowel is written, in the scripts of the songs. */
const written: readonly [Vowel, RegExp][] = [
  ['i', /[iíìîïịỉĩyýıиыйيىیिीই一]/],
  ['e', /[eéèêëẹẻẽếềểễệеэёêêेैẽ]/],
  ['o', /[oóòôõöọỏơốồổỗộớờởỡợоोौ]/],
  ['u', /[uúùûüụủưứừửữựуюوुू]/],
  ['a', /[aáàâãäåạảăắằẳẵặấầẩẫậаяاأىةآाअ]/],
];
const rest: readonly Vowel[] = ['a', 'o', 'e', 'i', 'u'];

/** The vowel of a syllable; where writing doesn't tell, the same one each time. */
function vowelOf(syllable: string): Vowel {
  const first = [...syllable.toLowerCase()].map((sign) => written.find(([, signs]) => signs.test(sign))?.[0]).find(Boolean);
  return first ?? rest[(syllable.codePointAt(0) ?? 0) % rest.length]!;
}

/** How a syllable begins: hissing, with a small burst, humming, or at once. */
function onsetOf(syllable: string): { hiss: number; gap: number } {
  const letter = syllable.trim().toLowerCase();
  if (/^(s|sh|ch|z|f|h|c|j|ç|ş|с|ш|ч|х|ж|س|ش|ح|ه|स|श|ह|च|x)/.test(letter)) return { hiss: 0.16, gap: 0.07 };
  if (/^(t|k|p|b|d|g|q|т|к|п|б|д|г|ت|ك|ب|د|ق|त|क|प|ब|द|ग)/.test(letter)) return { hiss: 0.1, gap: 0.035 };
  return { hiss: 0, gap: 0.02 };
}

const GLIDE = 0.07;
const BLOCK = 48;

/** A voice that sings the notes with their syllables. */
export function sing(notes: readonly Note[], seconds: number, voice: 'high' | 'low'): Float32Array {
  const samples = new Float32Array(Math.ceil(seconds * RATE));
  const throat = voice === 'high' ? 1.17 : 1;
  const octave = voice === 'high' ? 0 : -12;
  const formants = Float64Array.from(vowels.a, (place) => place * throat);
  // Four resonances, one after the other, as a throat has them.
  const [first, second] = [new Float64Array(4), new Float64Array(4)];
  const gains = [new Float64Array(4), new Float64Array(4), new Float64Array(4)] as const;
  let phase = 0;
  let pitch = pitchOf((notes[0]?.pitch ?? 60) + octave);
  let loudness = 0;
  let tilt = 0;
  let current = 0;
  for (let start = 0; start < samples.length; start += BLOCK) {
    const now = start / RATE;
    while (notes[current + 1] && now >= notes[current + 1]!.at) current++;
    const note = notes[current];
    if (!note) break;
    const since = now - note.at;
    const left = note.length - since;
    const { hiss, gap } = note.isBound ? { hiss: 0, gap: 0 } : onsetOf(note.syllable);
    const isSung = since >= gap && (left > 0.03 || notes[current + 1]?.isBound);
    const breath = since >= 0 && since < gap ? hiss : 0.004;
    const wanted = isSung ? 1 - 0.25 * Math.min(1, since / 2) : 0;
    if (!isSung && loudness < 0.001 && breath < 0.01) continue;
    const target = vowels[vowelOf(note.syllable)];
    for (let index = 0; index < 4; index++) {
      formants[index]! += 0.03 * (target[index]! * throat - formants[index]!);
      const width = Math.exp((-Math.PI * WIDTHS[index]!) / RATE);
      gains[2][index] = -width * width;
      gains[1][index] = 2 * width * Math.cos((2 * Math.PI * formants[index]!) / RATE);
      gains[0][index] = 1 - gains[1][index]! - gains[2][index]!;
    }
    const vibrato = 1 + 0.011 * Math.min(1, Math.max(0, since - 0.25) * 3) * Math.sin(2 * Math.PI * 5.4 * now);
    pitch += (BLOCK / RATE / GLIDE) * 2 * (pitchOf(note.pitch + octave) - pitch);
    const step = (pitch * vibrato) / RATE;
    for (let index = start; index < Math.min(start + BLOCK, samples.length); index++) {
      loudness += 0.0012 * (wanted - loudness);
      phase += step;
      if (phase >= 1) phase -= 1;
      // The vocal cords open slowly and close at once.
      const cords = phase < 0.6 ? 3 * (phase / 0.6) ** 2 - 2 * (phase / 0.6) ** 3 : phase < 0.78 ? 1 - ((phase - 0.6) / 0.18) ** 2 : 0;
      const air = noise();
      let sound = (cords - tilt) * loudness * 6 + air * 0.01 * loudness;
      tilt = cords;
      for (let place = 0; place < 4; place++) {
        const out = gains[0][place]! * sound + gains[1][place]! * first[place]! + gains[2][place]! * second[place]!;
        second[place] = first[place]!;
        first[place] = out;
        sound = out;
      }
      samples[index] = sound + (air - tilt) * breath * 0.2;
    }
  }
  addEcho(samples, 0.5);
  return samples;
}
