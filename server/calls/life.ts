import { DAY_MS } from '#core/clock';
import type { Random } from '#server/base/random';
import type { Service } from '#server/base/service';
import { beginToFollow } from '#server/contacts/newFollowers';
import { userInfoOf } from '#server/profile/people';
import { talkIn } from '#server/world/talk';
import { type Call, otherThan } from './call';
import { answer, invite, isOfWorld } from './calls';
import { type Face, faceOf } from './face';
import { speechOf } from './speech';

const THINK_MS = 2500;
const FOLLOW_BACK_MS = 15_000;
/** Whoever wasn't followed back by then never is. */
const FORGOTTEN_MS = 3_600_000;
/** Who has just become a friend doesn't ring at once, and nobody is called by such friends more than once a day. */
const FRIENDS_FOR_MS = 180_000;
const CALLS_EVERY_MS = DAY_MS;
const PACKET_MS = 20;
const PICTURE_MS = 120;
const BLINK_EVERY = 30;
/** After such a pause it is the other's turn. */
const TURN_MS = 900;
/** Nobody likes a long silence on the phone. */
const SILENCE_MS = 9000;
const QUIETNESS = 22;
/** What apps tell each other every second: the microphone is on, and the camera too. */
const SPEAKS = Uint8Array.of(1);
const SPEAKS_AND_IS_SEEN = Uint8Array.of(3);
const TELL_EVERY = 1000 / PACKET_MS;

/** Lets the world's people take calls, and follow back who follows them: friends call each other for nothing. */
export function answerCalls(service: Service): void {
  const { database, now } = service;
  const ringing = database.all<Call>(
    'SELECT call.* FROM call JOIN world_person ON uid = callee WHERE ended_at IS NULL AND answered_at IS NULL AND invited_at < ?',
    [now() - THINK_MS],
  );
  for (const call of ringing) answer(service, call);
  const follower = database.get<{ uid: bigint; target: bigint }>(
    `SELECT follow.uid, target FROM world_person CROSS JOIN follow ON target = world_person.uid AND since BETWEEN ? AND ?
     WHERE NOT ended AND follow.uid NOT IN (SELECT uid FROM world_person)
       AND NOT EXISTS (SELECT 1 FROM follow AS back WHERE back.uid = follow.target AND back.target = follow.uid) LIMIT 1`,
    [now() - FORGOTTEN_MS, now() - FOLLOW_BACK_MS],
  );
  if (follower) beginToFollow(service, follower.target, follower.uid);
}

/**
 * Now and then one of the world's people calls a friend who has called them before, has the app open, and is in no room.
 * They don't leave a room with real people in it for that.
 */
export function callFriend(service: Service, random: Random): void {
  const { database, now } = service;
  const pairs = database.all<{ caller: bigint; callee: bigint }>(
    `SELECT world_person.uid AS caller, value AS callee
     FROM json_each(?) JOIN follow AS theirs ON theirs.uid = value AND NOT theirs.ended
       JOIN world_person ON world_person.uid = theirs.target
       JOIN follow AS back ON back.uid = theirs.target AND back.target = value AND NOT back.ended AND back.since < ?
     WHERE value NOT IN (SELECT uid FROM presence)
       AND EXISTS (SELECT 1 FROM call WHERE caller = value AND callee = world_person.uid)
       AND NOT EXISTS (SELECT 1 FROM call WHERE callee = value AND caller IN (SELECT uid FROM world_person) AND invited_at > ?)
       AND NOT EXISTS (SELECT 1 FROM call WHERE ended_at IS NULL AND (caller IN (value, world_person.uid) OR callee IN (value, world_person.uid)))
       AND NOT EXISTS (
         SELECT 1 FROM presence AS own JOIN presence AS guest USING (room_id)
         WHERE own.uid = world_person.uid AND guest.uid NOT IN (SELECT uid FROM world_person)
       ) LIMIT 12`,
    [`[${service.connected()}]`, now() - FRIENDS_FOR_MS, now() - CALLS_EVERY_MS],
  );
  if (pairs.length) invite(service, { ...random.pick(pairs), hasPictures: false, price: 0 });
}

/** One of the world's people on the phone: says something, listens, and answers when the other has finished. */
function talk(service: Service, call: Call, uid: bigint, random: Random): { end(): void } {
  const { callMedia, database, log } = service;
  const other = otherThan(call, uid);
  const { gender, country, language } = database.get<{ gender: bigint; country: string; language: string }>(
    'SELECT gender, country, world_person.language FROM profile JOIN world_person USING (uid) WHERE uid = ?',
    [uid],
  )!;
  const own = callMedia.speakAs(uid, call.id);
  const talk = talkIn(language);
  const words = [...talk.asks, ...talk.exchanges.evening.flat()];
  let face: Face | undefined;
  if (call.has_pictures)
    faceOf(String(uid), { country, gender: Number(gender) }).then(
      (drawn) => (face = drawn),
      (error) => log(`calls: nobody is seen: ${error}`),
    );

  let saying: readonly Uint8Array[] = [];
  let began = performance.now();
  let next = 0;
  let sequence = 0;
  let isAsked = false;
  let pictures = 0;
  let ticks = 0;

  /** With the first words at once, for somebody has just answered. */
  function speak(text = random.pick(words)) {
    isAsked = true;
    speechOf(text, Number(gender) === 1 ? 'low' : 'high').then(
      ({ packets }) => {
        saying = packets;
        began = performance.now();
        next = 0;
        isAsked = false;
      },
      (error) => log(`calls: "${text}" can’t be said: ${error}`),
    );
  }
  speak(random.pick(talk.hello).replaceAll('{name}', userInfoOf(service, other).nickname ?? ''));

  const voice = setInterval(() => {
    const now = performance.now();
    const since = now - began;
    if (ticks++ % TELL_EVERY === 0) own.tellBeside(call.has_pictures ? SPEAKS_AND_IS_SEEN : SPEAKS);
    for (const due = Math.min(saying.length, Math.ceil(since / PACKET_MS)); next < due; next++, sequence++)
      own.say({
        sequence: sequence & 0xffff,
        timestamp: (Math.round(began * 48) + next * 48 * PACKET_MS) >>> 0,
        quietness: QUIETNESS,
        sound: saying[next]!,
      });
    if (next < saying.length || isAsked) return;
    const quietFor = since - saying.length * PACKET_MS;
    const silence = callMedia.silenceOf(other, call.id);
    const hasHeard = silence !== undefined && silence > TURN_MS && silence < quietFor;
    if (hasHeard || quietFor > SILENCE_MS) speak();
  }, PACKET_MS);
  const picture = setInterval(() => {
    if (!face) return;
    pictures++;
    const isSpeaking = next < saying.length;
    own.show(isSpeaking ? (pictures % 3 ? face.speaks : face.wonders) : pictures % BLINK_EVERY ? face.listens : face.blinks);
  }, PICTURE_MS);
  return {
    end() {
      clearInterval(voice);
      clearInterval(picture);
      own.end();
    },
  };
}

const talks = new WeakMap<Service['callMedia'], Map<bigint, { end(): void }>>();

/** Gives a voice and a face to the world's people who are on the phone. */
export function talkOnPhone(service: Service, random: Random): void {
  const running = talks.get(service.callMedia) ?? new Map<bigint, { end(): void }>();
  talks.set(service.callMedia, running);
  const calls = service.database.all<Call>('SELECT * FROM call WHERE answered_at IS NOT NULL AND ended_at IS NULL');
  for (const [id, one] of running) {
    if (calls.some((call) => call.id === id)) continue;
    one.end();
    running.delete(id);
  }
  for (const call of calls) {
    const uid = [call.callee, call.caller].find((person) => isOfWorld(service, person));
    if (uid && !running.has(call.id)) running.set(call.id, talk(service, call, uid, random));
  }
}
