/** How the band plays: see band.ts. */
export type Style = 'ballad' | 'folk' | 'dance' | 'bossa' | 'waltz' | 'eastern';

/**
 * A line of a tune: its chords, one for each bar, and its notes.
 *
 * Chords and notes are counted from the key: 1 is the key itself, 5 the fifth note of its scale; "6m" is a minor chord.
 * Each sign of the notes lasts half a beat: "5" begins a note, "-" holds it, "." is silent. "5," lies an octave lower,
 * "5'" an octave higher, "5#" half a tone. "_5" goes on with the syllable before. What stands before "|" is sung at the end of
 * the line before, which leaves room for it. Spaces part the bars for the eye.
 */
export type TuneLine = readonly [chords: string, notes: string];

export interface Music {
  style: Style;
  /** Beats in a minute. */
  tempo: number;
  /** The note that 1 stands for, as MIDI counts them: 60 is the C in the middle. */
  key: number;
  verse: readonly TuneLine[];
  chorus: readonly TuneLine[];
}

/**
 * A song with its words. "-" parts syllables, each of which is sung on a note; "~" stands for a space within one.
 * Chinese needs neither.
 */
export interface Song extends Music {
  title: string;
  language: string;
  kind: 'pop' | 'classic';
  voice: 'high' | 'low';
  /** One after the other, with the chorus after each, if there is one. */
  verses: readonly (readonly string[])[];
  refrain: readonly string[];
}

export interface Note {
  /** In seconds from the start. */
  at: number;
  length: number;
  pitch: number;
  syllable: string;
  /** It belongs to the syllable of the note before. */
  isBound?: boolean;
}

export interface Bar {
  at: number;
  /** The notes of its chord, from the lowest. */
  chord: readonly number[];
  isChorus: boolean;
}

/** A word or syllable on the screen, in milliseconds. */
export interface Sung {
  start: number;
  length: number;
  text: string;
}

export interface Performance {
  /** In seconds. */
  length: number;
  beat: number;
  bars: readonly Bar[];
  notes: readonly Note[];
  lines: readonly (readonly Sung[])[];
}

const scale = [0, 2, 4, 5, 7, 9, 11];
const beatsOf = (style: Style) => (style === 'waltz' ? 3 : 4);
const halfToneOf = (degree: string) => scale[Number(degree) - 1]!;

function chordOf(name: string, key: number): number[] {
  const root = key + halfToneOf(name[0]!) - (halfToneOf(name[0]!) > 6 ? 12 : 0);
  return [0, name.endsWith('m') ? 3 : 4, 7].map((step) => root + step);
}

const SIGNS = /(_?)([1-7.-])([',#]*)/g;
const shifts = { "'": 12, ',': -12, '#': 1 };
/** How many half beats the notes last that are written there. */
export const signsIn = (notes: string): number => [...notes.matchAll(SIGNS)].length;

function notesOf(text: string, key: number): Omit<Note, 'syllable'>[] {
  const notes: Omit<Note, 'syllable'>[] = [];
  const upbeat = text.includes('|') ? text.split('|')[0]! : '';
  let at = -signsIn(upbeat);
  for (const [, bound, sign = '', marks = ''] of text.matchAll(SIGNS)) {
    if (sign === '-') notes.at(-1)!.length++;
    else if (sign !== '.') {
      const shift = [...marks].reduce((sum, mark) => sum + shifts[mark as keyof typeof shifts], 0);
      notes.push({ at, length: 1, pitch: key + halfToneOf(sign) + shift, isBound: Boolean(bound) });
    }
    at++;
  }
  return notes;
}

const isChinese = (text: string) => /\p{Script=Han}/u.test(text);
/** Letters that hang together are lit up word by word. */
const hangsTogether = (text: string) => /[\p{Script=Arabic}\p{Script=Devanagari}\p{Script=Bengali}\p{Script=Thai}]/u.test(text);

/** The words of a line, each as its syllables. */
export const wordsOf = (line: string): string[][] =>
  isChinese(line)
    ? [...line].map((sign) => [sign])
    : line.split(' ').map((word) => word.split('-').map((part) => part.replaceAll('~', ' ')));

/** What is lit up on the screen while the notes of a line are sung. */
function shownOf(line: string, sungNotes: readonly Note[]): Sung[] {
  const shown: Sung[] = [];
  const notes: Pick<Note, 'at' | 'length'>[] = [];
  for (const { at, length, isBound } of sungNotes) {
    if (isBound) notes.at(-1)!.length += length;
    else notes.push({ at, length });
  }
  let first = 0;
  for (const syllables of wordsOf(line)) {
    const parts = hangsTogether(line) ? [syllables] : syllables.map((syllable) => [syllable]);
    parts.forEach((part, index) => {
      const sung = notes.slice(first, first + part.length);
      first += part.length;
      const [start, end] = [sung[0]!.at, sung.at(-1)!.at + sung.at(-1)!.length];
      const isLast = index === parts.length - 1 && !isChinese(line);
      shown.push({ start: Math.round(start * 1000), length: Math.round((end - start) * 1000), text: part.join('') + (isLast ? ' ' : '') });
    });
  }
  return shown;
}

/** When is played and sung what. Two bars of the band stand at the beginning and at the end. */
export function perform(music: Music, words?: Pick<Song, 'verses' | 'refrain'>): Performance {
  const { style, tempo, key } = music;
  const beat = 60 / tempo;
  const bars: Bar[] = [];
  const notes: Note[] = [];
  const lines: Sung[][] = [];
  const addBar = (chord: string, isChorus: boolean) =>
    bars.push({ at: bars.length * beatsOf(style) * beat, chord: chordOf(chord, key), isChorus });

  function play(tune: readonly TuneLine[], text: readonly string[], isChorus: boolean) {
    tune.forEach(([chords, melody], index) => {
      const start = bars.length * beatsOf(style) * beat;
      for (const chord of chords.split(' ')) addBar(chord, isChorus);
      const syllables = wordsOf(text[index] ?? '').flat();
      let place = -1;
      const sung = notesOf(melody, key).map(({ at, length, ...note }) => {
        if (!note.isBound) place++;
        return { ...note, at: start + (at * beat) / 2, length: (length * beat) / 2, syllable: syllables[place] ?? '' };
      });
      notes.push(...sung);
      if (text[index]) lines.push(shownOf(text[index], sung));
    });
  }

  const [firstChord = '1'] = music.verse[0]![0].split(' ');
  addBar(firstChord, false);
  addBar(firstChord, false);
  for (const [index, verse] of (words?.verses ?? [[]]).entries()) {
    play(music.verse, verse, !music.chorus.length && index > 0); // where nothing comes back, the band joins in later
    play(music.chorus, words?.refrain ?? [], true);
  }
  addBar([...music.verse, ...music.chorus].at(-1)![0].split(' ').at(-1)!, false);
  return { length: (bars.length + 1) * beatsOf(style) * beat, beat, bars, notes, lines };
}
