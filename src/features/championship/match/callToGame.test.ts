/*
 * Tests the calls to a team's game against a test service, and judges them by the number of open
 * pages: one after the app has opened, two once a question lies on top. Page definitions, push
 * stream and calls are set up once for all tests. `openApp` then gives each test its own session
 * and a single page, so it has to run before a room is entered.
 */
import { expect, test, vi } from 'vitest';
import { openPages } from '#core/pages';
import { setPageDefinitions } from '#core/pages/navigation';
import { createEntry, setEntries } from '#core/pages/stack';
import { isPushConnected, subscribePush } from '#core/push';
import { keepPersonalPush } from '#core/push/pushStream';
import { appScope, sessionScope, startSession } from '#core/session';
import { currentRoom } from '#features/room';
import type { Room } from '#features/room/room';
import { ChampionPushMessageSchema } from '#proto/champion/pushes_pb';
import { createTeam } from '#server/championship/membership';
import { gamesAhead, modes } from '#server/championship/schedule';
import { signedInPerson } from '#server/testing';
import { connectToService, until } from '#testing';
import { callToGames } from './callToGame';

const service = await connectToService();
// Every page gets the same empty definition, as only their number is looked at.
setPageDefinitions(() => ({ look: () => ({ kind: 'page', draw: () => null }) }));
keepPersonalPush(appScope);
callToGames(appScope);

const comeTo = (id: bigint) => {
  currentRoom.value = { id } as Room;
};

/** They look at a page, and in no room. */
async function openApp({ uid, token }: { uid: bigint; token: string }) {
  // The room of the test before is left first, or the new session would start inside it.
  currentRoom.value = undefined;
  setEntries([createEntry('channel_live', {}, { kind: 'page', draw: () => null })]);
  startSession(uid, token);
  // The tests go on only when the stream is connected: the first one pushes through it, and the
  // late call of the second starts with it.
  await until(() => expect(isPushConnected.value).toBe(true));
}

test('who comes to the room of their team for a match is reminded of their ID, and nobody who comes hours later', async () => {
  const person = signedInPerson(service);
  const { uid } = person;
  await openApp(person);
  // The begin is given in seconds before now: 7200 is past the ten minutes in which a reminder
  // still makes sense, 0 leaves all of them.
  const call = (tempChannelId: bigint, secondsAgo: number) => {
    const gameBeginTime = { seconds: BigInt(Math.floor(Date.now() / 1000) - secondsAgo) };
    service.pushToUser(uid, ChampionPushMessageSchema, { event: { case: 'gameBegin', value: { tempChannelId, gameBeginTime } } });
  };
  // A call that comes too late leaves nothing to wait for, so this listener shows when both pushes
  // have arrived.
  const heard = vi.fn();
  subscribePush(ChampionPushMessageSchema, heard, sessionScope());
  call(5n, 7200);
  call(6n, 0);
  await until(() => expect(heard).toHaveBeenCalledTimes(2));
  comeTo(5n);
  // The reminder loads modules before it asks. Without this wait, the count below would hold even
  // if a question were still to come.
  await vi.dynamicImportSettled();
  expect(openPages.value).toHaveLength(1);
  comeTo(6n);
  await until(() => expect(openPages.value).toHaveLength(2));
});

test('who opens the app after their team was called is called as well', async () => {
  const ana = signedInPerson(service);
  const [game] = gamesAhead(modes[0]!, service.now());
  const { id } = createTeam(service, game!, ana.uid);
  // Begins 200 seconds from now and meets in room 7, because the late call needs a room and a
  // begin that is still ahead. No push is sent in this test.
  service.database.run('UPDATE champion_team SET begins_at = ?, room_id = 7 WHERE id = ?', [service.now() + 200_000, id]);
  await openApp(ana);
  comeTo(7n);
  await until(() => expect(openPages.value).toHaveLength(2));
});
