/*
 * Fills an empty database with people, rooms and all that links them, in one transaction. People
 * come first, since the later steps refer to their uids, either through the list that movePeopleIn
 * returns or through uidAt and uidCalled. Tags are chosen before companions are hired and teams
 * are looked for, as both read person_tags, and praise needs the orders that hiring leaves behind.
 * Several steps share one seeded generator, so an added or moved draw changes what all later ones
 * get.
 */
import { DAY_MS } from '#core/clock';
import { createPerson } from '#server/account/accounts';
import { createRandom, type Random } from '#server/base/random';
import type { Service } from '#server/base/service';
import { rememberGames } from '#server/championship/life';
import { secondaryTabSetsOf } from '#server/configuration/secondaryTabs';
import { roomTabOf, roomTabs } from '#server/configuration/tabs';
import { setFollow } from '#server/contacts/follows';
import { collections, tagId } from '#server/profile/tagCollections';
import { saveTags } from '#server/profile/tags';
import { createRoom } from '#server/room/rooms';
import { postWanted } from '#server/teams/wall';
import { hireCompanions, praiseCompanions } from './companions';
import { chooseTags } from './gameCards';
import { hangGifts } from './giftWalls';
import { formGroups } from './groups';
import { everybody, people, uidAt, uidCalled } from './people';
import { wanted } from './posts';
import { rooms } from './rooms';
import { giveAlbums, giveStandings } from './standings';
import { writePosts } from './writing';

/**
 * A large world has 500 rooms and 500 * 4 = 2000 people; otherwise the lists decide both numbers.
 */
const LARGE_ROOMS = 500;
const PEOPLE_FOR_EACH_ROOM = 4;

/** A choice from each of the sets that a room of the game can be narrowed down to: what its name promises, or any. */
const choicesFor = (random: Random, tabId: number, plays: readonly string[] = []): number[] =>
  secondaryTabSetsOf(roomTabOf(tabId)!).map(({ secondaryTabList = [] }) => {
    // Drawn even if a name in plays matches, so that editing plays doesn't shift the draws that
    // follow.
    const any = random.pick(secondaryTabList);
    return (secondaryTabList.find(({ name = '' }) => plays.includes(name)) ?? any).secondaryTabId!;
  });

/** Makes the people and rooms of a new data folder. */
export function seedWorld(service: Service, isLarge: boolean): void {
  const { database } = service;
  // A single person of the world is enough to skip everything, which is why the steps below share
  // a transaction: a half-made world would otherwise count as finished.
  if (database.get('SELECT 1 FROM world_person')) return;
  const random = createRandom(1);
  database.transaction(() => {
    const roomCount = isLarge ? LARGE_ROOMS : rooms.length;
    const uids = movePeopleIn(service, random, isLarge ? roomCount * PEOPLE_FOR_EACH_ROOM : everybody.length);
    openRooms(service, random, roomCount);
    giveStandings(service, uids);
    hangGifts(service, uids);
    giveAlbums(service, uids);
    describePeople(service, uids);
    makeFriends(service, random, uids);
    chooseTags(service, uids);
    writePosts(service, random);
    hireCompanions(service);
    praiseCompanions(service);
    lookForTeams(service);
    // Every second one, at places 1, 3, 5 and so on; the slice keeps out whoever comes after the
    // length of people, such as numbered copies.
    const players = uids.slice(0, people.length).filter((_, place) => place % 2);
    rememberGames(service, createRandom(6), players);
    formGroups(service, random);
  });
}

/** In a large world the same people come several times, numbered. */
function movePeopleIn(service: Service, random: Random, count: number): bigint[] {
  return Array.from({ length: count }, (_, place) => {
    const [nickname, country, gender, born, language, signature] = everybody[place % everybody.length]!;
    // With 100 people in the list, place 250 is in round 2 and gets the nickname of place 50 with
    // a 3 behind it; round 0 keeps the bare nickname.
    const round = Math.floor(place / everybody.length);
    // Days of birth stop at 28, so that they exist in every month. Accounts are 8 to 907 days old.
    const uid = createPerson(service, {
      uid: uidAt(place),
      nickname: round ? `${nickname} ${round + 1}` : nickname,
      gender: gender === 'm' ? 1 : 2,
      birthday: `${born}-${String(1 + random.below(12)).padStart(2, '0')}-${String(1 + random.below(28)).padStart(2, '0')}`,
      country,
      language,
      signature,
      createdAt: service.now() - (8 + random.below(900)) * DAY_MS, // nobody of them is new
    });
    // The check at the start of seedWorld looks at this table, and other steps use it to tell the
    // world's people from real ones.
    service.database.run('INSERT INTO world_person VALUES (?, ?)', [uid, language]);
    return uid;
  });
}

/** The rooms of the list, and in a large world more, of all kinds. */
function openRooms(service: Service, random: Random, count: number): void {
  for (let place = 0; place < count; place++) {
    const [owner, tabId, name, slogan, picture, plays] = rooms[place % rooms.length]!;
    const isListed = place < rooms.length;
    // Owners of listed rooms must be in people, or findIndex gives -1. Each further room belongs
    // to somebody of a later round: with 100 in everybody, room 60 goes to place 160. That place
    // must be below the number of people made.
    const ownerPlace = isListed ? people.findIndex(([nickname]) => nickname === owner) : everybody.length + place;
    const tab = roomTabs[place % roomTabs.length]!;
    const kind = isListed ? { tabId, name, slogan, picture, welcome: slogan } : { tabId: tab.id, name: random.pick(tab.roomNames) };
    createRoom(service, {
      seatCount: cosySeats(kind.tabId),
      ownerUid: uidAt(ownerPlace),
      country: everybody[ownerPlace % everybody.length]![1],
      secondaryTabIds: choicesFor(random, kind.tabId, isListed ? plays : []),
      ...kind,
    });
  }
}

/** A room looks lively when most of its seats are taken. */
function cosySeats(tabId: number): number {
  const seats = roomTabOf(tabId)!.seats;
  // The smallest size with at least 5 seats, or the only one there is: 2, 5 and 9 give 5, a lone 2
  // gives 2. A tab with several sizes needs one of 5 or more, since Math.min of nothing is
  // Infinity.
  return Math.min(...seats.filter((count) => count >= 5 || seats.length === 1));
}

/**
 * Everybody draws 2 to 7 others to follow, and about half of these follow back. Drawing oneself
 * uses up a turn, so some end up with fewer.
 */
function makeFriends(service: Service, random: Random, uids: readonly bigint[]) {
  for (const uid of uids) {
    for (let count = 2 + random.below(6); count > 0; count--) {
      const other = random.pick(uids);
      if (other === uid) continue;
      setFollow(service, uid, other);
      if (random.chance(0.5)) setFollow(service, other, uid);
    }
  }
}

/** Two in three people tell what they are like, what they like, and whom they want to meet. */
function describePeople(service: Service, uids: readonly bigint[]) {
  // A generator of its own keeps these draws from shifting those of friends, posts and groups.
  const random = createRandom(8);
  const personality = collections.find(({ id }) => id === 'personality')!;
  for (const uid of uids) {
    if (random.chance(0.35)) continue;
    const chosen = personality.questions.map((question) => {
      // One to three picks, but no more than the question allows, and a single one where it sets
      // no limit: a draw of 3 with most at 2 gives 2.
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

function lookForTeams(service: Service) {
  wanted.forEach(([name, collection, content], index) => {
    const uid = uidCalled(name);
    const known = service.database.get('SELECT 1 FROM person_tags WHERE uid = ? AND collection = ?', [uid, collection]);
    // Whoever looks for a team has to have the game among their tags; saving only where it is
    // absent keeps answers that are already there.
    if (!known) saveTags(service, uid, collection, {});
    // Posts lie 17 minutes apart with the first of the list as the newest: the third is 51 minutes
    // old.
    postWanted(service, { uid, collection, content, at: service.now() - (index + 1) * 17 * 60_000 });
  });
}
