import type { Recording } from '#server/room/media/studio/recorder';
import { recordingOf } from '#server/room/media/studio/studio';

const SYLLABLE_S = 0.17;
const PAUSE_S = 0.1;

/** Pieces of a text that a mouth opens for once. */
const syllablesOf = (word: string): string[] =>
  /[a-zа-яё]/i.test(word)
    ? (word.match(/[^aeiouyаеёиоуыэюя]*[aeiouyаеёиоуыэюяáéíóúâêôãõüöı]+(?:[^aeiouyа-яё\s]+$)?/gi) ?? [word])
    : [...word];

/** How a text is said: the voice moves up and down, and falls at the end, or rises when it asks. */
function melodyOf(text: string) {
  const words = text.split(/[\s,.!?、。！？]+/).filter(Boolean);
  const syllables = words.flatMap((word) =>
    syllablesOf(word).map((syllable, index, all) => ({ syllable, isLast: index === all.length - 1 })),
  );
  const asks = /[?？؟]/.test(text);
  let at = 0.05;
  const said = syllables.map(({ syllable, isLast }, index) => {
    const done = index / syllables.length;
    const lilt = [0, 2, -1, 1][index % 4]!;
    const length = SYLLABLE_S * (isLast ? 1.25 : 1);
    const note = { at, length, pitch: 57 + lilt - 4 * done + (asks && done > 0.7 ? 7 : 0), syllable };
    at += length + (isLast ? PAUSE_S : 0.01);
    return note;
  });
  return { said, seconds: at + 0.3 };
}

type Voice = 'high' | 'low';

/** Somebody's words. They are recorded when they are first wanted. */
export const speechOf = (text: string, voice: Voice): Promise<Recording> =>
  recordingOf(`said ${voice} ${text}`, { ...melodyOf(text), voice });
export const secondsToSay = (text: string): number => melodyOf(text).seconds;
