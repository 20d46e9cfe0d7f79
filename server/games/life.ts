import type { Random } from '#server/base/random';
import type { Service, Visited } from '#server/base/service';
import { HIRED } from '#server/companions/together';
import { spokenIn } from '#server/configuration/names';
import { roomTabOf } from '#server/configuration/tabs';
import { languageIn } from '#server/room/life/roomFacts';
import { isAmongFriends } from '#server/room/life/visits';
import { isWelcome } from '#server/room/life/welcome';
import { enterRoom } from '#server/room/presence';
import { type Room, roomOf } from '#server/room/rooms';
import { moveCoins } from '#server/wallet/wallet';
import { sitDown } from '#server/world/world';
import { changeMatch, type Match, matchOf, tabsWithMatches } from './gameSets';
import { join } from './matches';
import { countMatch, isFresh } from './seasons';
import { spinWheel } from './wheel';

/** Somebody of the world for a player who waits alone: from the room, or else from outside, who speaks their language if one is free. */
function findCompany(service: Service, room: Room): bigint | undefined {
  return service.database.get<{ uid: bigint }>(
    `SELECT uid FROM world_person LEFT JOIN presence USING (uid) LEFT JOIN seat USING (uid)
     WHERE (presence.room_id = ?1 OR presence.room_id IS NULL) AND ${isWelcome('world_person.uid')}
     ORDER BY seat.room_id = ?1 DESC, presence.room_id = ?1 DESC, world_person.language = ?3 DESC, random() LIMIT 1`,
    [room.id, service.now(), spokenIn(languageIn(service, room))],
  )?.uid;
}

function joinIn(service: Service, roomId: bigint): void {
  const room = roomOf(service, roomId);
  const uid = room.password ? undefined : findCompany(service, room);
  if (!uid) return;
  enterRoom(service, room, uid);
  sitDown(service, roomId, uid);
  const isSeated = service.database.get('SELECT 1 FROM seat WHERE room_id = ? AND uid = ?', [roomId, uid]);
  if (isSeated) join(service, roomId, uid, true);
}

const WAITS_MS = 3 * 60_000;
/** Until when somebody of the world waits at a room's table, because they have said so */
const promises = new WeakMap<Service['database'], Map<bigint, number>>();

/** Who says "I'm in!" takes a place at the table where a game is played, and waits there for the others. */
export function promiseToPlay(service: Service, roomId: bigint, uid: bigint): void {
  const match = matchOf(service, roomId);
  if (!match || match.state || match.players.length >= Math.max(...match.rules.modes[match.mode]!)) return;
  sitDown(service, roomId, uid);
  if (!service.database.get('SELECT 1 FROM seat WHERE room_id = ? AND uid = ?', [roomId, uid])) return;
  join(service, roomId, uid, true);
  promises.set(service.database, (promises.get(service.database) ?? new Map()).set(roomId, service.now() + WAITS_MS));
}

/** Moves for one of the world's people; a drawer looks for a word that they can draw. */
function move(service: Service, roomId: bigint, uid: string, random: Random): void {
  changeMatch(service, roomId, (match) => {
    let { state } = match;
    for (let tries = 0; state && tries < 100; tries++) {
      const wants = match.rules.moveOf(state, uid, random);
      if (wants) state = match.rules.play(state, uid, wants, service.now());
      if (wants?.wants !== 'skip') break;
    }
    return { ...match, state };
  });
}

interface Seated {
  uid: bigint;
  is_worldly: bigint;
  /** Followed by one of the real people there, or hired */
  is_known: bigint;
}

const seatedIn = ({ database }: Service, roomId: bigint): Seated[] =>
  database.all(
    `SELECT uid, uid IN (SELECT uid FROM world_person) AS is_worldly,
       uid IN (${HIRED}) OR EXISTS (SELECT 1 FROM seat AS friend JOIN follow ON follow.uid = friend.uid AND target = seat.uid AND NOT ended
               WHERE friend.room_id = seat.room_id AND friend.uid NOT IN (SELECT uid FROM world_person)) AS is_known
     FROM seat WHERE room_id = ? AND uid IS NOT NULL`,
    [roomId],
  );

/** Friends have the game to themselves; somebody of the world whom they know takes a place that none of them wants. */
function playWithFriends(service: Service, roomId: bigint, { players, rules, mode }: Match, seated: readonly Seated[]): void {
  const plays = ({ uid }: Seated) => players.some((player) => player.uid === `${uid}`);
  const strangers = seated.filter((one) => one.is_worldly && !one.is_known && plays(one)).map(({ uid }) => `${uid}`);
  if (strangers.length) {
    changeMatch(service, roomId, (match) => ({ ...match, players: match.players.filter(({ uid }) => !strangers.includes(uid)) }));
    return;
  }
  const next = seated.find((one) => one.is_known && one.is_worldly && !plays(one));
  const areAllIn = seated.every((one) => one.is_worldly || plays(one)) && players.every(({ isReady }) => isReady);
  if (next && areAllIn && players.length < Math.max(...rules.modes[mode]!)) join(service, roomId, next.uid, true);
}

function playOn(service: Service, roomId: bigint, match: Match, random: Random): void {
  const { players, state, rules } = match;
  const seated = seatedIn(service, roomId);
  const isWorldly = ({ uid }: { uid: string }) => seated.some((one) => `${one.uid}` === uid && one.is_worldly);
  const company = players.filter(isWorldly);
  if (company.length === players.length) {
    // They play to keep somebody company, and wait for them only when they have promised it.
    const isAwaited = (promises.get(service.database)?.get(roomId) ?? 0) > service.now();
    if (players.length && !isAwaited) changeMatch(service, roomId, (match) => ({ ...match, players: [], state: undefined }));
  } else if (state) {
    for (const { uid } of company) if (rules.moveOf(state, uid, random)) move(service, roomId, uid, random);
  } else if (isWorldly(players[0]!) || company.some(({ isReady }) => !isReady)) {
    // They are ready whenever the others are, and leave the start to them.
    const others = players.filter((player) => !isWorldly(player));
    const ready = company.map((player) => ({ ...player, isReady: true }));
    changeMatch(service, roomId, (match) => ({ ...match, players: [...others, ...ready] }));
  } else if (isAmongFriends(service, roomId) || seated.filter(({ is_worldly }) => !is_worldly).length > 1) {
    playWithFriends(service, roomId, match, seated);
  } else if (players.length < 2 && players[0]!.isReady) {
    joinIn(service, roomId);
  }
}

/** The world's people play along in rooms where somebody waits for company. */
export function playAlong(service: Service, random: Random): void {
  for (const { room_id } of service.database.all<{ room_id: bigint }>("SELECT room_id FROM game_set WHERE players != '[]'")) {
    const match = matchOf(service, room_id);
    if (match) playOn(service, room_id, match, random);
  }
}

/** So many matches they have had by the time when somebody looks at a new month's list. */
const FIRST_MATCHES = 30;

/** In their own rooms they play among themselves, now and then: there is somebody to beat in the month's list. */
export function playAmongThemselves(service: Service, random: Random): void {
  for (const tabId of tabsWithMatches) {
    const matches = isFresh(service, tabId) ? FIRST_MATCHES : Number(random.chance(0.0005));
    if (!matches) continue;
    const players = service.database.all<{ uid: bigint }>(
      'SELECT uid FROM presence JOIN world_person USING (uid) JOIN room ON room.id = room_id WHERE tab_id = ? ORDER BY uid',
      [tabId],
    );
    for (let match = 0; match < matches && players.length > 1; match++) {
      const others = players.filter(() => random.chance(3 / players.length)).slice(0, 4);
      if (others.length > 1)
        countMatch(
          service,
          tabId,
          others.toSorted(() => random.next() - 0.5).map(({ uid }, index) => ({ uid: `${uid}`, order: index + 1 })),
        );
    }
  }
}

/** In rooms around a wheel the world's people turn it too, with coins of the house. */
export function spinAlong(service: Service, random: Random, { roomId, company }: Visited): void {
  if (!company.length || !roomTabOf(roomOf(service, roomId).tab_id)?.webGame) return;
  const uid = random.pick(company);
  const [bet, requestId] = [random.pick([10, 10, 50]), `${service.now()}`];
  moveCoins(service, { requestId: `treat ${uid} ${requestId}`, to: uid, amount: bet, reason: 'played along' });
  spinWheel(service, uid, { bet, requestId });
}
