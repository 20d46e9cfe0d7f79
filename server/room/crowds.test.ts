/*
 * Fills a room with 500 people through the plain service, then lets ten more enter and one leave
 * through a copy whose pushToRoom is a mock, so that only the later events are recorded. Entering
 * pushes nothing at once; tellCrowds sends what has gathered.
 */
import { expect, test, vi } from 'vitest';
import { createPerson } from '#server/account/accounts';
import { useService } from '#server/testing';
import { enterRoom, leaveRoom, tellCrowds } from './presence';
import { createRoom, roomOf } from './rooms';

const service = await useService({ world: 'still' });

test('a crowd is told once a second of the latest who came, and of how many are there', () => {
  const people = Array.from({ length: 510 }, () => createPerson(service, { nickname: 'Fan' }));
  const room = roomOf(service, createRoom(service, { ownerUid: people[0]!, name: 'Stadium', tabId: 101 }));
  service.database.transaction(() => {
    for (const uid of people.slice(0, 500)) enterRoom(service, room, uid);
  });
  const pushToRoom = vi.fn();
  const watched = { ...service, pushToRoom };
  // Reading with splice(0) empties the record, so each expectation sees just what came since the
  // last one.
  const told = () => pushToRoom.mock.calls.splice(0).map(([, , { event }]) => event.value.event?.case ?? event.value.onlineCount);

  for (const uid of people.slice(500)) enterRoom(watched, room, uid);
  leaveRoom(watched, people.at(-1)!);
  expect(told()).toEqual(['leave', 'audience']);
  tellCrowds(watched);
  expect(told()).toEqual(['enter', 'enter', 509]); // who has left again isn't announced
  tellCrowds(watched);
  expect(told()).toEqual([]);
});
