/*
 * Two tests of who is told when somebody moves and when a liked room fills or empties. Both spread
 * the real service into a `watched` copy whose `pushToUsers` notes the pushes in `heard` and whose
 * `isConnected` is fixed, so no open connection is needed. Follows, languages and favourites are
 * set up first, because the code under test reads them from the database at the moment it pushes.
 */
import { create, type MessageInitShape } from '@bufbuild/protobuf';
import { expect, test } from 'vitest';
import { ChannelInfoSchema } from '#proto/core/channel_pb';
import type { OnlinePushSchema } from '#proto/friendship/online_pb';
import { enterRoom, leaveRoom } from '#server/room/presence';
import { createRoom, roomOf } from '#server/room/rooms';
import { changeSettings, Named } from '#server/room/settings';
import { signedInPerson, useService } from '#server/testing';
import { setFollow } from './follows';
import { tellWhereabouts } from './online';

const service = await useService({ world: 'still' });

test('those who follow somebody hear where they are, each in their own language', () => {
  const [mia, friend, fan, reader, away] = ['Mia', 'Friend', 'Fan', 'Reader', 'Away'].map(
    (nickname) => signedInPerson(service, { nickname }).uid,
  );
  for (const uid of [friend!, fan!, reader!, away!]) setFollow(service, uid, mia!);
  // Following back makes Friend mutual, so only Friend is to hear `isFriend` as true.
  setFollow(service, mia!, friend!);
  service.database.run("UPDATE profile SET language = 'ar' WHERE uid = ?", [reader!]);
  const room = roomOf(service, createRoom(service, { ownerUid: mia!, name: 'Tea', tabId: 101 }));
  // Goes through the plain service, so entering the room leaves no trace in `heard`.
  enterRoom(service, room, mia!);

  const heard = new Map<bigint, unknown[]>();
  function pushToUsers(uids: readonly bigint[], _: unknown, { event }: MessageInitShape<typeof OnlinePushSchema>) {
    const info = event?.case === 'onlineEvent' ? event.value : undefined;
    // Later pushes overwrite earlier ones: the map holds the last thing each person heard.
    for (const uid of uids) heard.set(uid, [info?.isFriend, info?.channelOnline?.channelTabInfo?.tabName]);
  }
  const watched = { ...service, isConnected: (uid: bigint) => uid !== away, pushToUsers: pushToUsers as typeof service.pushToUsers };
  tellWhereabouts(watched, mia!);
  expect(heard).toEqual(
    new Map([
      [friend, [true, 'Chat']],
      [fan, [false, 'Chat']],
      [reader, [false, 'دردشة']],
    ]),
  );
  // A password closes the room to the others: Friend still hears of Mia, but with no room and so
  // no tab name.
  changeSettings(watched, room, mia!, Named.password, create(ChannelInfoSchema, { password: '4711' }));
  expect(heard.get(friend!)).toEqual([true, undefined]);
});

test('who likes a room hears when it comes to life and when the last guest has gone', () => {
  const [owner, guest, fan] = ['Owner', 'Guest', 'Fan'].map((nickname) => signedInPerson(service, { nickname }).uid);
  const room = roomOf(service, createRoom(service, { ownerUid: owner!, name: 'Tea', tabId: 101 }));
  service.database.run('INSERT INTO room_favourite VALUES (?, ?, 1)', [fan!, room.id]);
  const heard: unknown[] = [];
  function pushToUsers(uids: readonly bigint[], _: unknown, { event }: MessageInitShape<typeof OnlinePushSchema>) {
    // Pushes of other kinds are passed over, such as those about a person's whereabouts.
    if (event?.case === 'channelOnline' || event?.case === 'channelOffline') heard.push([event.case, uids, event.value.channel?.channelId]);
  }
  const watched = { ...service, isConnected: () => true, pushToUsers: pushToUsers as typeof service.pushToUsers };
  for (const uid of [owner!, guest!]) enterRoom(watched, room, uid);
  // The owner goes first and the guest last. Two arrivals and two departures must yield just one
  // event each way.
  for (const uid of [owner!, guest!]) leaveRoom(watched, uid);
  expect(heard).toEqual([
    ['channelOnline', [fan], room.id],
    ['channelOffline', [fan], room.id],
  ]);
});
