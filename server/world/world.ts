import { ConnectError } from '@connectrpc/connect';
import { MicMode } from '#proto/core/enums_pb';
import { BattleType, MlbbSeason } from '#proto/core/tags/mlbb_pb';
import { OrderState } from '#proto/gameaccompany/order_pb';
import { createPerson } from '#server/account/accounts';
import { rememberGames } from '#server/championship/life';
import { secondaryTabSetsOf } from '#server/configuration/secondaryTabs';
import { roomTabOf, roomTabs } from '#server/configuration/tabs';
import { setFollow } from '#server/contacts/follows';
import type { Tables } from '#server/database';
import { agencies } from '#server/home/agencies';
import { powerOf, saveRecord } from '#server/profile/gameRecords';
import { heroes } from '#server/profile/heroes';
import { userInfoOf } from '#server/profile/people';
import { collections, gameOf, tagId } from '#server/profile/tagCollections';
import { saveTags, standingOf } from '#server/profile/tags';
import { phraseIds } from '#server/room/praise';
import { emptyRooms, enterRoom } from '#server/room/presence';
import { createRoom, type Room, roomOf } from '#server/room/rooms';
import { takeSeat } from '#server/room/seats';
import type { Service } from '#server/service';
import { postWanted } from '#server/teams/wall';
import { formGroups } from './groups';
import { type PersonLine, passersBy, people } from './people';
import { wanted } from './posts';
import { createRandom, type Random } from './random';
import { activities, rooms } from './rooms';
import { giveAlbums, giveStandings } from './standings';
import { talkIn } from './talk';
import { writePosts } from './writing';

export const worldTables: Tables = {
  area: 'world',
  steps: { 1: 'CREATE TABLE world_person (uid INTEGER PRIMARY KEY REFERENCES account, language TEXT NOT NULL) STRICT' },
};

const FIRST_UID = 100_001n;
const DAY = 86_400_000;
const LARGE_ROOMS = 500;
const PEOPLE_FOR_EACH_ROOM = 4;

const everybody: readonly PersonLine[] = [
  ...people,
  ...passersBy.flatMap(([country, women, men]) => {
    const language = people.find((person) => person[1] === country)?.[4] ?? 'en';
    const lineOf =
      (gender: 'f' | 'm') =>
      (name: string, index: number): PersonLine => [name, country, gender, 1994 + (index % 9), language, ''];
    return [...women.map(lineOf('f')), ...men.map(lineOf('m'))];
  }),
];

/** A choice from each of the sets that a room of the game can be narrowed down to: what its name promises, or any. */
const choicesFor = (random: Random, tabId: number, plays: readonly string[] = []): number[] =>
  secondaryTabSetsOf(roomTabOf(tabId)!).map(({ secondaryTabList = [] }) => {
    const any = random.pick(secondaryTabList);
    return (secondaryTabList.find(({ name = '' }) => plays.includes(name)) ?? any).secondaryTabId!;
  });

/** Makes the people and rooms of a new data folder. */
export function seedWorld(service: Service, large: boolean): void {
  const { database, now } = service;
  if (database.get('SELECT 1 FROM world_person')) return;
  const random = createRandom(1);

  database.transaction(() => {
    const roomCount = large ? LARGE_ROOMS : rooms.length;
    const peopleCount = large ? roomCount * PEOPLE_FOR_EACH_ROOM : everybody.length;
    for (let i = 0; i < peopleCount; i++) {
      const [nickname, country, gender, born, language, signature] = everybody[i % everybody.length]!;
      const round = Math.floor(i / everybody.length);
      const uid = createPerson(service, {
        uid: FIRST_UID + BigInt(i),
        nickname: round ? `${nickname} ${round + 1}` : nickname,
        gender: gender === 'm' ? 1 : 2,
        birthday: `${born}-${String(1 + random.below(12)).padStart(2, '0')}-${String(1 + random.below(28)).padStart(2, '0')}`,
        country,
        language,
        signature,
        createdAt: now() - (3 + random.below(900)) * DAY,
      });
      database.run('INSERT INTO world_person VALUES (?, ?)', [uid, language]);
    }

    for (let i = 0; i < roomCount; i++) {
      const [owner, tabId, name, slogan, picture, plays] = rooms[i % rooms.length]!;
      const index = i < rooms.length ? people.findIndex(([nickname]) => nickname === owner) : everybody.length + i;
      const tab = roomTabs[i % roomTabs.length]!;
      const kind =
        i < rooms.length ? { tabId, name, slogan, picture, welcome: slogan } : { tabId: tab.id, name: random.pick(tab.roomNames) };
      createRoom(service, {
        seatCount: cosySeats(kind.tabId),
        ownerUid: FIRST_UID + BigInt(index),
        country: everybody[index % everybody.length]![1],
        secondaryTabIds: choicesFor(random, kind.tabId, i < rooms.length ? plays : []),
        ...kind,
      });
    }
    const uids = Array.from({ length: peopleCount }, (_, i) => FIRST_UID + BigInt(i));
    giveStandings(service, uids);
    giveAlbums(service, uids);
    describePeople(service, uids);
    makeFriends(service, random, peopleCount);
    chooseTags(service, peopleCount);
    writePosts(service, random);
    hireCompanions(service);
    praiseCompanions(service);
    lookForTeams(service);
    rememberGames(
      service,
      createRandom(6),
      people.filter((_, index) => index % 2).map((_, index) => FIRST_UID + BigInt(index * 2 + 1)),
    );
    formGroups(service, random, (name) => FIRST_UID + BigInt(people.findIndex(([nickname]) => nickname === name)));
  });
}

/** A room looks lively when most of its seats are taken. */
function cosySeats(tabId: number): number {
  const seats = roomTabOf(tabId)!.seats;
  return Math.min(...seats.filter((count) => count >= 5 || seats.length === 1));
}

function makeFriends(service: Service, random: Random, peopleCount: number) {
  for (let i = 0; i < peopleCount; i++) {
    for (let j = 2 + random.below(6); j > 0; j--) {
      const other = random.below(peopleCount);
      if (other === i) continue;
      setFollow(service, FIRST_UID + BigInt(i), FIRST_UID + BigInt(other));
      if (random.chance(0.5)) setFollow(service, FIRST_UID + BigInt(other), FIRST_UID + BigInt(i));
    }
  }
}

const games = collections.filter(({ tabId }) => tabId);
const RANKED_GAME = 'mobile_legends';

/** Two heroes of the role that somebody plays */
function favouritesOf(role: string, uid: bigint): string[] {
  const able = heroes.filter((hero) => tagId({ id: 'role' }, hero.role) === role);
  return [0, 1].map((more) => tagId({ id: 'hero' }, able[(Number(uid) + more) % able.length]!.name));
}

/** Lets somebody of the world say how they play a game. */
function writeCard(service: Service, random: Random, uid: bigint, game: (typeof games)[number]) {
  const { nickname = '' } = userInfoOf(service, uid);
  const chosen = game.questions.map((question) => {
    if (question.tags) return [question.id, [tagId(question, random.pick(question.tags))]];
    return [question.id, [question.id === 'game_nickname' ? nickname : `${104_729_000n + (uid - FIRST_UID) * 7919n}`]];
  });
  const answers = Object.fromEntries(chosen);
  if (answers.hero) answers.hero = favouritesOf(answers.role?.[0] ?? '', uid);
  saveTags(service, uid, game.id, answers);
  if (game.id === RANKED_GAME) writeRecord(service, uid);
}

/** Two in three people tell what they are like, what they like, and whom they want to meet. */
function describePeople(service: Service, uids: readonly bigint[]) {
  const random = createRandom(8);
  const personality = collections.find(({ id }) => id === 'personality')!;
  for (const uid of uids) {
    if (random.chance(0.35)) continue;
    const chosen = personality.questions.map((question) => {
      const picks = Array.from({ length: Math.min(question.most ?? 1, 1 + random.below(3)) }, () =>
        tagId(question, random.pick(question.tags!)),
      );
      return [question.id, picks];
    });
    saveTags(service, uid, personality.id, Object.fromEntries(chosen));
    if (random.chance(0.6))
      saveTags(service, uid, 'user_other', {
        user_game_time: [random.pick(['afternoon', 'evening', 'night'])].map((time) => `user_game_time_${time}`),
      });
  }
}

/** Who stands higher has also played more. */
function writeRecord(service: Service, uid: bigint) {
  const random = createRandom(Number(uid) * 31);
  const matches = (standingOf(service, uid).place + 1) * 180 + random.below(300);
  const some = (share: number) => Math.floor(matches * share * (0.5 + random.next()));
  const played = { matches, winRate: 45 + random.below(22), mvp: some(0.15) };
  saveRecord(service, uid, RANKED_GAME, {
    ...played,
    power: powerOf(played),
    legendary: some(0.06),
    savage: some(0.004),
    maniac: some(0.02),
    tripleKill: some(0.05),
    season: MlbbSeason.MLBB_SEASON_ALL,
    battleType: BattleType.BATTLE_TYPE_RANK,
    highestKill: 12 + random.below(16),
    highestAssist: 15 + random.below(18),
    longestWinStreak: 4 + random.below(12),
  });
}

/** Most people play a game or two. */
function chooseTags(service: Service, peopleCount: number) {
  const random = createRandom(2);
  for (let i = 0; i < peopleCount; i++) {
    for (const game of new Set([random.chance(0.6) ? games[0]! : random.pick(games), random.pick(games)])) {
      writeCard(service, random, FIRST_UID + BigInt(i), game);
    }
  }
}

/** Whoever sits with players plays the game as well. */
function joinGame(service: Service, room: Room, uid: bigint) {
  const game = games.find(({ id }) => id === gameOf(room));
  const known = game && service.database.get('SELECT 1 FROM person_tags WHERE uid = ? AND collection = ?', [uid, game.id]);
  if (game && !known) writeCard(service, createRandom(Number(uid)), uid, game);
}

/** Some companions also listen, or keep somebody company. */
function offerCompany({ database }: Service, uid: bigint) {
  const random = createRandom(Number(uid));
  for (const collection of ['chat', 'lover'] as const) {
    if (random.chance(0.5)) {
      const [price, introduction] = [40 + 10 * random.below(8), random.pick(companyWords[collection])];
      database.run('INSERT INTO companion_skill (uid, collection, price, introduction, place) VALUES (?, ?, ?, ?, 9)', [
        uid,
        collection,
        price,
        introduction,
      ]);
    }
  }
}
const companyWords = {
  chat: ['I have time, and I like to listen.', 'Tell me how your day was, all of it.', 'Nothing you say goes any further.'],
  lover: ['Good morning and good night, every day.', 'I remember what you like.', 'Let us watch a film together tonight.'],
};

/** Every sixth person can be hired for the games that they play, and some have been. */
function hireCompanions(service: Service) {
  const { database, now } = service;
  const random = createRandom(3);
  for (let i = 1; i < people.length; i += 6) {
    const uid = FIRST_UID + BigInt(i);
    database.run('INSERT INTO agency_member VALUES (?, ?)', [uid, random.pick(agencies).id]);
    for (const { collection } of database.all<{ collection: string }>('SELECT collection FROM person_tags WHERE uid = ?', [uid])) {
      if (!games.some(({ id }) => id === collection)) continue;
      const price = 60 + 10 * random.below(12);
      const discount = random.chance(0.3) ? 80 : 100;
      const buyN = random.chance(0.4) ? 3 : 0;
      const winRank = collection === 'mobile_legends' && random.chance(0.5) ? 'rank_epic' : '';
      database.run(
        'INSERT INTO companion_skill (uid, collection, price, discount, introduction, buy_n, win_rank) VALUES (?, ?, ?, ?, ?, ?, ?)',
        [uid, collection, price, discount, people[i]![5], buyN, winRank],
      );
      for (let orders = random.below(6); orders > 0; orders--) {
        const who = random.below(people.length);
        if (who === i) continue;
        const at = now() - (1 + random.below(60)) * DAY;
        database.run(
          `INSERT INTO companion_order (uid, companion_uid, collection, price, discount, times, total, state, created_at, paid_at,
             accepted_at, served_at, ended_at, score_skill, score_attitude, evaluation, evaluated_at)
           VALUES (?1, ?2, ?3, ?4, 100, 1, ?4, ?5, ?6, ?6, ?6, ?6, ?6, ?7, ?8, ?9, ?6)`,
          [
            FIRST_UID + BigInt(who),
            uid,
            collection,
            price,
            OrderState.FINISHED_BY_USER,
            at,
            6 + random.below(5),
            7 + random.below(4),
            random.pick([...talkIn(people[who]![4]).content, '']), // in their own language
          ],
        );
      }
    }
    offerCompany(service, uid);
  }
}

/** Whoever has played with a companion says what was good about it. */
function praiseCompanions({ database }: Service) {
  const random = createRandom(5);
  const played = database.all<{ uid: bigint; companion_uid: bigint; collection: string; ended_at: bigint }>(
    'SELECT uid, companion_uid, collection, ended_at FROM companion_order ORDER BY id',
  );
  for (const { uid, companion_uid, collection, ended_at } of played) {
    const chosen = new Set(Array.from({ length: 3 }, () => random.pick(phraseIds)));
    database.run('INSERT INTO praise (uid, by_uid, at, phrases, game) VALUES (?, ?, ?, ?, ?)', [
      companion_uid,
      uid,
      ended_at,
      JSON.stringify([...chosen]),
      collection,
    ]);
  }
}

function lookForTeams(service: Service) {
  wanted.forEach(([name, collection, content], index) => {
    const uid = FIRST_UID + BigInt(people.findIndex(([nickname]) => nickname === name));
    const known = service.database.get('SELECT 1 FROM person_tags WHERE uid = ? AND collection = ?', [uid, collection]);
    if (!known) saveTags(service, uid, collection, {});
    postWanted(service, { uid, collection, content, at: service.now() - (index + 1) * 17 * 60_000 });
  });
}

/** A room of the world with how many are there, and how many should be. */
export interface WorldRoom extends Room {
  language: string;
  people: bigint;
  wanted: bigint;
}

const FULL = 7n;

/** The one that home shows first is to be the liveliest. */
export const worldRooms = ({ database }: Service): WorldRoom[] =>
  database.all<WorldRoom>(
    `SELECT room.*, language, (SELECT count(*) FROM presence WHERE room_id = room.id) AS people,
       iif(id IN (SELECT room_id FROM room_activity), 6, 3) AS wanted
     FROM room JOIN world_person ON owner_uid = uid ORDER BY id`,
  );

/** Where somebody of the world goes: to their own language as a rule, and to the fewest people there. */
export function roomFor(random: Random, rooms: readonly WorldRoom[], language: string): WorldRoom {
  const open = rooms.filter(({ people }) => people < FULL);
  const near = open.filter((room) => room.language === language);
  const short = open.filter(({ people, wanted }) => people < wanted);
  const choice = [random.chance(0.3) ? short : near, near, open, rooms].find(({ length }) => length)!;
  const missing = ({ people, wanted }: WorldRoom) => Number(wanted - people);
  const most = Math.max(...choice.map(missing));
  return random.pick(choice.filter((room) => missing(room) === most));
}

/** Tells what is on tonight, also in a world that was made when there was less. */
function announceActivities({ database }: Service): void {
  for (const [host, theme, time, colours] of activities)
    database.run(
      `INSERT OR IGNORE INTO room_activity SELECT room.id, ?2, ?3, ?4 FROM room
         JOIN profile ON profile.uid = owner_uid JOIN world_person ON world_person.uid = owner_uid
       WHERE nickname = ?1 ORDER BY room.id LIMIT 1`,
      [host, theme, time, JSON.stringify(colours)],
    );
}

/** Nobody is in a room when the service starts: this brings the world's people back. */
export function fillRooms(service: Service): void {
  const { database } = service;
  const random = createRandom(2);
  database.transaction(() => {
    emptyRooms(service);
    announceActivities(service);
    const rooms = worldRooms(service);
    const comeIn = (room: WorldRoom, uid: bigint) => {
      enterRoom(service, room, uid);
      room.people++;
    };
    for (const room of rooms) {
      comeIn(room, room.owner_uid);
      sitDown(service, room.id, room.owner_uid);
    }
    const others = database.all<{ uid: bigint; language: string }>(
      'SELECT uid, language FROM world_person WHERE uid NOT IN (SELECT owner_uid FROM room) ORDER BY uid',
    );
    for (const { uid, language } of others) {
      if (random.chance(0.1)) continue;
      const room = roomFor(random, rooms, language);
      comeIn(room, uid);
      if (random.chance(0.9)) sitDown(service, room.id, uid);
    }
  });
}

/** Takes a free seat if there is one. Where seats are given, the owner gives it; where people sing, only who sings sits. */
export function sitDown(service: Service, roomId: bigint, uid: bigint): void {
  try {
    const room = roomOf(service, roomId);
    const { owner_uid, mic_mode } = room;
    if (Number(mic_mode) === MicMode.KTV_MODE) return;
    joinGame(service, room, uid);
    takeSeat(service, roomId, uid, Number(mic_mode) === MicMode.LOBBY_MODE ? { byUid: owner_uid } : {});
  } catch (error) {
    if (!(error instanceof ConnectError)) throw error;
  }
}
