import { expect, test } from 'vitest';
import { openPages } from '#core/pages';
import { setPageDefinitions } from '#core/pages/navigation';
import { createEntry, setEntries } from '#core/pages/stack';
import { isPushConnected } from '#core/push';
import { keepPersonalPush } from '#core/push/pushStream';
import { appScope, startSession } from '#core/session';
import { currentRoom } from '#features/room';
import type { Room } from '#features/room/room';
import { ChampionPushMessageSchema } from '#proto/champion/pushes_pb';
import { signedInPerson } from '#server/testing';
import { connectToService, until } from '#testing';
import { callToGames } from './callToGame';

const service = await connectToService();

test('who comes to the room of their team for a match is reminded of their ID, and nobody who comes hours later', async () => {
  setPageDefinitions(() => ({ look: () => ({ kind: 'page', draw: () => null }) }));
  setEntries([createEntry('channel_live', {}, { kind: 'page', draw: () => null })]);
  keepPersonalPush(appScope);
  callToGames(appScope);
  const { uid, token } = signedInPerson(service);
  startSession(uid, token);
  await until(() => expect(isPushConnected.value).toBe(true));
  const call = (tempChannelId: bigint, secondsAgo: number) => {
    const gameBeginTime = { seconds: BigInt(Math.floor(Date.now() / 1000) - secondsAgo) };
    service.pushToUser(uid, ChampionPushMessageSchema, { event: { case: 'gameBegin', value: { tempChannelId, gameBeginTime } } });
  };
  call(5n, 7200);
  call(6n, 0);
  await new Promise((resolve) => setTimeout(resolve, 100));
  const comeTo = (id: bigint) => {
    currentRoom.value = { id } as Room;
  };
  comeTo(5n);
  await new Promise((resolve) => setTimeout(resolve, 100));
  expect(openPages.value).toHaveLength(1);
  comeTo(6n);
  await until(() => expect(openPages.value).toHaveLength(2));
});
