/*
 * Follows an invitation into a room from the test service to the banner on the screen, after three
 * other notices have just had their turn. Ana is the person signed in here and Ben the one who
 * calls. The session has to be started before sessionScope is asked for, and announceMessages has
 * to listen before the invitation is sent, since older messages are no news.
 */
import '#freshIndexedDb';
import { beforeAll, expect, test, vi } from 'vitest';
import { openUserDatabase } from '#core/database/database';
import { keepPersonalPush } from '#core/push/pushStream';
import { appScope, endSession, sessionScope, startSession } from '#core/session';
import { keepContacts } from '#features/contacts/following';
import { setWantsWay } from '#features/notices/wanted';
import { GameInvite } from '#proto/game/invite/invite_pb';
import { setFollow } from '#server/contacts/follows';
import { enterRoom } from '#server/room/presence';
import { createRoom, roomOf } from '#server/room/rooms';
import { callAs, signedInPerson } from '#server/testing';
import { connectToService, until } from '#testing';
import { BannerPlace } from '#ui/overlay/banner';
import { beGentleUntil } from '#ui/overlay/pace';
import { showInTurn } from '#ui/overlay/showInTurn';
import { startMessaging } from '../syncing/messaging';
import { announceMessages } from './announceMessages';

const service = await connectToService();
beforeAll(async () => {
  keepPersonalPush(appScope);
});

/**
 * The component is called as a plain function and its children are counted, so nothing has to be
 * drawn.
 */
const banners = () => BannerPlace().props.children as unknown as unknown[];

test('a friend’s call into their room is told on the first evening, too, however much has come before', async () => {
  const [me, ben] = [signedInPerson(service, { nickname: 'Ana' }), signedInPerson(service, { nickname: 'Ben' })];
  // Ana has to follow Ben, or his message would count as one from a stranger.
  setFollow(service, me.uid, ben.uid);
  setFollow(service, ben.uid, me.uid);
  const room = roomOf(service, createRoom(service, { ownerUid: ben.uid, name: 'Tea', tabId: 101 }));
  enterRoom(service, room, ben.uid);
  await openUserDatabase(me.uid);
  startSession(me.uid, me.token);
  keepContacts(sessionScope());
  await startMessaging(sessionScope());
  vi.stubGlobal('navigator', {}); // nothing tells of taps on the device's own notices
  setWantsWay('sound', false);
  announceMessages(sessionScope());

  beGentleUntil(Date.now() + 3_600_000);
  const now = vi.spyOn(Date, 'now');
  for (let notice = 0; notice < 3; notice++) {
    const began = Date.now();
    // Each turn moves the mocked clock on by 4 seconds, so the three take 12 seconds by that clock
    // without any real waiting.
    await showInTurn(() => now.mockReturnValue(began + 4000), { kind: 'news' });
  }
  // The real clock has to be back before the invitation, because the age of a message is measured
  // against it.
  now.mockRestore();
  const value = { channelId: room.id, inviteFriendsUidList: [me.uid] };
  await callAs(service, GameInvite, ben.token).createInvite({ place: { case: 'channelShareBase', value } });
  // The message comes by way of the service and then rests for 800 ms before it is told, so the
  // banner has to be waited for.
  await until(() => expect(banners()).toHaveLength(1));
  endSession();
});
