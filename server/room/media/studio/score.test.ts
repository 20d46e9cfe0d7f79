/*
 * Checks that the words and tunes of the listed songs fit together, and how perform times and cuts
 * them. The first test counts signs and syllables in the song itself and compares them with each
 * other and with the performance, so a slip in a song's text shows up here. The second pins exact
 * results for a few titles.
 */
import { expect, test } from 'vitest';
import { oldSongs } from '#server/world/oldSongs';
import { songs } from '#server/world/songs';
import { perform, signsIn, wordsOf } from './score';

test.each([songs, ...oldSongs].flat())('every syllable of $title has its note, and every bar its length', (song) => {
  const { lines, notes, bars, beat } = perform(song, song);
  // The first bar starts at 0, so the start of the second is the length of one.
  const barLength = bars[1]!.at;
  const tunes = [...song.verse, ...song.chorus];
  for (const [chords, tune] of tunes) {
    const length = signsIn(tune.split('|').at(-1)!) * (beat / 2);
    expect([tune, length]).toEqual([tune, expect.closeTo(chords.split(' ').length * barLength)]);
  }
  const words = song.verses.flatMap((verse) => [...verse, ...song.refrain]);
  // "_5" is left out of the count, as it takes no syllable of its own: "5_6" is one note for the
  // words.
  const counts = words.map((line, index) => [
    line,
    wordsOf(line).flat().length,
    tunes[index % tunes.length]![1].match(/(?<!_)[1-7]/g)!.length,
  ]);
  expect(counts.filter(([, syllables, count]) => syllables !== count)).toEqual([]);
  // Nobody sings two notes at once: who begins before the line has silence there.
  expect(notes.filter(({ at, length }, index) => at + length > (notes[index + 1]?.at ?? Infinity) + 0.001)).toEqual([]);
  expect(lines.flat().reduce((sum, { length }) => sum + length, 0) / 1000).toBeCloseTo(
    notes.reduce((sum, { length }) => sum + length, 0),
    0,
  );
});

test('words are lit up as they are written', () => {
  const shown = (title: string) =>
    perform(songs.find((song) => song.title === title)!, songs.find((song) => song.title === title)!).lines[0];
  const text = (title: string) => shown(title)!.map((part) => part.text);
  expect(text('Kopi di Beranda')).toEqual(['Ko', 'pi ', 'pa', 'nas ', 'di ', 'be', 'ran', 'da ']);
  expect(text('يا ليل يا عين')).toEqual(['يا ', 'قمر ', 'فوق ', 'الشباك ']);
  expect(text('慢慢走').join('')).toBe('月亮慢慢走过桥');
  // Two bars of introduction are 8 beats, at 92 a minute 5217 ms.
  expect(shown('Lanterns on the River')![0]!.start).toBe(Math.round((8 * 60_000) / 92));
});
