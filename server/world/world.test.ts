/*
 * Starts worlds that stand still and moves them by hand: the tests call the steps of the world's
 * life in loops and then look into the database. Each test has its own service and closes it at
 * the end. Seeded random numbers make the choices repeatable, and two tests swap the clock, so
 * that minutes pass without waiting.
 */
import { expect, test } from 'vitest';
import { createRandom } from '#server/base/random';
import type { RunningService } from '#server/base/service';
import { joinTeams, praiseTeammates } from '#server/room/outsideGame/teamLife';
import { endPks } from '#server/room/pk';
import { praisesOf } from '#server/room/praise';
import { enterRoom } from '#server/room/presence';
import { createRoom, roomOf } from '#server/room/rooms';
import { seatsOf, takeSeat } from '#server/room/seats';
import { startService } from '#server/start';
import { signedInPerson } from '#server/testing';
import { playContests } from './contests';
import { liveMoment } from './life';
import { writeNow } from './writing';

/**
 * The queries name no order and toEqual compares arrays place by place, so two worlds have to
 * agree in the order of their rows as well.
 */
const picture = ({ database }: RunningService) => ({
  people: database.all('SELECT uid, nickname, birthday FROM profile'),
  rooms: database.all('SELECT id, name, tab_id, owner_uid FROM room'),
  seats: database.all('SELECT room_id, number, uid FROM seat'),
});

test('every first start makes the same lively world', async () => {
  const [first, second] = [await startService({ world: 'still' }), await startService({ world: 'still' })];
  const { people, rooms, seats } = picture(first);
  expect(picture(second)).toEqual({ people, rooms, seats });
  expect(people.length).toBeGreaterThan(100);
  expect(rooms.length).toBeGreaterThanOrEqual(40);
  // Whoever received more than 1000 must also appear as a receiver in gift_record, so that the sum
  // has gifts behind it.
  const withoutWall = 'SELECT count(*) AS people FROM earned WHERE received > 1000 AND uid NOT IN (SELECT receiver FROM gift_record)';
  expect(first.database.get(withoutWall)).toEqual({ people: 0n });
  await Promise.all([first.close(), second.close()]);
});

test('the people of the world play against each other, seats and rooms in turn', async () => {
  let time = Date.now();
  const service = await startService({ world: 'still' });
  // The copy shares the database but reads the time from the test. 500 rounds of 2.5 seconds make
  // 1250 seconds, nearly 21 minutes.
  const later = { ...service, now: () => time };
  const random = createRandom(3);
  for (let i = 0; i < 500; i++) {
    playContests(later, random);
    time += 2_500;
    // The clock has moved on by now, so contests are ended by the later time and the next round
    // can start new ones.
    endPks(later);
  }
  const played = service.database.all<{ other_room_id: bigint | null }>('SELECT other_room_id FROM room_pk ORDER BY id');
  // other_room_id is null where seats play within one room, and ids follow the order in which the
  // contests began.
  expect(played.slice(0, 3).map(({ other_room_id }) => (other_room_id ? 'rooms' : 'seats'))).toEqual(['seats', 'rooms', 'seats']);
  expect(service.database.get('SELECT 1 FROM room_pk_gift')).toBeDefined();
  await service.close();
});

test('who calls for a team gets one, and is praised after a long game', async () => {
  const service = await startService({ world: 'still' });
  const { uid } = signedInPerson(service);
  const id = createRoom(service, { ownerUid: uid, name: 'Five for Mythic', tabId: 201, seatCount: 5 });
  enterRoom(service, roomOf(service, id), uid);
  takeSeat(service, id, uid);
  // The time in this row lies 300,000 ms ahead, five minutes from now.
  service.database.run('INSERT INTO room_publication VALUES (?, ?, 0)', [id, service.now() + 300_000]);
  const random = createRandom(3);
  for (let i = 0; i < 60; i++) joinTeams(service, random);
  // The owner already sits on one of the five seats, so four others have to join.
  expect(seatsOf(service, id).filter(({ micUid }) => micUid)).toHaveLength(5);

  // The seats were taken by the real clock. This one runs 1,000,000 ms ahead, almost 17 minutes,
  // which makes the game a long one.
  const later = { ...service, now: () => Date.now() + 1_000_000 };
  for (let i = 0; i < 300; i++) praiseTeammates(later, random);
  expect(praisesOf(service, [uid], uid)[0]?.likeCount).toBeGreaterThan(0n);
  await service.close();
});

test('a long evening leaves the world sound', async () => {
  const service = await startService({ world: 'still' });
  const random = createRandom(7);
  for (let i = 0; i < 600; i++) liveMoment(service, random);
  // IS NOT also compares null. With <> somebody who sits but has no presence row at all would drop
  // out of the result instead of being found.
  const misplaced = service.database.all(
    'SELECT seat.uid FROM seat LEFT JOIN presence USING (uid) WHERE seat.uid IS NOT NULL AND presence.room_id IS NOT seat.room_id',
  );
  expect(misplaced).toEqual([]);
  // count(uid) gives 0 for a room without anybody, where count(*) would count the empty row of the
  // LEFT JOIN as 1.
  const { fewest, most } = service.database.get<{ fewest: bigint; most: bigint }>(
    'SELECT min(people) AS fewest, max(people) AS most FROM (SELECT count(uid) AS people FROM room LEFT JOIN presence ON room_id = id GROUP BY id)',
  )!;
  // Three is what worldRooms wants in a room without an activity. roomFor passes over rooms with
  // seven or more as long as another one is open.
  expect([fewest >= 3n, most <= 8n]).toEqual([true, true]);
  await service.close();
});

test('the people of the world show what they saw, and each new post is another one', async () => {
  const service = await startService({ world: 'still' });
  const written = () =>
    service.database.all<{ content: string; carried: Uint8Array | null }>(
      'SELECT content, carried FROM post WHERE card_id IS NULL ORDER BY id',
    );
  const first = written();
  expect(first.filter(({ carried }) => carried).length).toBeGreaterThanOrEqual(first.length / 2);
  const random = createRandom(1);
  for (let i = 0; i < 60; i++) writeNow(service, random);
  // Posts come in the order of their ids, so what follows the first ones is new.
  const later = written().slice(first.length);
  // writeNow writes nothing when no fresh line is left, so 60 calls need not make 60 posts.
  expect(later.length).toBeGreaterThan(10);
  expect(new Set(later.map(({ content }) => content)).size).toBe(later.length);
  await service.close();
});
