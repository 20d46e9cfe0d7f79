/*
 * Checks the backstage mark of a seat from the RPC that sets it to the list of seats that shows
 * it, with one person in a fresh room.
 */
import { expect, test } from 'vitest';
import { Channel } from '#proto/channel/channel_pb';
import { signedInPerson, useService } from '#server/testing';
import { sitDown } from '#server/world/world';
import { enterRoom } from '../presence';
import { createRoom, roomOf } from '../rooms';
import { seatsOf } from '../seats';

const service = await useService();

test('a seat shows who has gone on to the game, until they are back or somebody else sits there', async () => {
  const { uid, room } = signedInPerson(service, {}, { room: Channel });
  const channelId = createRoom(service, { ownerUid: uid, name: 'Squad', tabId: 201 });
  // Empty seats are dropped, so a result with one entry also shows that just one seat is taken.
  const isAway = () => seatsOf(service, channelId).flatMap(({ micUid, inBackstage }) => (micUid ? Boolean(inBackstage) : []));
  enterRoom(service, roomOf(service, channelId), uid);
  sitDown(service, channelId, uid);
  for (const inBackstage of [true, false, true]) {
    await room.setMicBackstage({ channelId, inBackstage });
    expect(isAway()).toEqual([inBackstage]);
  }
  // The loop ended with the person away, so the false below proves that the mark doesn't outlast
  // the sitting.
  service.database.run('UPDATE seat SET uid = NULL WHERE room_id = ?', [channelId]);
  sitDown(service, channelId, uid);
  expect(isAway()).toEqual([false]);
});
