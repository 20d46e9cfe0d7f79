import type { Random } from '#server/base/random';
import type { Service } from '#server/base/service';
import { userInfoOf } from '#server/profile/people';
import { answerFor, wordsAbout } from '#server/world/answers';
import { isNewTo, keepRead } from '#server/world/lines';
import { talkIn } from '#server/world/talk';
import type { Heard } from '#server/world/understanding';
import { sayInRoom } from '../chat';
import { type Room, roomOf } from '../rooms';
import { languageIn, topicOf } from './roomFacts';

export interface Line {
  uid: bigint;
  text: string;
  /** Said with their voice, not written */
  isAloud?: boolean;
  /** A guest has time to answer */
  isQuestion?: boolean;
}

/** Who reads along when the world's people talk with each other */
interface Readers {
  guests: readonly bigint[];
  company: readonly bigint[];
}

export const shuffled = <T>(random: Random, list: readonly T[]): T[] => [...list].sort(() => random.next() - 0.5);

/** One asks another about their life, and is asked back. */
export function askAbout(service: Service, random: Random, language: string, { guests, company }: Readers): Line[] {
  const { curious } = talkIn(language);
  const [asks, tells] = shuffled(random, company);
  const about = random.pick(Object.keys(curious) as (keyof typeof curious)[]);
  const story = wordsAbout(service, tells!, about, language);
  const fresh = curious[about].filter((question) => isNewTo(service, guests, question));
  if (!fresh.length || (story && !isNewTo(service, guests, story))) return [];
  const wanted = random.pick(fresh);
  const question = wanted.replaceAll('{name}', userInfoOf(service, tells!).nickname ?? '');
  const answer = answerFor(service, random, about satisfies Heard, { by: tells!, to: asks!, language });
  if (!answer) return [];
  const reply = /[?？؟]/.test(answer) ? wordsAbout(service, asks!, about, language) : undefined;
  const said = [question, answer, ...(reply ? [reply] : [])];
  if (!said.every((text) => isNewTo(service, guests, text))) return [];
  for (const text of [wanted, story ?? '', ...said]) keepRead(service, guests, text);
  return said.map((text, index) => ({ uid: [asks!, tells!][index % 2]!, text }));
}

/** A subject that the guests haven't heard this evening, if there is one, with who says which line: written, or aloud by those who sit on seats. */
export function beginExchange(service: Service, random: Random, room: Room, language: string, { guests, company }: Readers): Line[] {
  if (random.chance(0.25)) return askAbout(service, random, language, { guests, company });
  const topic = topicOf(room);
  const { exchanges } = talkIn(language);
  const all = topic === 'watching' || topic === 'evening' ? exchanges[topic] : [...exchanges[topic], ...exchanges.evening];
  const fresh = all.filter((exchange) => exchange.every((text) => isNewTo(service, guests, text)));
  if (!fresh.length) return askAbout(service, random, language, { guests, company });
  const exchange = random.pick(fresh);
  for (const text of exchange) keepRead(service, guests, text);
  const seated = service.database
    .all<{ uid: bigint }>('SELECT uid FROM seat WHERE room_id = ? AND uid IS NOT NULL AND status = 1', [room.id])
    .filter(({ uid }) => company.includes(uid));
  const canTalk = seated.length > 1 && topic !== 'singing' && topic !== 'watching' && service.sound.isHeard(room.id);
  const isAloud = canTalk && random.chance(0.5);
  const speakers = shuffled(random, isAloud ? seated.map(({ uid }) => uid) : company).slice(0, 2);
  return exchange.map((text, index) => ({ uid: speakers[index % speakers.length]!, text, isAloud }));
}

const REMARK_MS = 12 * 60_000;
const remarks = new WeakMap<Service['database'], Map<bigint, number>>();

/**
 * Where no guest listens, people have talked all the same: whoever comes later finds it in the chat. It is little, and about
 * themselves: what they joke about is kept for who is there.
 */
export function remark(service: Service, random: Random, roomId: bigint): void {
  const { database, now } = service;
  const latest = remarks.get(database) ?? new Map<bigint, number>();
  remarks.set(database, latest);
  if (now() - (latest.get(roomId) ?? 0) < REMARK_MS) return;
  const company = database.all<{ uid: bigint }>('SELECT uid FROM presence WHERE room_id = ?', [roomId]).map(({ uid }) => uid);
  if (company.length < 2) return;
  latest.set(roomId, now());
  const language = languageIn(service, roomOf(service, roomId));
  // The room itself remembers what was said in it.
  for (const { uid, text } of askAbout(service, random, language, { guests: [-roomId], company }))
    sayInRoom(service, roomId, uid, { content: { case: 'text', value: { message: text } } });
}
