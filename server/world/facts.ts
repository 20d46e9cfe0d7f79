import { Gender } from '#proto/core/enums_pb';
import type { Service } from '#server/base/service';
import { spokenIn } from '#server/configuration/names';
import { cities } from '#server/places/places';
import { userInfoOf } from '#server/profile/people';
import { oldSongs } from './oldSongs';
import { uidCalled } from './people';
import { songs } from './songs';
import { localeFor, type Story, talkIn } from './talk';

/** What can be put into a line, by the name that stands there in braces; nothing where it isn't so. */
export type Facts = Readonly<Record<string, () => string | undefined>>;

/** A number that stays the same for somebody, and has nothing to do with their neighbours' numbers. */
function fate(...of: readonly (bigint | number | string)[]): number {
  let hash = 2166136261;
  for (const sign of of.join()) hash = Math.imul(hash ^ sign.charCodeAt(0), 16777619) >>> 0;
  return Math.imul(hash ^ (hash >>> 15), 2246822507) >>> 0;
}

/** What some have written about themselves goes with what they tell: the places in `story` of their languages. */
const told: Readonly<Record<string, Partial<Record<Story, number>>>> = {
  Emily: { work: 0 },
  Liza: { work: 1 },
  Salma: { work: 1 },
  'Putri Ayu': { pet: 0 },
  Mali: { pet: 0 },
  Hana: { pet: 0 },
  Fajar: { hobby: 4 },
  'Miguel Reyes': { hobby: 4 },
  Marcus: { hobby: 4 },
  Anastasia: { hobby: 4 },
  Rafael: { family: 5 },
};
const toldBy = new Map(Object.entries(told).map(([name, story]) => [uidCalled(name), story]));

/** What one of the world's people tells of their life. It never changes, whoever asks in whichever language; the weather does, every day. */
export function storyOf(service: Service, uid: bigint, of: Story, language: string): string {
  const choices = talkIn(language).story[of];
  if (of === 'weather')
    return choices[fate(userInfoOf(service, uid).country ?? '', Math.floor(service.now() / 86_400_000)) % choices.length]!;
  // Only who is said to has children.
  const common = of === 'family' ? choices.length - 1 : choices.length;
  return choices[toldBy.get(uid)?.[of] ?? fate(uid, of) % common]!;
}

/** What can be sung here in a language, or in any where there is nothing in it */
export function titlesIn(language = 'en'): string[] {
  const known = [...songs, ...oldSongs.flat()];
  const own = known.filter((song) => song.language === spokenIn(language));
  return (own.length ? own : known).map(({ title }) => title);
}

/** The song that somebody likes best */
function favouriteSong(service: Service, uid: bigint): string {
  const rank = (title: string) => fate(uid, title);
  return titlesIn(userInfoOf(service, uid).language).reduce((one, other) => (rank(other) > rank(one) ? other : one));
}

/** The local languages in which names of cities look as they do in the list. */
const readsCities = ['en', 'id', 'ms'];

/** The large city where one of the world's people lives, if their country has any in the list */
function townOf(service: Service, uid: bigint): string | undefined {
  const { country } = userInfoOf(service, uid);
  const there = cities.filter((city) => city.country === country);
  return there[fate(uid, 'town') % there.length]?.name;
}

export function homeOf(service: Service, uid: bigint, language: string): string | undefined {
  const { country } = userInfoOf(service, uid);
  if (!country) return undefined;
  const name = new Intl.DisplayNames(localeFor(language), { type: 'region' }).of(country);
  const town = readsCities.includes(localeFor(language)) && townOf(service, uid);
  return town ? `${town}, ${name}` : name;
}

/** Which clock is read in countries that have several: by most people, and in the large cities where it is another one. */
const clocks: Readonly<Record<string, string>> = {
  AU: 'Australia/Sydney',
  BR: 'America/Sao_Paulo',
  CL: 'America/Santiago',
  ES: 'Europe/Madrid',
  ID: 'Asia/Jakarta',
  MX: 'America/Mexico_City',
  RU: 'Europe/Moscow',
  US: 'America/New_York',
  Chicago: 'America/Chicago',
  Denpasar: 'Asia/Makassar',
  Houston: 'America/Chicago',
  'Los Angeles': 'America/Los_Angeles',
  Makassar: 'Asia/Makassar',
  Novosibirsk: 'Asia/Novosibirsk',
  Perth: 'Australia/Perth',
  'San Francisco': 'America/Los_Angeles',
  Seattle: 'America/Los_Angeles',
  Yekaterinburg: 'Asia/Yekaterinburg',
};

/** What the clock shows where one of the world's people lives */
function timeOf(service: Service, uid: bigint, language: string): string | undefined {
  const { country } = userInfoOf(service, uid);
  if (!country) return undefined;
  const { timeZones = [] } = new Intl.Locale('und', { region: country }) as Intl.Locale & { timeZones?: string[] };
  const timeZone = clocks[townOf(service, uid) ?? ''] ?? clocks[country] ?? timeZones[0];
  if (!timeZone) return undefined;
  return new Intl.DateTimeFormat(localeFor(language), { timeZone, hour: 'numeric', minute: '2-digit', hourCycle: 'h23' }).format(
    service.now(),
  );
}

export function languagesOf(service: Service, uid: bigint, language: string): string {
  const names = new Intl.DisplayNames(localeFor(language), { type: 'language' });
  const spoken = new Set([userInfoOf(service, uid).language || 'en', spokenIn(localeFor(language)), 'en']);
  return new Intl.ListFormat(localeFor(language)).format(Array.from(spoken, (one) => names.of(one)!));
}

/** What is true of the two who speak, wherever they are. */
export const factsOf = (service: Service, by: bigint, to: bigint, language: string): Facts => ({
  name: () => userInfoOf(service, to).nickname,
  me: () => userInfoOf(service, by).nickname,
  age: () => `${userInfoOf(service, by).age}`,
  woman: () => (userInfoOf(service, by).gender === Gender.FEMALE ? '👩' : undefined),
  man: () => (userInfoOf(service, by).gender === Gender.MALE ? '👨' : undefined),
  home: () => homeOf(service, by, language),
  homeTime: () => timeOf(service, by, language),
  song: () => favouriteSong(service, by),
  weather: () => storyOf(service, by, 'weather', language),
});
