import type { Random } from '#server/base/random';
import type { Service } from '#server/base/service';
import { spokenIn } from '#server/configuration/names';
import deeds from './deeds.json' with { type: 'json' };
import { type Facts, factsOf } from './facts';
import { localeFor, type Talk, talkIn } from './talk';

/** After so long somebody may read the same sentence again. */
const FORGOTTEN_MS = 6 * 3_600_000;
const MOST_READERS = 5000;

/** What each real person has lately read of the world's people, and when */
const read = new WeakMap<Service['database'], Map<bigint, Map<string, number>>>();

function readBy({ database, now }: Service, reader: bigint): Map<string, number> {
  const readers = read.get(database) ?? new Map<bigint, Map<string, number>>();
  read.set(database, readers);
  const texts = readers.get(reader) ?? new Map<string, number>();
  for (const [text, at] of texts) {
    if (at >= now() - FORGOTTEN_MS) break; // the latest stand last
    texts.delete(text);
  }
  if (!readers.has(reader) && readers.size >= MOST_READERS) readers.delete(readers.keys().next().value!);
  readers.set(reader, texts);
  return texts;
}

/** Whether none of these people has read this lately. */
export const isNewTo = (service: Service, readers: readonly bigint[], text: string): boolean =>
  readers.every((reader) => !readBy(service, reader).has(text));

export function keepRead(service: Service, readers: readonly bigint[], text: string): void {
  for (const reader of readers) {
    const texts = readBy(service, reader);
    texts.delete(text);
    texts.set(text, service.now());
  }
}

/** Who speaks to whom, and in which language */
export interface Speech {
  by: bigint;
  to: bigint;
  language: string;
}

/** What a line is for: an answer, or what they say while they do something. */
type Deed = keyof typeof deeds;
export type Kind = Exclude<keyof Talk, 'exchanges' | 'about' | 'story' | 'curious'> | Deed;

const isDeed = (kind: Kind): kind is Deed => kind in deeds;
function textsFor(kind: Kind, language: string): readonly string[] {
  if (!isDeed(kind)) return talkIn(language)[kind];
  const texts: Readonly<Record<string, readonly string[]>> = deeds[kind];
  return texts[spokenIn(language)] ?? deeds[kind].en;
}

/** What is put in without telling anything: "Welcome to {room}" is no better than "Welcome". */
const plainFacts = ['name', 'room'];

/** All that can be said now. Who knows something tells it: "Nothing is running" is for when no line has anything to tell. */
function linesOf(service: Service, kind: Kind, { by, to, language }: Speech, more: Facts): string[] {
  const facts = { ...factsOf(service, by, to, language), ...more };
  const filled = textsFor(kind, language).flatMap((text) => {
    const names = Array.from(text.matchAll(/{(\w+)}/g), ([, name]) => name!);
    const values = new Map(names.map((name) => [name, facts[name]?.()]));
    if ([...values.values()].some((value) => !value)) return [];
    const line = text.replaceAll(/{(\w+)}/g, (_, name) => values.get(name)!);
    return [
      {
        line: line.charAt(0).toLocaleUpperCase(localeFor(language)) + line.slice(1),
        tells: names.some((name) => !plainFacts.includes(name)),
      },
    ];
  });
  const telling = filled.filter(({ tells }) => tells);
  return (telling.length ? telling : filled).map(({ line }) => line);
}

/** What one of the world's people says to somebody, if there is anything that these haven't read this evening. */
export function freshLine(service: Service, random: Random, kind: Kind, speech: Speech, facts: Facts = {}): string | undefined {
  const fresh = linesOf(service, kind, speech, facts).filter((line) => isNewTo(service, [speech.to], line));
  if (!fresh.length) return undefined;
  const line = random.pick(fresh);
  keepRead(service, [speech.to], line);
  return line;
}

/** The same where something has to be said: once everything was read, what was read longest ago. */
export function lineFor(service: Service, random: Random, kind: Kind, speech: Speech): string {
  const fresh = freshLine(service, random, kind, speech);
  if (fresh) return fresh;
  const known = readBy(service, speech.to);
  const line = linesOf(service, kind, speech, {}).reduce((one, other) => (known.get(other)! < known.get(one)! ? other : one));
  keepRead(service, [speech.to], line);
  return line;
}
