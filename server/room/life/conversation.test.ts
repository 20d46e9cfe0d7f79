/*
 * Plays rooms of the world's people on a clock that the tests move by hand, and reads what was
 * written there as a guest would. A test makes newcomers, puts them into a room, lets seconds pass
 * with listenFor and compares the lines. All tests share one service, and some enter the same room
 * by its name, so what goes on there can reach from one test into the next. Those who pass one
 * clock to several calls let time run on from where the last call stopped.
 */
import { fromBinary } from '@bufbuild/protobuf';
import { expect, test } from 'vitest';
import { mentionTag } from '#core/mentions';
import { Channel } from '#proto/channel/channel_pb';
import { ChannelNotifyMessageSchema } from '#proto/channel/notify_pb';
import { createRandom } from '#server/base/random';
import type { Service } from '#server/base/service';
import { signedInPerson, useService } from '#server/testing';
import { whoIsIn } from '#server/world/life';
import { talkIn } from '#server/world/talk';
import { enterRoom, leaveRoom } from '../presence';
import { createRoom, roomOf } from '../rooms';
import { takeSeat } from '../seats';
import { endConversations, talkWithGuests } from './conversation';
import { giveSeats } from './hosting';
import { expectFriends, keepCompany } from './visits';

const service = await useService({ world: 'still' });
const chat = { room: Channel };

const visited = (roomId: bigint) => whoIsIn(service, roomId);

/** Lets seconds pass in a room, and gives back what the world's people wrote meanwhile. */
async function listenFor(roomId: bigint, seconds: number, from = { time: Date.now() }, { sound } = service): Promise<string[]> {
  const latest = () => service.database.get<{ event_number: bigint }>('SELECT event_number FROM room WHERE id = ?', [roomId])!.event_number;
  // Taken before any time passes, so that just the events after it are fetched at the end.
  const before = latest();
  const random = createRandom(5);
  // Reads the clock anew at each call, so it follows the loop below. The database stays the same
  // object, and as conversations are kept by it, they go on from one call to the next.
  const later: Service = { ...service, sound, now: () => from.time };
  // One round is 2.5 seconds, and the clock is moved in the caller's own object. Eight seconds
  // make four rounds, at 0, 2.5, 5 and 7.5, and leave the clock at 10.
  for (const end = from.time + seconds * 1000; from.time < end; from.time += 2500) {
    // Who is there is looked up again for the second call, since the first may have let somebody
    // come or go.
    keepCompany(later, random, visited(roomId));
    talkWithGuests(later, random, visited(roomId));
  }
  // At least one guest has to be in the room, and one made by newcomer, or there is nobody to read
  // the messages with.
  const reader = visited(roomId).guests[0]!;
  const { messages } = await readers.get(reader)!.pullMessage({
    channelId: roomId,
    policy: { policy: { case: 'range', value: { startSeq: before + 1n, endSeq: latest() } } },
  });
  return messages.map(({ message }) => new TextDecoder().decode(message!.value));
}
const readers = new Map<bigint, ReturnType<typeof newcomer>['room']>();

function newcomer(nickname: string) {
  const person = signedInPerson(service, { nickname, language: 'en' }, chat);
  readers.set(person.uid, person.room);
  return person;
}

function ownRoom(owner: bigint, more = {}) {
  const id = createRoom(service, { ownerUid: owner, name: 'Late talks', tabId: 101, ...more });
  // The owner has to be in the room before they take a seat in it.
  enterRoom(service, roomOf(service, id), owner);
  takeSeat(service, id, owner);
  return id;
}

const contains = (lines: readonly string[], text: string) => lines.some((line) => line.includes(text));

test('a room with a guest talks: it greets them by name, and something is said every few seconds', async () => {
  const ana = newcomer('Ana Lee');
  const { id } = service.database.get<{ id: bigint }>("SELECT id FROM room WHERE name = 'Tea and talk'")!;
  enterRoom(service, roomOf(service, id), ana.uid);
  const lines = await listenFor(id, 60);
  expect(contains(lines.slice(0, 2), 'Ana Lee')).toBe(true);
  expect(lines.length).toBeGreaterThanOrEqual(7);
  // No line may come twice within the minute.
  expect(new Set(lines).size).toBe(lines.length);
});

test.each([
  ['Hello everybody', 'hello'],
  ['ok bye, good night', 'bye'],
  ['How tall is the Eiffel tower?', 'question'],
  ['I have a new cat', 'other'],
] as const)('"%s" is answered as %s', async (message, kind) => {
  const ben = newcomer('Ben');
  const id = ownRoom(ben.uid);
  const clock = { time: Date.now() };
  // Nobody is in a new room but its owner, so time has to pass first until somebody has come who
  // can answer.
  await listenFor(id, 50, clock);
  await ben.room.sendImMessage({ channelId: id, message: { content: { case: 'text', value: { message } } } });
  const lines = await listenFor(id, 8, clock);
  // Which answer is picked is left to chance, so any of that kind will do once the name is filled
  // in.
  expect(talkIn('en')[kind].some((answer) => contains(lines, answer.replaceAll('{name}', 'Ben')))).toBe(true);
});

test('who asks for a seat in the chat gets one from the host', async () => {
  const nia = newcomer('Nia');
  const { id } = service.database.get<{ id: bigint }>("SELECT id FROM room WHERE name = 'Tea and talk'")!;
  enterRoom(service, roomOf(service, id), nia.uid);
  const content = { case: 'text', value: { message: 'Hi Olivia, may I have a seat please?' } } as const;
  const clock = { time: Date.now() };
  await listenFor(id, 5, clock);
  await nia.room.sendImMessage({ channelId: id, message: { content } });
  await listenFor(id, 5, clock);
  // listenFor doesn't hand out seats, so this step is called by itself, five seconds later on the
  // same clock.
  giveSeats({ ...service, now: () => clock.time + 5000 }, createRandom(1), visited(id));
  expect(service.database.get('SELECT 1 FROM seat WHERE uid = ?', [nia.uid])).toBeDefined();
  leaveRoom(service, nia.uid);
  endConversations(service);
});

test('whoever writes is answered, also while their microphone picks up noise', async () => {
  const hugo = newcomer('Hugo');
  const id = ownRoom(hugo.uid);
  const clock = { time: Date.now() };
  // Zero silence means that everybody is heard without a pause.
  const noisy = { ...service, sound: { ...service.sound, silenceOf: () => 0 } };
  // Sound that goes on for more than 20 seconds is taken for noise. After 50 the microphone no
  // longer counts as talking, and what Hugo writes has to be noticed by itself.
  await listenFor(id, 50, clock, noisy);
  await hugo.room.sendImMessage({ channelId: id, message: { content: { case: 'text', value: { message: 'Hello everybody' } } } });
  const lines = await listenFor(id, 8, clock, noisy);
  expect(talkIn('en').hello.some((answer) => contains(lines, answer.replaceAll('{name}', 'Hugo')))).toBe(true);
});

test('whoever writes is answered also beside another guest whose microphone picks up noise, and by whom they call', async () => {
  const [ivan, kim] = [newcomer('Ivan'), newcomer('Kim')];
  const { id } = service.database.get<{ id: bigint }>("SELECT id FROM room WHERE name = 'Tea and talk'")!;
  for (const { uid } of [ivan, kim]) enterRoom(service, roomOf(service, id), uid);
  const clock = { time: Date.now() };
  // Just Kim is heard all the time. For the others undefined stands for no sound at all, which
  // counts as a minute of silence.
  const silenceOf = (uid: bigint) => (uid === kim.uid ? 0 : undefined);
  const noisy = { ...service, sound: { ...service.sound, silenceOf } };
  await listenFor(id, 50, clock, noisy);
  const called = visited(id).company.at(-1)!;
  const content = { case: 'atText', value: { message: `${mentionTag(called, 'you')} hello`, atUid: `${called}` } } as const;
  await ivan.room.sendImMessage({ channelId: id, message: { content } });
  // Counted after Ivan's message was sent, so that the first event past this number is the reply
  // and not his own words.
  const answers = service.database.all<{ event: Uint8Array }>('SELECT event FROM room_event WHERE room_id = ?', [id]).length;
  expect(await listenFor(id, 8, clock, noisy)).not.toEqual([]);
  const [answer] = service.database
    .all<{ event: Uint8Array }>('SELECT event FROM room_event WHERE room_id = ? ORDER BY number', [id])
    .slice(answers)
    .map(({ event }) => fromBinary(ChannelNotifyMessageSchema, event).event);
  expect(answer).toMatchObject({ case: 'channelImMessage', value: { sender: { uid: called } } });
  for (const { uid } of [ivan, kim]) leaveRoom(service, uid);
  endConversations(service);
});

test('somebody comes into an own room within half a minute, and friends get it for themselves', async () => {
  const cleo = newcomer('Cleo');
  const dana = newcomer('Dana');
  const id = ownRoom(cleo.uid);
  const clock = { time: Date.now() };
  await listenFor(id, 30, clock);
  expect(visited(id).company.length).toBeGreaterThan(0);

  // Enters at the time of the test's clock, which has run ahead of the real one by now.
  enterRoom({ ...service, now: () => clock.time }, roomOf(service, id), dana.uid);
  // With a second guest the company is empty at once, without another round. The strangers
  // themselves get a minute to go, and the minute after it shows that they stay away.
  expect(visited(id).company).toEqual([]); // from now on they say and do nothing
  await listenFor(id, 60, clock);
  expect(visited(id).strangers).toEqual([]);
  await listenFor(id, 60, clock);
  expect(visited(id).strangers).toEqual([]);
});

test('nobody else comes while somebody waits for the friends they have called', async () => {
  const gia = newcomer('Gia');
  const id = ownRoom(gia.uid);
  // Holds the room free for the friends: after two minutes nobody has come yet, and before four
  // are over somebody has.
  expectFriends(service, id);
  const clock = { time: Date.now() };
  await listenFor(id, 120, clock);
  expect(visited(id).company).toEqual([]);
  await listenFor(id, 120, clock);
  expect(visited(id).company).not.toEqual([]);
});

test('nobody comes into a locked room, and guests who talk with each other are left in peace', async () => {
  const [emre, finn] = [newcomer('Emre'), newcomer('Finn')];
  const locked = ownRoom(emre.uid, { password: '1234' });
  expect(await listenFor(locked, 120)).toEqual([]);

  const { id } = service.database.get<{ id: bigint }>("SELECT id FROM room WHERE name = 'Night shift lounge'")!;
  const clock = { time: Date.now() };
  for (const { uid } of [emre, finn]) enterRoom(service, roomOf(service, id), uid);
  // Lets the greetings pass, so that they aren't among the lines looked at below.
  await listenFor(id, 10, clock);
  // Both have to write, since a single guest who writes would be answered.
  for (const { room } of [emre, finn]) {
    await room.sendImMessage({ channelId: id, message: { content: { case: 'text', value: { message: 'So, tell me' } } } });
  }
  // Whoever has written counts as talking for 60 seconds, so both still do throughout these 40,
  // and the others drop what they had to say.
  expect(await listenFor(id, 40, clock)).toEqual([]);
  // endConversations passes over a room while somebody real is in it, so the guests have to leave
  // first.
  for (const { uid } of [emre, finn]) leaveRoom(service, uid);
  endConversations(service);
});
