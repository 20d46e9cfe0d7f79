/** What a text seems to be, and how sure that is: from 0 to 1. */
export interface Guess<Kind extends string> {
  kind: Kind;
  sureness: number;
  /** How likely each kind is */
  chances: ReadonlyMap<Kind, number>;
}

/** Scripts without spaces: there, signs beside each other do what words do elsewhere. */
export const isUnspaced = (text: string): boolean => /[\p{Script=Thai}\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}]/u.test(text);
/** Accents of Latin, Cyrillic and Arabic letters, which people leave out on a phone. In other scripts they make another word. Emojis have one as well. */
const accents = /[\u0300-\u036f\u064b-\u0655\u0670]|\ufe0f/g;
const alike: Readonly<Record<string, string>> = { đ: 'd', ı: 'i', ß: 'ss', ى: 'ي', ة: 'ه', ی: 'ي', ک: 'ك', ہ: 'ه' };

/** The words as everybody would type them: "Heyyy, what’s up?" is "hey whats up". */
export const plainWords = (text: string): string[] =>
  text
    .normalize('NFKD')
    .replace(accents, '')
    .normalize('NFC')
    .toLowerCase()
    .replace(/[đıßىةیکہ]/g, (sign) => alike[sign]!)
    .replace(/['’`´]/g, '')
    .replace(/(?<=\p{L})(\p{L})(?<!\1\1)\1{2,}(?!\p{L})/gu, '$1') // "heyyy"
    .replace(/(\p{L})\1{2,}/gu, '$1$1')
    .split(/[^\p{L}\p{M}\p{N}]+/u)
    .filter(Boolean);

/** Whether one slip of the thumb makes one word of the other: a letter too much, too few, wrong, or two in the wrong order. */
function isSlip(one: string, other: string): boolean {
  if (Math.abs(one.length - other.length) > 1 || one === other) return one === other;
  let begin = 0;
  while (one[begin] === other[begin]) begin++;
  let end = 1;
  while (one.length - end >= begin && other.length - end >= begin && one.at(-end) === other.at(-end)) end++;
  const [left, right] = [one.slice(begin, one.length - end + 1), other.slice(begin, other.length - end + 1)];
  return (left.length < 2 && right.length < 2) || (left.length === 2 && left === [...right].reverse().join(''));
}

const SHORTEST_TO_MEND = 4;
const ROUNDS = 10;
const NEGLIGIBLE = 0.01;
/** An example that is known so surely is looked at in each third round only. */
const KNOWN = 0.95;

type Marks = Map<string, number>;

/** What is seen of a text: its words, parts of them, and which follow each other. */
function marksOf(words: readonly string[]): Marks {
  const marks: Marks = new Map();
  const add = (mark: string, weight: number) => marks.set(mark, (marks.get(mark) ?? 0) + weight);
  words.forEach((word, place) => {
    const hasNoSpaces = isUnspaced(word);
    const framed = hasNoSpaces ? word : `_${word}_`;
    for (const length of hasNoSpaces ? [1, 2, 3, 4] : [3, 4])
      for (let at = 0; at + length <= framed.length; at++) add(framed.slice(at, at + length), length === 1 ? 0.3 : 0.5);
    if (hasNoSpaces) return;
    add(`${word} `, 1);
    if (place) add(`${words[place - 1]} ${word}`, 0.7);
  });
  return marks;
}

/**
 * Learns from examples what kind a text is (a softmax regression over weighted marks). Works alike in all languages, and
 * takes a tenth of a second for some hundred examples.
 */
export function learn<Kind extends string>(examples: readonly (readonly [Kind, string])[]): (words: readonly string[]) => Guess<Kind> {
  const kinds = [...new Set(examples.map(([kind]) => kind))];
  const seen = examples.map(([kind, text]) => ({ kind: kinds.indexOf(kind), marks: marksOf(plainWords(text)) }));
  const times = new Map<string, number>();
  for (const { marks } of seen) for (const mark of marks.keys()) times.set(mark, (times.get(mark) ?? 0) + 1);
  // What stands in one example alone says nothing about others, unless it is a word.
  const common = [...times].filter(([mark, count]) => count > 1 || mark.endsWith(' '));
  const places = new Map(common.map(([mark], place) => [mark, place]));
  const counts = common.map(([, count]) => count);
  const vocabulary = [...places.keys()].filter((mark) => mark.endsWith(' ')).map((mark) => mark.slice(0, -1));
  const strangeness = Math.log(seen.length) * 0.6;

  /** Marks of length 1 all together, rare ones count more. What was never seen makes all others smaller. */
  function weigh(marks: Marks): [place: number, weight: number][] {
    let sum = 0;
    const known: [number, number][] = [];
    for (const [mark, times] of marks) {
      const place = places.get(mark);
      if (place === undefined && /\S \S/.test(mark)) continue;
      const weight = times * (place === undefined ? strangeness : Math.log((seen.length + 1) / counts[place]!));
      sum += weight * weight;
      if (place !== undefined) known.push([place, weight]);
    }
    const length = Math.sqrt(sum) || 1;
    return known.map(([place, weight]) => [place, weight / length]);
  }

  const weights = new Float32Array(kinds.length * places.size);
  const bias = new Float32Array(kinds.length);
  const chances = new Float64Array(kinds.length);
  /** How likely each kind is */
  function judge(marks: readonly [number, number][]) {
    chances.set(bias);
    for (const [place, weight] of marks)
      for (let kind = 0, at = place * kinds.length; kind < kinds.length; kind++, at++) chances[kind]! += weights[at]! * weight;
    const most = Math.max(...chances);
    let sum = 0;
    for (let kind = 0; kind < kinds.length; kind++) sum += chances[kind] = Math.exp(chances[kind]! - most);
    for (let kind = 0; kind < kinds.length; kind++) chances[kind]! /= sum;
  }

  const lessons = seen.map(({ kind, marks }) => ({ kind, marks: weigh(marks), nextRound: 0 }));
  for (let round = 0; round < ROUNDS; round++) {
    const pace = 4 / (1 + round * 0.1);
    for (const lesson of lessons) {
      if (round < lesson.nextRound) continue;
      const { kind: right, marks } = lesson;
      judge(marks);
      if (chances[right]! > KNOWN) lesson.nextRound = round + 3;
      chances[right]! -= 1;
      // Most kinds are out of the question soon, and there is nothing to learn about them.
      chances.forEach((error, kind) => {
        if (Math.abs(error) < NEGLIGIBLE) return;
        for (const [place, weight] of marks) weights[place * kinds.length + kind]! -= pace * error * weight;
        bias[kind]! -= pace * 0.05 * error;
      });
    }
  }

  const isKnown = (word: string) => places.has(`${word} `);
  /** The word that was meant: "hii" is "hi", and "freind" is "friend". */
  function meant(word: string): string {
    if (isKnown(word)) return word;
    const short = word.replace(/(\p{L})\1/gu, '$1');
    if (isKnown(short) || word.length < SHORTEST_TO_MEND) return short;
    return vocabulary.find((other) => other.length > 2 && isSlip(word, other)) ?? word;
  }
  return (words) => {
    judge(weigh(marksOf(words.map(meant))));
    const best = chances.indexOf(Math.max(...chances));
    return { kind: kinds[best]!, sureness: chances[best]!, chances: new Map(kinds.map((kind, place) => [kind, chances[place]!])) };
  };
}
