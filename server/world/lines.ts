import type { Random } from '#server/base/random';
import type { Service } from '#server/base/service';
import { spokenIn } from '#server/configuration/names';
import { userInfoOf } from '#server/profile/people';
import deeds from './deeds.json' with { type: 'json' };
import { isSpoken, type Talk, talkIn } from './talk';
import type { Heard } from './understanding';

/** After so long somebody may read the same sentence again. */
const FORGOTTEN_MS = 30 * 60_000;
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
export type Kind = Exclude<keyof Talk, 'exchanges'> | Deed;

const isDeed = (kind: Kind): kind is Deed => kind in deeds;
function textsFor(kind: Kind, language: string): readonly string[] {
  if (!isDeed(kind)) return talkIn(language)[kind];
  const texts: Readonly<Record<string, readonly string[]>> = deeds[kind];
  return texts[spokenIn(language)] ?? deeds[kind].en;
}

/** What one of the world's people says to somebody: nothing that these have read lately, as long as there is something else. */
export function lineFor(service: Service, random: Random, kind: Kind, { by, to, language }: Speech): string {
  const texts = textsFor(kind, language);
  const known = readBy(service, to);
  const fresh = texts.filter((text) => !known.has(text));
  const line = fresh.length ? random.pick(fresh) : texts.reduce((one, other) => (known.get(other)! < known.get(one)! ? other : one));
  keepRead(service, [to], line);
  return line
    .replaceAll('{home}', () => homeOf(service, by, language))
    .replaceAll('{age}', () => `${userInfoOf(service, by).age}`)
    .replaceAll('{name}', () => userInfoOf(service, to).nickname ?? '');
}

/** What one of the world's people answers to what they have understood. */
export function answerFor(service: Service, random: Random, heard: Heard, speech: Speech): string {
  const kind = heard in talkIn(speech.language) ? (heard as Kind) : 'question';
  return lineFor(service, random, kind, speech);
}

function homeOf(service: Service, uid: bigint, language: string): string {
  const { country } = userInfoOf(service, uid);
  const places = new Intl.DisplayNames(isSpoken(language) ? language : 'en', { type: 'region' });
  return (country && places.of(country)) || '…';
}
