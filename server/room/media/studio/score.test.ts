import { expect, test } from 'vitest';
import { songs } from '#server/world/songs';
import { perform, wordsOf } from './score';

test.each(songs)('every syllable of $title has its note, and every bar its length', (song) => {
  const { lines, notes, bars, beat } = perform(song, song);
  const barLength = bars[1]!.at;
  const tunes = [...song.verse, ...song.chorus];
  for (const [chords, tune] of tunes) {
    const signs = tune.replaceAll(/[',]/g, '');
    expect([signs, signs.length * (beat / 2)]).toEqual([signs, expect.closeTo(chords.split(' ').length * barLength)]);
  }
  const words = song.verses.flatMap((verse) => [...verse, ...song.refrain]);
  const counts = words.map((line, index) => [line, wordsOf(line).flat().length, tunes[index % 8]![1].match(/[1-7]/g)!.length]);
  expect(counts.filter(([, syllables, count]) => syllables !== count)).toEqual([]);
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
  expect(shown('Lanterns on the River')![0]!.start).toBe(Math.round((8 * 60_000) / 92));
});
