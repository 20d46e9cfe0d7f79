import { spokenIn } from '#server/configuration/names';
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

/** Examples of what people write, by what they want. "none" is what has to do with nothing of it, "short" how words are shortened. */
type Examples = typeof en;
const heard: Readonly<Record<string, Examples>> = { ar, bn, de, en, es, fr, hi, id, it, ja, ko, ms, pt, ru, th, tr, ur, vi, zh };

type Meant = Exclude<keyof Examples, 'none' | 'short'>;
/** What somebody may say to the world's people, as far as they understand it. */
export type Heard = Meant | 'insult' | 'question' | 'other';

/** What comes along with something else, the least first: "Fine, thanks! And where are you from?" asks where somebody is from. */
const besides: readonly (keyof Examples)[] = ['hello', 'thanks', 'laugh', 'yes', 'no', 'bye', 'same'];
const weightOf = (kind: keyof Examples) => (besides.includes(kind) ? besides.indexOf(kind) : besides.length);
/** Who isn't that sure doesn't answer as if they were. */
const SURE = 0.42;

interface Ear {
  guess: (text: string) => Guess<keyof Examples>;
  /** Without a greeting at its beginning */
  afterGreeting: (text: string) => string;
}

const listOf = (texts: string) => texts.split(' | ');

function earFor(examples: Examples): Ear {
  const short = new Map(
    listOf(examples.short).map((pair) => pair.split('=').map((text) => plainWords(text).join(' ')) as [string, string]),
  );
  /** Shortened words in full; between letters without spaces they are parts of a text. */
  const inFull = (text: string): string => {
    let words = plainWords(text)
      .map((word) => short.get(word) ?? word)
      .join(' ');
    for (const [from, to] of short) if (isUnspaced(from)) words = words.replaceAll(from, to);
    return words;
  };
  const kinds = (Object.keys(examples) as (keyof Examples)[]).filter((kind) => kind !== 'short');
  const guess = learn(kinds.flatMap((kind) => listOf(examples[kind]).map((text) => [kind, inFull(text)] as const)));
  const greetings = listOf(examples.hello)
    .map(inFull)
    .sort((one, other) => other.length - one.length);
  return {
    guess: (text) => guess(inFull(text).split(' ')),
    afterGreeting(text) {
      let rest = inFull(text);
      const begins = (greeting: string) => rest.startsWith(greeting) && (isUnspaced(greeting) || !/^\S/.test(rest.slice(greeting.length)));
      for (let found = greetings.find(begins); found; found = greetings.find(begins)) rest = rest.slice(found.length).trim();
      return rest;
    },
  };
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
  const sentences = text.split(/[.,;:!?…\n،؛؟。、！？।۔]+/).filter((sentence) => plainWords(sentence).length);
  const parts = new Set([text, ...sentences].flatMap((part) => [part, ear.afterGreeting(part)]));
  const guesses = [...parts].filter(Boolean).map(ear.guess);
  const sure = guesses.filter(({ kind, sureness }) => kind !== 'none' && sureness >= SURE);
  const [best] = sure.sort((one, other) => weightOf(other.kind) - weightOf(one.kind) || other.sureness - one.sureness);
  return best ?? guesses.find(({ sureness }) => sureness >= SURE) ?? { kind: 'none', sureness: 0 };
}

/** What somebody wants who writes this, in the language that is spoken there or in English. Names that are called mean nothing. */
export function understand(text: string, language: string, names: readonly string[] = []): Heard {
  const spoken = spokenIn(language) in heard ? spokenIn(language) : 'en';
  if (isInsult(text, spoken)) return 'insult';
  const called = names.flatMap((name) => [name, name.split(' ', 1)[0]!]).filter((name) => name.length > 1);
  const words = called.reduce((rest, name) => rest.replace(nameIn(name), ' '), text);
  const guess = guessIn(spoken, words);
  const { kind } = guess.sureness || spoken === 'en' ? guess : guessIn('en', words);
  if (kind !== 'none' && kind !== 'short') return kind;
  return /[?？؟]/.test(text) ? 'question' : 'other';
}

/** Where a name is called in a text */
export const nameIn = (name: string): RegExp =>
  new RegExp(`(?<![\\p{L}\\p{M}])${name.replace(/[.*+?^${}()|[\]\\]/g, '\\$&')}(?![\\p{L}\\p{M}])`, 'iu');
