/*
 * Renders a performance into a mono buffer at RATE, either as the band's accompaniment or as the
 * bare tune. Both functions start from silence as long as the performance, and the instruments add
 * their sound to what is already there, so notes may overlap freely. The echo comes last because
 * it works on the finished mix. When bars and notes begin is decided in the performance; the table
 * of styles says what sounds within a bar.
 */
import { addEcho, type Drum, playDrum, playNote, RATE } from './instruments';
import type { Performance, Style } from './score';

/** What the band plays in each half beat of a bar: "." nothing; for chords, which notes of it (from 0), or "x" for all. */
interface Playing {
  chords: string;
  by: 'piano' | 'guitar';
  bass: string;
  drums: Partial<Record<Drum, string>>;
}

/**
 * The strings of one style need the same length, since that of `chords` sets the length of the
 * bar: 8 half beats for four beats, 6 for the waltz. Digits go from 0 to 2, as a chord has three
 * notes.
 */
const styles: Record<Style, Playing> = {
  ballad: { chords: '01212121', by: 'piano', bass: 'x...x...', drums: { kick: 'x....x..', snare: '....x...', hat: '..x...x.' } },
  folk: { chords: '0.x.1.xx', by: 'guitar', bass: 'x...x...', drums: { kick: 'x...x...', hat: '..x...x.' } },
  dance: {
    chords: '..x..x.x',
    by: 'piano',
    bass: 'x.xx.xx.',
    drums: { kick: 'x.x.x.x.', snare: '..x...x.', hat: '.x.x.x.x' },
  },
  bossa: { chords: 'x..x..x.', by: 'guitar', bass: 'x..xx..x', drums: { hat: 'xxxxxxxx', tek: 'x..x..x.' } },
  waltz: { chords: '..x.x.', by: 'piano', bass: 'x.....', drums: { hat: '..x.x.' } },
  eastern: { chords: '0.1.2.1.', by: 'guitar', bass: 'x...x...', drums: { doum: 'x...x...', tek: '.x.x..x.' } },
};

const drumLoudness = 0.5;

/** The song without its voice. */
export function playBand(style: Style, { length, beat, bars }: Performance): Float32Array {
  const samples = new Float32Array(Math.ceil(length * RATE));
  const { chords, by, bass, drums } = styles[style];
  const half = beat / 2;
  for (const [index, { at, chord, isChorus }] of bars.entries()) {
    const isEnd = index === bars.length - 1;
    const barLength = chords.length * half;
    for (const pitch of chord) {
      playNote(samples, 'strings', { at, length: barLength, pitch: pitch + 12, loudness: isChorus ? 0.05 : 0.028 });
      if (isEnd) playNote(samples, by, { at, length: 2 * barLength, pitch, loudness: 0.16 });
    }
    // The first bass note of a bar is played here whatever the pattern says, and the last one
    // rings for two bars. The performance is one bar longer than its bars, which leaves room for
    // that.
    playNote(samples, 'bass', { at, length: isEnd ? 2 * barLength : half, pitch: chord[0]! - 24, loudness: 0.3 });
    if (isEnd) break;
    for (let step = 0; step < chords.length; step++) {
      const now = at + step * half;
      const sign = chords[step]!;
      const played = sign === 'x' ? chord : sign === '.' ? [] : [chord[Number(sign)]!];
      // The notes of a full chord start 12 ms apart, like a strum, so the third comes 24 ms late.
      for (const [place, pitch] of played.entries())
        playNote(samples, by, { at: now + place * 0.012, length: beat, pitch, loudness: played.length > 1 ? 0.1 : 0.17 });
      // Step 0 has sounded already. From step 4 on the bass moves to the chord's third note: for
      // 60, 64, 67 it plays 36 first, then 43.
      if (bass[step] === 'x' && step)
        playNote(samples, 'bass', { at: now, length: half, pitch: chord[step > 3 ? 2 : 0]! - 24, loudness: 0.25 });
      // The drums wait for the first chorus, but where people dance.
      const areHeard =
        style === 'dance' || style === 'eastern' || style === 'bossa' || bars.slice(0, index + 1).some((bar) => bar.isChorus);
      for (const [drum, pattern] of Object.entries(drums) as [Drum, string][])
        if (areHeard && pattern[step] === 'x') playDrum(samples, drum, now, drumLoudness * (drum === 'hat' ? 0.3 : 0.7));
    }
  }
  addEcho(samples, 0.35);
  return samples;
}

/** The tune on an instrument, for music without words. */
export function playTune({ length, notes }: Performance): Float32Array {
  const samples = new Float32Array(Math.ceil(length * RATE));
  for (const { at, length: held, pitch } of notes)
    playNote(samples, 'flute', { at, length: held * 0.92, pitch: pitch + 12, loudness: 0.22 });
  addEcho(samples, 0.5);
  return samples;
}
