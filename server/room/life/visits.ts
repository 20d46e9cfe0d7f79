import { ChannelType } from '#proto/core/enums_pb';
import { limitPerService } from '#server/base/limits';
import type { Random } from '#server/base/random';
import type { Service, Visited } from '#server/base/service';
import { HIRED } from '#server/companions/together';
import { spokenIn } from '#server/configuration/names';
import { followersHere, follows, isBlockBetween } from '#server/contacts/follows';
import { isMatch } from '#server/home/quickMatch';
import { giveGift, SMALL_GIFT } from '#server/world/gifts';
import { freshLine } from '#server/world/lines';
import { sitDown, worldRooms } from '#server/world/world';
import { sayInRoom } from '../chat';
import { enterRoom, leaveRoom } from '../presence';
import { type Room, roomOf } from '../rooms';
import { languageIn } from './roomFacts';

/** A guest is alone for a moment first; then one comes, and later another one. */
const FIRST_MS = 10_000;
const NEXT_MS = 30_000;
/** So many keep one person company, and so many come when the room is shown to everybody. */
const COMPANY = 2;
const COMPANY_WHEN_SHOWN = 4;
/** Who has called friends, or has some who are here, waits for them first, and for nobody else. */
const CALLED_MS = 3 * 60_000;
/** Friends who have found each other have the room to themselves soon after. */
const LEAVE_MS = 8000;
/** Who has said goodbye doesn't come in again at once. */
const AWAY_MS = 20 * 60_000;
/** A room where one after the other says goodbye looks as if something were wrong with who has just come. */
const goodbyes = limitPerService(1, 8);
/** More than that no room of the world grows by itself. */
const MOST_PEOPLE = 9n;

/** In rooms of this kind people want to meet somebody whom they don't know. */
const FOR_NEW_FRIENDS = 102;

/** So many think about a visit before somebody comes. */
const ASKED = 20;

/** Somebody of the world who would like to come: speaks the language, has no room of their own, is welcome there, and has a rank that is wanted. */
function findVisitor(service: Service, room: Room, guests: readonly bigint[], language: string): bigint | undefined {
  const { id, owner_uid, tab_id } = room;
  const candidates = service.database.all<{ uid: bigint }>(
    `SELECT uid FROM world_person LEFT JOIN presence USING (uid) LEFT JOIN song_wish USING (uid)
     WHERE uid NOT IN (SELECT owner_uid FROM room) AND song_wish.uid IS NULL
       AND uid NOT IN (SELECT uid FROM room_ban WHERE room_ban.room_id = ?1 AND until > ?3)
       AND uid NOT IN (SELECT uid FROM room_visit WHERE room_visit.room_id = ?1 AND visited_at > ?6)
       AND NOT EXISTS (SELECT 1 FROM presence AS guest WHERE guest.room_id = presence.room_id AND guest.uid NOT IN (SELECT uid FROM world_person))
     ORDER BY world_person.language = ?2 DESC, ?4 AND EXISTS (SELECT 1 FROM follow WHERE follow.uid = ?5 AND target = world_person.uid),
       presence.room_id IS NULL DESC, random() LIMIT ${ASKED}`,
    [id, spokenIn(language), service.now(), Number(tab_id) === FOR_NEW_FRIENDS ? 1 : 0, owner_uid, service.now() - AWAY_MS],
  );
  const isWelcome = (uid: bigint) => [owner_uid, ...guests].every((other) => !isBlockBetween(service, other, uid));
  return candidates.find(({ uid }) => isWelcome(uid) && isMatch(service, uid, room))?.uid;
}

/** Whether somebody of the world follows an invitation: not when others would miss them where they are. */
export function wantsToCome({ database }: Service, random: Random, uid: bigint): boolean {
  const isNeeded = database.get(
    `SELECT 1 FROM room WHERE owner_uid = ?1 UNION SELECT 1 FROM song_wish WHERE uid = ?1
     UNION SELECT 1 FROM presence JOIN presence AS guest USING (room_id)
       WHERE presence.uid = ?1 AND guest.uid NOT IN (SELECT uid FROM world_person)`,
    [uid],
  );
  return !isNeeded && random.chance(0.85);
}

/** Brings somebody of the world into a guest's room: they say hello, sit down where there is place, and may have brought something small. */
export function visit(service: Service, random: Random, room: Room, uid: bigint, host: bigint): void {
  enterRoom(service, room, uid);
  const text = freshLine(service, random, host === room.owner_uid ? 'comes' : 'hello', {
    by: uid,
    to: host,
    language: languageIn(service, room),
  });
  if (text) sayInRoom(service, room.id, uid, { content: { case: 'text', value: { message: text } } });
  sitDown(service, room.id, uid);
  if (random.chance(0.3)) giveGift(service, random, room.id, uid, SMALL_GIFT);
}

const called = new WeakMap<Service['database'], Map<bigint, number>>();

/** Somebody has called others into this room, or taken its link to do so. */
export function expectFriends({ database, now }: Service, roomId: bigint): void {
  called.set(database, (called.get(database) ?? new Map()).set(roomId, now()));
}

const isShownToAll = ({ database, now }: Service, roomId: bigint): boolean =>
  database.get('SELECT 1 FROM room_publication WHERE room_id = ? AND until > ?', [roomId, now()]) !== undefined;

/** Whether friends have met in a room of theirs, which they don't show to everybody. */
export const isAmongFriends = (service: Service, roomId: bigint): boolean =>
  !isShownToAll(service, roomId) &&
  service.database.get<{ guests: bigint }>(
    `SELECT count(*) AS guests FROM presence JOIN room ON room.id = room_id
     WHERE room_id = ? AND uid NOT IN (SELECT uid FROM world_person) AND owner_uid NOT IN (SELECT uid FROM world_person)`,
    [roomId],
  )!.guests > 1n;

/** The world's people whom no guest follows, where friends are among themselves. */
export const strangersIn = (service: Service, roomId: bigint): bigint[] =>
  isAmongFriends(service, roomId)
    ? service.database
        .all<{ uid: bigint }>(
          `SELECT uid FROM presence JOIN world_person USING (uid)
           WHERE room_id = ? AND uid NOT IN (${HIRED}) AND NOT EXISTS (SELECT 1 FROM presence AS guest JOIN follow ON follow.uid = guest.uid
                                             WHERE guest.room_id = presence.room_id AND target = presence.uid AND NOT ended
                                               AND guest.uid NOT IN (SELECT uid FROM world_person))`,
          [roomId],
        )
        .map(({ uid }) => uid)
    : [];

/** Leaves after a goodbye. When they were here last keeps them from coming in again at once. */
function goHome(service: Service, uid: bigint, roomId: bigint): void {
  leaveRoom(service, uid);
  service.database.run('UPDATE room_visit SET visited_at = ? WHERE uid = ? AND room_id = ?', [service.now(), uid, roomId]);
}

/** Whoever opens a room of their own isn't alone for long; and is left to their friends as soon as these have come. */
export function keepCompany(service: Service, random: Random, { roomId, guests, company, strangers }: Visited): void {
  const { database, now } = service;
  const room = roomOf(service, roomId);
  const isPersonal = Number(room.type) === ChannelType.PERSONAL;
  if (!isPersonal || database.get('SELECT 1 FROM world_person WHERE uid = ?', [room.owner_uid])) return;
  const came = database.all<{ uid: bigint; entered_at: bigint }>(
    'SELECT uid, entered_at FROM presence WHERE room_id = ? ORDER BY entered_at',
    [roomId],
  );
  const real = came.filter(({ uid }) => guests.includes(uid));
  const since = (at: bigint | undefined) => now() - Number(at ?? now());

  const [stranger] = strangers;
  if (stranger) {
    if (since(real[1]?.entered_at) < LEAVE_MS || !random.chance(0.4)) return;
    const text = freshLine(service, random, 'leaves', { by: stranger, to: guests[0]!, language: languageIn(service, room) });
    if (text) sayInRoom(service, roomId, stranger, { content: { case: 'text', value: { message: text } } });
    goHome(service, stranger, roomId);
    return;
  }
  if (room.password) return; // nobody else comes in
  const isShown = isShownToAll(service, roomId);
  const [{ uid: host, entered_at }] = real as [(typeof real)[number]];
  const hasFriends = followersHere(service, host).some((uid) => follows(service, host, uid));
  const waitsSince = called.get(database)?.get(roomId) ?? (hasFriends ? entered_at : 0n);
  if (!isShown && (guests.length > 1 || since(BigInt(waitsSince)) < CALLED_MS)) return;
  const latest = came.at(-1)!;
  const isAlone = !company.length;
  if (company.length >= (isShown ? COMPANY_WHEN_SHOWN : COMPANY)) return;
  if (since(latest.entered_at) < (isAlone ? FIRST_MS : NEXT_MS) || !random.chance(0.5)) return;
  const visitor = findVisitor(service, room, guests, languageIn(service, room));
  if (visitor) visit(service, random, room, visitor, host);
}

/** In rooms of the world people come and go also while guests are there: one sits down, brings something, leaves, or is new. */
export function comeAndGo(service: Service, random: Random, { roomId, guests, company }: Visited): void {
  const room = company.length && worldRooms(service).find(({ id }) => id === roomId);
  if (!room) return;
  const uid = random.pick(company);
  const isBusy =
    uid === room.owner_uid || service.database.get(`SELECT 1 FROM song_wish WHERE uid = ?1 UNION SELECT 1 WHERE ?1 IN (${HIRED})`, [uid]);
  if (random.chance(0.3)) {
    giveGift(service, random, roomId, uid);
  } else if (room.people < room.wanted || random.chance(0.3)) {
    const visitor = findVisitor(service, room, [], room.language);
    if (!visitor || room.people >= MOST_PEOPLE) return;
    enterRoom(service, room, visitor);
    sitDown(service, roomId, visitor);
  } else if (!service.database.get('SELECT 1 FROM seat WHERE uid = ?', [uid])) {
    sitDown(service, roomId, uid);
  } else if (!isBusy && room.people > room.wanted && goodbyes(service).takes(`${roomId}`)) {
    const text = freshLine(service, random, 'leaves', { by: uid, to: guests[0]!, language: room.language });
    if (text) sayInRoom(service, roomId, uid, { content: { case: 'text', value: { message: text } } });
    goHome(service, uid, roomId);
  }
}
