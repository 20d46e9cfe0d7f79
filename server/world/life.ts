import { answerCalls, talkOnPhone } from '#server/calls/life';
import { recommendCalls } from '#server/calls/recommendations';
import { formChampionTeams } from '#server/championship/life';
import { answerLetter, sendNewcomer } from '#server/chat/life';
import { answerOrders, waitForCustomers } from '#server/companions/life';
import { playAlong } from '#server/games/life';
import { answerApplicants, joinGroupsOfOthers, talkInGroups } from '#server/groups/life';
import { reactToPosts } from '#server/posts/life';
import { lookAtPeople } from '#server/profile/visits';
import { sayInRoom } from '#server/room/chat';
import { showFilms } from '#server/room/media/films';
import { singInTurn } from '#server/room/media/singers';
import { shareLuckyBags } from '#server/room/packetLife';
import { enterRoom, leaveRoom } from '#server/room/presence';
import { leaveSeat } from '#server/room/seats';
import { joinTeams, praiseTeammates } from '#server/room/teamLife';
import type { Duty, Service } from '#server/service';
import { playContests } from './contests';
import { giveGift } from './gifts';
import { lines } from './lines';
import { createRandom } from './random';
import { roomFor, sitDown, worldRooms } from './world';

const MOMENT_MS = 2500;

interface Person {
  uid: bigint;
  language: string;
  room_id: bigint | null;
  seat: bigint | null;
}

/** Lets one of the world's people do something: come, go, sit down, stand up, say a line or give something. */
export function liveMoment(service: Service, random = createRandom(Math.floor(Math.random() * 2 ** 31))): void {
  const { database } = service;
  const all = database.all<Person>(
    `SELECT uid, language, presence.room_id, seat.number AS seat
     FROM world_person LEFT JOIN presence USING (uid) LEFT JOIN seat USING (uid)`,
  );
  const { uid, language, room_id, seat } = random.pick(all);
  if (database.get('SELECT 1 FROM song_wish WHERE uid = ?', [uid])) return; // wants to sing, or does
  if (!room_id) {
    enterRoom(service, roomFor(random, worldRooms(service), language), uid);
  } else if (random.chance(0.1)) {
    giveGift(service, random, room_id, uid);
  } else if (random.chance(0.55)) {
    sayInRoom(service, room_id, uid, { content: { case: 'text', value: { message: random.pick(lines[language] ?? lines.en!) } } });
  } else if (random.chance(0.4)) {
    // The owner stays, and as many as a room needs to be lively.
    const room = worldRooms(service).find(({ id }) => id === room_id);
    if (!room || (room.owner_uid !== uid && room.people > room.wanted)) leaveRoom(service, uid);
  } else if (seat) {
    if (random.chance(0.15)) leaveSeat(service, uid);
  } else {
    sitDown(service, room_id, uid);
  }
}

/** What keeps the world alive, at a pace that people can follow. */
export function lifeOf({ now }: Service): Duty[] {
  const random = createRandom(now() % 2 ** 31);
  const deeds = [
    liveMoment,
    answerLetter,
    sendNewcomer,
    lookAtPeople,
    reactToPosts,
    answerOrders,
    waitForCustomers,
    answerCalls,
    talkOnPhone,
    recommendCalls,
    formChampionTeams,
    playAlong,
    singInTurn,
    playContests,
    showFilms,
    shareLuckyBags,
    joinTeams,
    praiseTeammates,
    answerApplicants,
    joinGroupsOfOthers,
    talkInGroups,
  ];
  return deeds.map((deed) => {
    let next = 0;
    return (service) => {
      if (now() < next) return;
      next = now() + MOMENT_MS;
      deed(service, random);
    };
  });
}
