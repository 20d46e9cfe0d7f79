import { KtvCurrentInfoRespStatus as SongStatus } from '#proto/topic_channel/ktv_pb';
import { createRandom, type Random } from '#server/base/random';
import type { Service, Visited } from '#server/base/service';
import type { RoomGift } from '#server/gifts/giving';
import { signOf } from '#server/world/answers';
import { freshLine } from '#server/world/lines';
import { sayInRoom } from '../chat';
import { like, type Turn, turnIn } from '../media/stage';
import { leaveRoom } from '../presence';
import { type Room, roomOf } from '../rooms';
import { sayAloud } from './aloud';
import { beginExchange, type Line, shuffled } from './exchanges';
import { answer, type Ear, hear, letRead, sayAnswers } from './listening';
import { languageIn, roomFactsOf } from './roomFacts';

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
const LONGEST_PAUSE_MS = 45_000;
/** After an answer there is time to say something to it. */
const REPLY_MS = 5000;

/** What goes on between the world's people and the guests of a room. */
interface Conversation extends Ear {
  /** Nobody says anything before */
  quietUntil: number;
  coming: Line[];
  /** How much they have had to say to each other: in a long evening there are pauses */
  exchanges: number;
  welcomed: Set<bigint>;
  /** Since when each guest is heard without a pause */
  heardSince: Map<bigint, number>;
  /** Questions to a guest since one has answered */
  questions: number;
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
    partners: new Map(),
    answers: [],
    heardSince: new Map(),
    questions: 0,
  };
  all.set(roomId, begun);
  return begun;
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

const linesOf = (uid: bigint, text?: string): Line[] => (text ? [{ uid, text }] : []);

/** Somebody greets whoever has just come. */
function welcome(service: Service, random: Random, talk: Conversation, visited: Visited, room: Room, language: string) {
  const { roomId, guests, company } = visited;
  for (const uid of guests) {
    if (talk.welcomed.has(uid)) continue;
    talk.welcomed.add(uid);
    letRead(service, roomId, uid);
    if (talk.wrote.has(uid)) continue; // is answered
    // In their own room it is the guest who welcomes others.
    const came = service.database.get<{ entered_at: bigint }>(
      'SELECT entered_at FROM presence JOIN room ON room.id = room_id WHERE uid = ? AND owner_uid <> uid',
      [uid],
    );
    if (!came || service.now() - Number(came.entered_at) > NEWLY_THERE_MS) continue;
    const by = random.pick(company);
    const speech = { by, to: uid, language };
    const text = freshLine(service, random, 'welcome', speech, roomFactsOf(service, room, speech));
    if (!text) continue;
    talk.coming = [{ uid: by, text }];
    talk.partners.set(uid, { uid: by, at: service.now() });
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
    talk.coming = shuffled(random, company)
      .slice(0, 3)
      .flatMap((uid) => linesOf(uid, freshLine(service, random, 'applause', { by: uid, to: song.uid, language })));
    talk.quietUntil = 0;
  }
  if (!isGuests) return Boolean(turn && Number(turn.status) >= SongStatus.PLAYING);
  const fan = random.pick(company);
  if (random.chance(0.4)) like(service, roomId, fan, turn.uid);
  if (random.chance(0.15)) talk.coming = linesOf(fan, freshLine(service, random, 'cheers', { by: fan, to: turn.uid, language }));
  return true;
}

/** What comes next where nobody has anything to answer: a talk among themselves, or a question to a guest. */
function nextLines(service: Service, random: Random, talk: Conversation, room: Room, visited: Visited, language: string): Line[] {
  const { guests, company } = visited;
  const [guest] = guests as [bigint];
  // Two are needed for a conversation; who is alone with a guest asks, and waits for the answer. In their own room guests are asked more.
  const mayAsk = guests.length === 1 && talk.questions < MOST_QUESTIONS;
  if (mayAsk && (company.length < 2 || random.chance(guest === room.owner_uid ? 0.5 : 0.15))) {
    const by = random.pick(company);
    const question = linesOf(by, freshLine(service, random, 'asks', { by, to: guest, language }));
    if (question.length) {
      talk.questions++;
      talk.partners.set(guest, { uid: by, at: service.now() });
      return question.map((line) => ({ ...line, isQuestion: true }));
    }
  }
  if (company.length < 2) return [];
  talk.exchanges++;
  return beginExchange(service, random, room, language, visited);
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
  const hasAnswered = sayAnswers(service, talk, visited);
  const said = hear(service, talk, visited);
  if (said.length) {
    talk.questions = 0;
    talk.coming = []; // what they were talking about makes no sense after it
  }
  welcome(service, random, talk, visited, room, language);
  const isSinging = followSong(service, random, talk, visited, language);

  const talking = guests.filter((uid) => hasSpoken(service, talk, roomId, uid));
  answer(service, random, talk, room, visited, said, talking.length > 1);
  if (said.length || hasAnswered) talk.quietUntil = service.now() + REPLY_MS;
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

/** Whoever of the world gets something from a guest thanks them. */
export function thankForGift(service: Service, { sender, receivers, roomId }: RoomGift): void {
  const isOfWorld = (uid: bigint) => Boolean(service.database.get('SELECT 1 FROM world_person WHERE uid = ?', [uid]));
  const glad = receivers.find(({ uid }) => isOfWorld(uid));
  if (!glad || isOfWorld(sender)) return;
  const language = languageIn(service, roomOf(service, roomId));
  const random = createRandom(service.now() % 2 ** 31);
  const text = freshLine(service, random, 'gift', { by: glad.uid, to: sender, language }) ?? signOf(random);
  const { answers } = conversationIn(service, roomId);
  if (!answers.some(({ uid }) => uid === glad.uid)) answers.push({ uid: glad.uid, text, due: service.now() });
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
