import { fromBinary } from '@bufbuild/protobuf';
import { mentionedPeople, parseMentions } from '#core/mentions';
import { ChannelNotifyMessageSchema } from '#proto/channel/notify_pb';
import type { Random } from '#server/base/random';
import type { Service, Visited } from '#server/base/service';
import { orderBetween } from '#server/companions/attending';
import { promiseToPlay } from '#server/games/life';
import { userInfoOf } from '#server/profile/people';
import { answerFor, signOf, wordsAbout } from '#server/world/answers';
import { freshLine, keepRead, type Speech } from '#server/world/lines';
import { type Heard, isCalledIn, understand } from '#server/world/understanding';
import { sayInRoom } from '../chat';
import { songOf, songsIn } from '../media/library';
import { joinSongQueue, songQueueOf } from '../media/songQueue';
import type { Room } from '../rooms';
import { askForSeat } from '../waitList';
import { languageIn, roomFactsOf, topicOf } from './roomFacts';

/** Nobody types an answer faster; it stands there at the next beat. */
const THINK_MS = 800;
/** Who has spoken to a guest so lately is still meant by what they write. */
const PARTNER_MS = 2 * 60_000;
/** What stands in the chat when somebody comes in */
const EVENING_MS = 6 * 3_600_000;

/** What the world's people in a room know of what its guests have written. */
export interface Ear {
  /** Number of the latest line in the chat that was read */
  readUpTo: bigint;
  /** When each guest last wrote something */
  wrote: Map<bigint, number>;
  /** Who has spoken to each guest last, when, and about what */
  partners: Map<bigint, { uid: bigint; at: number; about?: Heard }>;
  answers: { uid: bigint; text: string; due: number }[];
}

interface Said {
  uid: bigint;
  text: string;
  /** People called with "@" */
  called: readonly bigint[];
  at: number;
}

/** What was written in a room after a line of its chat, by anybody */
function saidSince(service: Service, roomId: bigint, number: bigint, since = 0): { said: Said[]; latest: bigint } {
  const events = service.database.all<{ number: bigint; at: bigint; event: Uint8Array }>(
    'SELECT number, at, event FROM room_event WHERE room_id = ? AND number > ? AND at > ? ORDER BY number',
    [roomId, number, since],
  );
  const said = events.flatMap(({ at, event: bytes }) => {
    const { event } = fromBinary(ChannelNotifyMessageSchema, bytes);
    const content = event.case === 'channelImMessage' ? event.value.message?.content : undefined;
    if (event.case !== 'channelImMessage' || (content?.case !== 'text' && content?.case !== 'flyText' && content?.case !== 'atText'))
      return [];
    const { message } = content.value;
    const text = parseMentions(message)
      .filter((piece) => typeof piece === 'string')
      .join('');
    return [{ uid: event.value.sender?.uid ?? 0n, text, called: mentionedPeople(message), at: Number(at) }];
  });
  return { said, latest: events.at(-1)?.number ?? number };
}

/** What was said in a room this evening */
export const saidIn = (service: Service, roomId: bigint): Said[] => saidSince(service, roomId, 0n, service.now() - EVENING_MS).said;

/** Whoever comes in reads what stands in the chat: nobody says it to them again. */
export function letRead(service: Service, roomId: bigint, uid: bigint): void {
  for (const { text } of saidIn(service, roomId)) keepRead(service, [uid], text);
}

/** What guests have written since the world's people read last. */
export function hear(service: Service, ear: Ear, { roomId, guests }: Visited): Said[] {
  const { said, latest } = saidSince(service, roomId, ear.readUpTo);
  ear.readUpTo = latest;
  const theirs = said.filter(({ uid }) => guests.includes(uid));
  for (const { uid } of theirs) ear.wrote.set(uid, service.now());
  return theirs;
}

/** Who sits next to somebody */
function neighbourOf({ database }: Service, roomId: bigint, uid: bigint, company: readonly bigint[]): bigint | undefined {
  const seats = database.all<{ uid: bigint }>(
    `SELECT other.uid FROM seat JOIN seat AS other USING (room_id)
     WHERE room_id = ? AND seat.uid = ? AND abs(other.number - seat.number) = 1 AND other.uid IS NOT NULL`,
    [roomId, uid],
  );
  return seats.find((seat) => company.includes(seat.uid))?.uid;
}

/** In a karaoke room a singer puts themselves down for a song, if they haven't yet. Gives back which one. */
function promiseSong(service: Service, random: Random, { id }: Room, uid: bigint): string | undefined {
  const wish = songQueueOf(service, id).find((one) => one.uid === uid);
  if (wish) return songOf(wish.song_id)?.title;
  const song = random.pick(songsIn(userInfoOf(service, uid).language || 'en'));
  joinSongQueue(service, id, uid, song.id);
  return song.title;
}

/** Does what a guest wants, and finds what to say to it. Nothing where a deed is the answer. */
function respond(service: Service, random: Random, room: Room, heard: Heard, speech: Speech, isCalled: boolean): string | undefined {
  const { by, to } = speech;
  const topic = topicOf(room);
  const facts = roomFactsOf(service, room, speech);
  const isWorldly = service.database.get('SELECT 1 FROM world_person WHERE uid = ?', [room.owner_uid]);
  const isSeated = service.database.get('SELECT 1 FROM seat WHERE uid = ?', [to]);
  if (heard === 'seat' && isWorldly && !isSeated && topic !== 'singing') {
    askForSeat(service, room.id, to);
    return undefined;
  }
  if (heard === 'order' && orderBetween(service, by, to)) return freshLine(service, random, 'joins', speech);
  if (heard === 'play' && (topic === 'table' || room.owner_uid === to)) {
    promiseToPlay(service, room.id, by);
    return freshLine(service, random, 'joins', speech);
  }
  const nextSong = heard === 'sing' && topic === 'singing' ? promiseSong(service, random, room, by) : undefined;
  // What nobody understands, and isn't said to anybody, needs no answer each time.
  if (heard === 'other' && !isCalled && random.chance(0.6)) return random.chance(0.5) ? signOf(random) : undefined;
  return answerFor(service, random, heard, speech, { ...facts, nextSong: () => nextSong }) ?? signOf(random);
}

/** Thinks of answers to what guests have written: each comes from the one who was spoken to. */
export function answer(
  service: Service,
  random: Random,
  ear: Ear,
  room: Room,
  visited: Visited,
  said: readonly Said[],
  areTalking: boolean,
) {
  const { guests, company } = visited;
  const language = languageIn(service, room);
  const names = new Map([...guests, ...company].map((uid) => [uid, userInfoOf(service, uid).nickname ?? '']));
  for (const { uid, text, called } of said) {
    const isMeant = (one: bigint) => one !== uid && (called.includes(one) || isCalledIn(text, names.get(one)!));
    if (guests.some(isMeant)) continue;
    const callee = company.find(isMeant);
    if (areTalking && !callee) continue;
    const heard = understand(text, language, [...names.values()]);
    const known = ear.partners.get(uid);
    const partner = known && company.includes(known.uid) && service.now() - known.at < PARTNER_MS ? known : undefined;
    // "And you?" asks the next one the same.
    const next = heard === 'same' && partner?.about ? random.pick(company.filter((one) => one !== partner.uid)) : undefined;
    const by = callee ?? next ?? partner?.uid ?? neighbourOf(service, room.id, uid, company) ?? random.pick(company);
    const subject = next ? partner!.about! : heard;
    const reply = respond(service, random, room, subject, { by, to: uid, language }, Boolean(callee || partner));
    ear.partners.set(uid, { uid: by, at: service.now(), about: wordsAbout(service, by, subject, language) ? subject : undefined });
    if (reply) ear.answers.push({ uid: by, text: reply, due: service.now() + THINK_MS });
  }
}

/** Says the answers that somebody has thought of. Tells whether there were any. */
export function sayAnswers(service: Service, ear: Ear, { roomId, company }: Visited): boolean {
  const due = ear.answers.filter((one) => one.due <= service.now());
  ear.answers = ear.answers.filter((one) => one.due > service.now());
  for (const { uid, text } of due)
    if (company.includes(uid)) sayInRoom(service, roomId, uid, { content: { case: 'text', value: { message: text } } });
  return due.length > 0;
}
