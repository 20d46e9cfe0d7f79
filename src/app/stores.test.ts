/*
 * Follows a reported loss of storage through `startStores` to the reload, holding it back by one
 * condition after another: first the person is in a room, then the device is offline with a
 * message unsent.
 */
import '#freshIndexedDb';
import { afterEach, expect, test, vi } from 'vitest';
import { database } from '#core/database/database';
import { isOnline } from '#core/rpc';
import { appScope, endSession, sessionScope, startSession } from '#core/session';
import { storageTrouble } from '#core/store/trouble';
import { isAnythingUnsent, sendMessage } from '#features/chat/sending/sending';
import { userPeer } from '#features/chat/store/session';
import { startMessaging } from '#features/chat/syncing/messaging';
import { currentRoom } from '#features/room/currentRoom';
import type { Room } from '#features/room/room';
import { signedInPerson } from '#server/testing';
import { connectToService, until } from '#testing';
import { startStores } from './stores';

const service = await connectToService();
const reload = vi.fn();
afterEach(() => {
  // These signals belong to modules, so a value left here would reach the next test.
  currentRoom.value = undefined;
  isOnline.value = true;
});

test('after the device has lost its messages, the page loads anew when the person is out of their room and all they sent has arrived', async () => {
  vi.stubGlobal('location', { reload });
  const [ana, ben] = [signedInPerson(service), signedInPerson(service)];
  startSession(ana.uid, ana.token);
  startStores(appScope);
  await startMessaging(sessionScope());
  await database.all('SELECT 1');
  // Gives `startStores` time to see the database as open: a loss reported before that is passed
  // over, and no reload would come.
  await new Promise((resolve) => setTimeout(resolve, 50));

  currentRoom.value = { id: 7n } as Room;
  storageTrouble.value = 'lost';
  await new Promise((resolve) => setTimeout(resolve, 700));
  expect(reload).not.toHaveBeenCalled();

  isOnline.value = false;
  const sent = sendMessage(userPeer(ben.uid), { content: { case: 'textMessage', value: { content: 'Hi' } } });
  expect(isAnythingUnsent()).toBe(true);
  // Out of the room but still offline, so the other half of `mayGo` holds the reload back.
  currentRoom.value = undefined;
  // Checked at the moment of the reload, since a look afterwards could not tell which came first.
  reload.mockImplementation(() => expect(isAnythingUnsent()).toBe(false));
  isOnline.value = true;
  await until(() => expect(reload).toHaveBeenCalledOnce());
  expect(await sent).toBe(true);
  endSession();
});
