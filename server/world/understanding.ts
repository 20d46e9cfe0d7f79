import { spokenIn } from '#server/configuration/names';
import { soundOf } from './devanagari';
import ar from './heard/ar.json' with { type: 'json' };
import bn from './heard/bn.json' with { type: 'json' };
import de from './heard/de.json' with { type: 'json' };
import en from './heard/en.json' with { type: 'json' };
import es from './heard/es.json' with { type: 'json' };
import fr from './heard/fr.json' with { type: 'json' };
import hi from './heard/hi.json' with { type: 'json' };
import id from './heard/id.json' with { type: 'json' };
import insults from './heard/insults.json' with { type: 'json' };
import it from './heard/it.json' with { type: 'json' };
import ja from './heard/ja.json' with { type: 'json' };
import ko from './heard/ko.json' with { type: 'json' };
import ms from './heard/ms.json' with { type: 'json' };
import pt from './heard/pt.json' with { type: 'json' };
import ru from './heard/ru.json' with { type: 'json' };
import th from './heard/th.json' with { type: 'json' };
import tr from './heard/tr.json' with { type: 'json' };
import ur from './heard/ur.json' with { type: 'json' };
import vi from './heard/vi.json' with { type: 'json' };
import zh from './heard/zh.json' with { type: 'json' };
import { type Guess, isUnspaced, learn, plainWords } from './learning';

/**
 * Examples of what people write, by what they want. "question" is what nobody here can know, "none" what has to do with
 * nothing of it, "short" how words are shortened.
 */
type Examples = typeof en;
const heard: Readonly<Record<string, Examples>> = { ar, bn, de, en, es, fr, hi, id, it, ja, ko, ms, pt, ru, th, tr, ur, vi, zh };

type Meant = Exclude<keyof Examples, 'none' | 'short'>;
/** What somebody may say to the world's people, as far as they understand it. */
export type Heard = Meant | 'insult' | 'other';

/** What comes along with something else, the least first: "Fine, thanks! And where are you from?" asks where somebody is from. */
const besides: readonly (keyof Examples)[] = [
  'hello',
  'thanks',
  'laugh',
  'yes',
  'no',
  'niceRoom',
  'compliment',
  'glad',
  'wishes',
  'same',
  'ownSong',
  'bye',
  'from',
  'tired',
  'shy',
  'happy',
  'sad',
  'birthday',
  'luck',
];
const weightOf = (kind: keyof Examples) => (besides.includes(kind) ? besides.indexOf(kind) : besides.length);
/** Who isn't that sure doesn't answer as if they were. */
const SURE = 0.52;
/** So sure is somebody that they are asked something, whatever it may be. */
const SURELY_ASKED = 0.7;
/** So many signs after a greeting are still part of it: "everybody", "my friends". */
const SHORT_REST = 16;

interface Ear {
  guess: (text: string) => Guess<keyof Examples>;
  /** Without a greeting at its beginning */
  afterGreeting: (text: string) => string;
}

const listOf = (texts: string) => texts.split(' | ');
const laughter = /^((ah|ha|he|hi|ja|je|k|rs|wk|ах|ха|хи|ه|\u110f|\u1112|5|w){2,}[ah]?|lol|lmao|草|笑)$/u;

function earFor(examples: Examples): Ear {
  const short = new Map(
    listOf(examples.short).map((pair) => pair.split('=').map((text) => plainWords(text).join(' ')) as [string, string]),
  );
  const isHindi = /\p{Script=Devanagari}/u.test(examples.hello);
  /** Shortened words in full; between letters without spaces they are parts of a text. Who laughs beside it means the rest. */
  const inFull = (text: string): string => {
    const all = plainWords(text);
    const serious = all.filter((word) => !laughter.test(word));
    let words = (serious.length ? serious : all).map((word) => short.get(word) ?? word).join(' ');
    for (const [from, to] of short) if (isUnspaced(from)) words = words.replaceAll(from, to);
    return isHindi ? words.replace(/\S+/g, soundOf) : words;
  };
  const greetings = listOf(examples.hello)
    .map(inFull)
    .sort((one, other) => other.length - one.length);
  function afterGreeting(text: string): string {
    let rest = inFull(text);
    const begins = (greeting: string) => rest.startsWith(greeting) && (isUnspaced(greeting) || !/^\S/.test(rest.slice(greeting.length)));
    for (let found = greetings.find(begins); found; found = greetings.find(begins)) rest = rest.slice(found.length).trim();
    return rest;
  }
  const kinds = (Object.keys(examples) as (keyof Examples)[]).filter((kind) => kind !== 'short');
  const plain = (kind: keyof Examples, text: string) => (kind === 'hello' ? '' : afterGreeting(text)) || inFull(text);
  const guess = learn(kinds.flatMap((kind) => listOf(examples[kind]).map((text) => [kind, plain(kind, text)] as const)));
  return { guess: (text) => guess(inFull(text).split(' ')), afterGreeting };
}

const ears = new Map<string, Ear>();

/** Learns a language when it is heard for the first time. */
function earIn(language: string): Ear {
  const known = ears.get(language) ?? earFor(heard[language]!);
  ears.set(language, known);
  return known;
}

/** Words that hurt wherever they stand. */
function isInsult(text: string, language: string): boolean {
  const plain = text.replaceAll('’', "'");
  const words = [...((insults as Record<string, string[]>)[language] ?? []), ...insults.en];
  return words.some((word) => new RegExp(`${/^\p{Script=Latin}/u.test(word) ? '(?<!\\p{L})' : ''}${word}`, 'iu').test(plain));
}

/** The best guess about a text and its sentences, for a greeting often hides the question behind it. */
function guessIn(language: string, text: string): Guess<keyof Examples> {
  const ear = earIn(language);
  const rest = ear.afterGreeting(text);
  if (!rest) return { kind: 'hello', sureness: 1, chances: new Map() };
  const sentences = text.split(/[.,;:!?…\n،؛؟。、！？।۔]+/).filter((sentence) => plainWords(sentence).length);
  const parts = new Set([text, ...sentences].flatMap((part) => [part, ear.afterGreeting(part)]));
  const guesses = [...parts].filter(Boolean).map(ear.guess);
  const sure = guesses.filter(({ kind, sureness }) => kind !== 'none' && sureness >= SURE);
  const [best] = sure.sort((one, other) => weightOf(other.kind) - weightOf(one.kind) || other.sureness - one.sureness);
  // Somebody who says more than hello isn't only greeted back.
  const isMore = rest.length > (isUnspaced(rest) ? SHORT_REST / 2 : SHORT_REST);
  const isMissed = best?.kind === 'hello' && isMore;
  if (best && !isMissed) return best;
  const whole = ear.guess(rest);
  if (whole.kind === 'none' && whole.sureness >= SURE) return whole;
  // People leave out the question mark on a phone.
  if (chanceOfQuestion(whole) > SURELY_ASKED) return { ...whole, kind: 'question', sureness: 0 };
  return best ?? { ...whole, kind: 'none', sureness: 0 };
}

function chanceOfQuestion({ chances }: Guess<keyof Examples>): number {
  let sum = 0;
  for (const [kind, chance] of chances) if (kind !== 'none' && !besides.includes(kind)) sum += chance;
  return sum;
}

/** Who is named "Maria Clara" is called "Maria" as well. */
const waysToCall = (name: string): string[] => [name, name.split(' ', 1)[0]!].filter((one) => one.length > 1);
export const isCalledIn = (text: string, name: string): boolean => waysToCall(name).some((one) => nameIn(one).test(text));

/** What somebody wants who writes this, in the language that is spoken there or in English. Names that are called mean nothing. */
export function understand(text: string, language: string, names: readonly string[] = []): Heard {
  const spoken = spokenIn(language) in heard ? spokenIn(language) : 'en';
  if (isInsult(text, spoken)) return 'insult';
  if (!plainWords(text).length) return /[😂🤣😆😹]/u.test(text) ? 'laugh' : /[?？؟]/.test(text) ? 'question' : 'other';
  const words = names.flatMap(waysToCall).reduce((rest, name) => rest.replace(nameIn(name), ' '), text);
  const guess = guessIn(spoken, words);
  const english = guess.sureness || spoken === 'en' ? guess : guessIn('en', words);
  const { kind } = english.sureness ? english : guess;
  if (kind !== 'none' && kind !== 'short') return kind;
  return /[?？؟]/.test(text) ? 'question' : 'other';
}

/**
 * Where a name is called in a text. Short ones may be words as well, "Can" and "Art", and are names only where a comma or
 * the end of the text sets them apart.
 */
function nameIn(name: string): RegExp {
  const plain = name.replace(/[.*+?^${}()|[\]\\]/g, '\\$&');
  const word = `(?<![\\p{L}\\p{M}])${plain}(?![\\p{L}\\p{M}])`;
  return new RegExp(name.length > 3 || isUnspaced(name) ? word : `${word}(?=\\s*[,:!?،、]|\\s*$)`, 'iu');
}
