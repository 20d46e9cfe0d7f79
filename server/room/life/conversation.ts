import { fromBinary } from '@bufbuild/protobuf';
import { mentionedPeople, parseMentions } from '#core/mentions';
import { ChannelNotifyMessageSchema } from '#proto/channel/notify_pb';
import { MicMode } from '#proto/core/enums_pb';
import { KtvCurrentInfoRespStatus as SongStatus } from '#proto/topic_channel/ktv_pb';
import { createRandom, type Random } from '#server/base/random';
import type { Service, Visited } from '#server/base/service';
import { roomTabOf } from '#server/configuration/tabs';
import type { RoomGift } from '#server/gifts/giving';
import { userInfoOf } from '#server/profile/people';
import { answerFor, isNewTo, keepRead, lineFor } from '#server/world/lines';
import { type Talk, type Topic, talkIn } from '#server/world/talk';
import { understand } from '#server/world/understanding';
import { sayInRoom } from '../chat';
import { like, type Turn, turnIn } from '../media/stage';
import { leaveRoom } from '../presence';
import { type Room, roomOf } from '../rooms';
import { sayAloud } from './aloud';

/** Real people who have spoken so lately are talking with each other. */
const TALKING_MS = 60_000;
const SILENCE_MS = 900;
/** Who talks with others pauses now and then; what goes on and on is the noise around a microphone. */
const PAUSE_MS = 2000;
const LONGEST_BREATH_MS = 20_000;
const LONGEST_WORDS_MS = 12_000;
const NEWLY_THERE_MS = 30_000;
/** Whoever has asked without getting an answer lets the other be. */
const MOST_QUESTIONS = 1;
const ANSWER_MS = 12_000;
/** Who comes in has said hello already. */
const NEWLY_COME_MS = 6000;
const LONGEST_PAUSE_MS = 40_000;

interface Line {
  uid: bigint;
  text: string;
  /** Said with their voice, not written */
  isAloud?: boolean;
  /** A guest has time to answer */
  isQuestion?: boolean;
}

/** What goes on between the world's people and the guests of a room. */
interface Conversation {
  /** Number of the latest line in the chat that was read */
  readUpTo: bigint;
  /** Nobody says anything before */
  quietUntil: number;
  coming: Line[];
  /** How much they have had to say to each other: in a long evening there are pauses */
  exchanges: number;
  welcomed: Set<bigint>;
  /** When each guest last wrote something */
  wrote: Map<bigint, number>;
  /** Since when each guest is heard without a pause */
  heardSince: Map<bigint, number>;
  /** Questions to a guest since one has answered, and who asked the latest */
  questions: number;
  askedBy?: bigint;
  /** The guest's song that is listened to */
  song?: Turn;
}

const conversations = new WeakMap<Service['database'], Map<bigint, Conversation>>();

const conversationsOf = ({ database }: Service) => {
  const known = conversations.get(database) ?? new Map<bigint, Conversation>();
  conversations.set(database, known);
  return known;
};

function conversationIn(service: Service, roomId: bigint): Conversation {
  const all = conversationsOf(service);
  const known = all.get(roomId);
  if (known) return known;
  const latest = service.database.get<{ number: bigint }>('SELECT event_number AS number FROM room WHERE id = ?', [roomId]);
  const begun: Conversation = {
    readUpTo: latest?.number ?? 0n,
    quietUntil: 0,
    coming: [],
    exchanges: 0,
    welcomed: new Set(),
    wrote: new Map(),
    heardSince: new Map(),
    questions: 0,
  };
  all.set(roomId, begun);
  return begun;
}

const topics: Readonly<Partial<Record<MicMode, Topic>>> = {
  [MicMode.KTV_MODE]: 'singing',
  [MicMode.YOUTUBE_MODE]: 'watching',
  [MicMode.MINI_GAME_MODE]: 'table',
  [MicMode.HIGH_AUDIO_QUALITY_MODE]: 'playing',
};
const topicsOfTabs: Readonly<Record<string, Topic>> = { 'Make friends': 'meeting', 'Birthday party': 'party' };

const topicOf = ({ mic_mode, tab_id }: Room): Topic =>
  topics[Number(mic_mode) as MicMode] ?? topicsOfTabs[roomTabOf(tab_id)?.name ?? ''] ?? 'evening';

/** The language that is spoken in a room is its owner's. */
export const languageIn = (service: Service, { owner_uid }: Room): string => userInfoOf(service, owner_uid).language || 'en';

/** Reads what guests have written since, and thinks of an answer to the latest. */
function listen(service: Service, random: Random, talk: Conversation, { roomId, guests, company }: Visited, language: string) {
  const said = service.database.all<{ number: bigint; event: Uint8Array }>(
    'SELECT number, event FROM room_event WHERE room_id = ? AND number > ? ORDER BY number',
    [roomId, talk.readUpTo],
  );
  for (const { number, event: bytes } of said) {
    talk.readUpTo = number;
    const { event } = fromBinary(ChannelNotifyMessageSchema, bytes);
    if (event.case !== 'channelImMessage') continue;
    const { sender, message } = event.value;
    const uid = sender?.uid ?? 0n;
    const content = message?.content;
    if (!guests.includes(uid) || (content?.case !== 'text' && content?.case !== 'flyText' && content?.case !== 'atText')) continue;
    talk.wrote.set(uid, service.now());
    talk.questions = 0;
    const called = mentionedPeople(content.value.message);
    if (called.some((one) => guests.includes(one))) continue;
    const words = parseMentions(content.value.message).filter((piece) => typeof piece === 'string');
    const heard = understand(words.join(''), language);
    // An answer takes the place of what was about to be said. It comes from who was called by name, or had asked.
    const by = company.find((one) => called.includes(one)) ?? company.find((one) => one === talk.askedBy) ?? random.pick(company);
    const speech = { by, to: uid, language };
    const text = heard === 'play' ? lineFor(service, random, 'joins', speech) : answerFor(service, random, heard, speech);
    talk.coming = [{ uid: by, text }];
    talk.quietUntil = service.now() + 1500 + random.below(2000);
  }
}

/** Whether a guest has lately written or said something. */
function hasSpoken(service: Service, { wrote, heardSince }: Conversation, roomId: bigint, uid: bigint): boolean {
  const now = service.now();
  const silence = service.sound.silenceOf(uid, roomId) ?? TALKING_MS;
  if (silence > PAUSE_MS) heardSince.delete(uid);
  else if (!heardSince.has(uid)) heardSince.set(uid, now);
  const isNoise = now - (heardSince.get(uid) ?? now) > LONGEST_BREATH_MS;
  return now - (wrote.get(uid) ?? 0) < TALKING_MS || (silence < TALKING_MS && !isNoise);
}

/** Somebody greets whoever has just come. */
function welcome(service: Service, random: Random, talk: Conversation, { guests, company }: Visited, language: string) {
  for (const uid of guests) {
    if (talk.welcomed.has(uid)) continue;
    talk.welcomed.add(uid);
    // In their own room it is the guest who welcomes others.
    const came = service.database.get<{ entered_at: bigint }>(
      'SELECT entered_at FROM presence JOIN room ON room.id = room_id WHERE uid = ? AND owner_uid <> uid',
      [uid],
    );
    if (!came || service.now() - Number(came.entered_at) > NEWLY_THERE_MS) continue;
    const by = random.pick(company);
    talk.coming = [{ uid: by, text: lineFor(service, random, 'welcome', { by, to: uid, language }) }];
    talk.quietUntil = service.now() + 1000 + random.below(2500);
  }
}

/** Whoever listens to a guest's song cheers now and then, and applauds at its end. Tells whether somebody sings. */
function followSong(service: Service, random: Random, talk: Conversation, { roomId, guests, company }: Visited, language: string): boolean {
  const turn = turnIn(service, roomId);
  const isGuests = turn && guests.includes(turn.uid) && Number(turn.status) >= SongStatus.PLAYING;
  const { song } = talk;
  talk.song = isGuests ? turn : undefined;
  if (song && song.joined_at !== turn?.joined_at) {
    const hands = [...company].sort(() => random.next() - 0.5).slice(0, 3);
    talk.coming = hands.map((uid) => ({ uid, text: lineFor(service, random, 'applause', { by: uid, to: song.uid, language }) }));
    talk.quietUntil = 0;
  }
  if (!isGuests) return Boolean(turn && Number(turn.status) >= SongStatus.PLAYING);
  const fan = random.pick(company);
  if (random.chance(0.4)) like(service, roomId, fan, turn.uid);
  if (random.chance(0.15)) talk.coming = [{ uid: fan, text: lineFor(service, random, 'cheers', { by: fan, to: turn.uid, language }) }];
  return true;
}

/** A subject that the guests haven't heard lately, if there is one, with who says which line: written, or aloud by those who sit on seats. */
function beginExchange(
  service: Service,
  random: Random,
  room: Room,
  { guests, company }: Pick<Visited, 'guests' | 'company'>,
  words: Talk,
): Line[] {
  const topic = topicOf(room);
  const all = [...words.exchanges[topic], ...(topic === 'watching' || topic === 'evening' ? [] : words.exchanges.evening)];
  const fresh = all.filter(([first]) => isNewTo(service, guests, first!));
  if (!fresh.length) return [];
  const exchange = random.pick(fresh);
  keepRead(service, guests, exchange[0]!);
  const seated = service.database
    .all<{ uid: bigint }>('SELECT uid FROM seat WHERE room_id = ? AND uid IS NOT NULL AND status = 1', [room.id])
    .filter(({ uid }) => company.includes(uid));
  const canTalk = seated.length > 1 && topic !== 'singing' && topic !== 'watching' && service.sound.isHeard(room.id);
  const isAloud = canTalk && random.chance(0.5);
  const speakers = (isAloud ? seated.map(({ uid }) => uid) : [...company]).sort(() => random.next() - 0.5);
  return exchange.map((text, index) => ({ uid: speakers[index % Math.min(speakers.length, 2)]!, text, isAloud }));
}

function nextLines(service: Service, random: Random, talk: Conversation, room: Room, visited: Visited, language: string): Line[] {
  const { guests, company } = visited;
  const hasQuestions = talkIn(language).asks.some((text) => isNewTo(service, guests, text));
  const mayAsk = guests.length === 1 && talk.questions < MOST_QUESTIONS && hasQuestions;
  // Two are needed for a conversation; who is alone with a guest asks, and waits for the answer. In their own room guests are asked more.
  const turnsToGuest = mayAsk && random.chance(guests.includes(room.owner_uid) ? 0.5 : 0.15);
  if (company.length > 1 && !turnsToGuest) {
    talk.exchanges++;
    return beginExchange(service, random, room, visited, talkIn(language));
  }
  if (!mayAsk) return [];
  talk.questions++;
  const by = random.pick(company);
  talk.askedBy = by;
  return [{ uid: by, text: lineFor(service, random, 'asks', { by, to: guests[0]!, language }), isQuestion: true }];
}

/**
 * The world's people talk in rooms where guests are: they greet them, answer, applaud, and talk with each other in
 * between. Guests who talk among themselves are left in peace.
 */
export function talkWithGuests(service: Service, random: Random, visited: Visited): void {
  const { roomId, guests, company } = visited;
  const talk = conversationIn(service, roomId);
  if (!company.length) {
    talk.quietUntil = service.now() + NEWLY_COME_MS;
    return;
  }
  const room = roomOf(service, roomId);
  const language = languageIn(service, room);
  listen(service, random, talk, visited, language);
  welcome(service, random, talk, visited, language);
  const isSinging = followSong(service, random, talk, visited, language);

  const talking = guests.filter((uid) => hasSpoken(service, talk, roomId, uid));
  if (talking.length > 1) talk.coming = [];
  if (service.now() < talk.quietUntil || talking.length > 1) return;
  if (!talk.coming.length && !isSinging) talk.coming = nextLines(service, random, talk, room, visited, language);

  const line = talk.coming.shift();
  const pause = line?.isQuestion ? ANSWER_MS : talk.coming.length ? 0 : Math.min(talk.exchanges * 2000, LONGEST_PAUSE_MS);
  talk.quietUntil = service.now() + 2500 + random.below(3500) + pause;
  if (!line || !company.includes(line.uid)) return;
  // Nobody interrupts: over a guest's words, or the noise around their microphone, the others write.
  const speaksNow = guests.some((uid) => (service.sound.silenceOf(uid, roomId) ?? SILENCE_MS) < SILENCE_MS);
  if (line.isAloud && !speaksNow) {
    // When the sound is long in coming, the others go on.
    talk.quietUntil = service.now() + LONGEST_WORDS_MS;
    sayAloud(service, roomId, line.uid, line.text)
      .catch((error) => service.log(`"${line.text}" can’t be said: ${error}`))
      .finally(() => (talk.quietUntil = service.now() + 1000));
  } else {
    sayInRoom(service, roomId, line.uid, { content: { case: 'text', value: { message: line.text } } });
  }
}

/** Where no guest listens, people have talked all the same: whoever comes later finds it in the chat. */
export function remark(service: Service, random: Random, roomId: bigint): void {
  const { database } = service;
  const room = roomOf(service, roomId);
  const words = talkIn(languageIn(service, room));
  const people = database.all<{ uid: bigint }>('SELECT uid FROM presence WHERE room_id = ?', [roomId]).map(({ uid }) => uid);
  if (people.length < 2) return;
  for (const { uid, text } of beginExchange(service, random, room, { guests: [], company: people }, words))
    sayInRoom(service, roomId, uid, { content: { case: 'text', value: { message: text } } });
}

/** Whoever of the world gets something from a guest thanks them. */
export function thankForGift(service: Service, { sender, receivers, roomId }: RoomGift): void {
  const isOfWorld = (uid: bigint) => Boolean(service.database.get('SELECT 1 FROM world_person WHERE uid = ?', [uid]));
  const glad = receivers.find(({ uid }) => isOfWorld(uid));
  if (!glad || isOfWorld(sender)) return;
  const talk = conversationIn(service, roomId);
  if (talk.coming.some(({ uid }) => uid === glad.uid)) return;
  const language = languageIn(service, roomOf(service, roomId));
  const random = createRandom(service.now() % 2 ** 31);
  talk.coming = [{ uid: glad.uid, text: lineFor(service, random, 'gift', { by: glad.uid, to: sender, language }) }];
}

/** Once nobody real is in a room any more, its conversation is over, and visitors go home. */
export function endConversations(service: Service): void {
  const { database } = service;
  const all = conversationsOf(service);
  for (const roomId of all.keys()) {
    if (database.get('SELECT 1 FROM presence WHERE room_id = ? AND uid NOT IN (SELECT uid FROM world_person)', [roomId])) continue;
    all.delete(roomId);
    const visitors = database.all<{ uid: bigint }>(
      `SELECT uid FROM presence WHERE room_id = ?1
         AND NOT EXISTS (SELECT 1 FROM room JOIN world_person ON owner_uid = uid WHERE room.id = ?1)`,
      [roomId],
    );
    for (const { uid } of visitors) leaveRoom(service, uid);
  }
}
