import type { MessageInitShape } from '@bufbuild/protobuf';
import { expect, test } from 'vitest';
import type { OnlinePushSchema } from '#proto/friendship/online_pb';
import { enterRoom } from '#server/room/presence';
import { createRoom, roomOf } from '#server/room/rooms';
import { signedInPerson, useService } from '#server/testing';
import { setFollow } from './follows';
import { tellWhereabouts } from './online';

const service = await useService({ world: 'still' });

test('those who follow somebody hear where they are, each in their own language', () => {
  const [mia, friend, fan, reader, away] = ['Mia', 'Friend', 'Fan', 'Reader', 'Away'].map(
    (nickname) => signedInPerson(service, { nickname }).uid,
  );
  for (const uid of [friend!, fan!, reader!, away!]) setFollow(service, uid, mia!);
  setFollow(service, mia!, friend!);
  service.database.run("UPDATE profile SET language = 'ar' WHERE uid = ?", [reader!]);
  enterRoom(service, roomOf(service, createRoom(service, { ownerUid: mia!, name: 'Tea', tabId: 101 })), mia!);

  const heard = new Map<bigint, unknown[]>();
  function pushToUsers(uids: readonly bigint[], _: unknown, { event }: MessageInitShape<typeof OnlinePushSchema>) {
    const info = event?.case === 'onlineEvent' ? event.value : undefined;
    for (const uid of uids) heard.set(uid, [info?.isFriend, info?.channelOnline?.channelTabInfo?.tabName]);
  }
  tellWhereabouts({ ...service, isConnected: (uid) => uid !== away, pushToUsers: pushToUsers as typeof service.pushToUsers }, mia!);
  expect(heard).toEqual(
    new Map([
      [friend, [true, 'Chat']],
      [fan, [false, 'Chat']],
      [reader, [false, 'دردشة']],
    ]),
  );
});
