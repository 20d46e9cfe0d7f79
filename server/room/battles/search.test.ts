/*
 * Plays the search for opponents through: rooms queue with searchOpponent, matchRooms pairs the
 * two that have waited longest, and endPks settles the battle and its star. Both tests share one
 * service and so one queue, which means a search left waiting by the first would be paired in the
 * second.
 */
import { expect, test } from 'vitest';
import { Channel } from '#proto/channel/channel_pb';
import { PkMode } from '#proto/topic_channel/pk_pb';
import { callAs, signedInPerson, useService } from '#server/testing';
import { endPks } from '../pk';
import { enterRoom } from '../presence';
import { createRoom, roomOf } from '../rooms';
import { battleInfoOf } from './battles';
import { matchRooms, searchOpponent } from './search';

const service = await useService();

/** A room with its owner in it */
function openRoom() {
  const { uid, token } = signedInPerson(service);
  const id = createRoom(service, { ownerUid: uid, name: 'Tea', tabId: 101, seatCount: 9 });
  enterRoom(service, roomOf(service, id), uid);
  return { id, uid, channel: callAs(service, Channel, token) };
}
/**
 * Asks as somebody who joins the room would, so the flag comes from the stored search and not from
 * a push.
 */
const isSearching = async ({ id, channel }: ReturnType<typeof openRoom>) =>
  (await channel.asyncQueryInfoAfterJoinChannel({ channelId: id })).teamGameTabFeature?.isMatchingPk;

test('two rooms that look for an opponent find each other, and nobody else', async () => {
  const [first, second, busy] = [openRoom(), openRoom(), openRoom()];
  const guest = signedInPerson(service);
  enterRoom(service, roomOf(service, first.id), guest.uid);
  expect(() => searchOpponent(service, guest.uid)).toThrow('administrators');

  // This room starts a battle of its own while its search still waits, so matchRooms has to drop
  // the search instead of pairing the room.
  searchOpponent(service, busy.uid);
  await busy.channel.startChannelPk({ channelId: busy.id, duration: 300n });
  // A lone search this fresh stays open: a world's room only steps in after 5 seconds.
  searchOpponent(service, first.uid);
  matchRooms(service);
  expect([await isSearching(busy), await isSearching(first)]).toEqual([false, true]);

  searchOpponent(service, second.uid);
  matchRooms(service);
  // The room that has searched longer becomes fromChannel, as matchRooms orders by since.
  expect(battleInfoOf(service, second.id)).toMatchObject({ fromChannel: { channelId: first.id }, toChannel: { channelId: second.id } });
  expect(await isSearching(first)).toBe(false);
  expect(() => searchOpponent(service, first.uid)).toThrow('Another PK');
});

test('whoever wins against an opponent they haven’t chosen gets a star', async () => {
  const [first, second] = [openRoom(), openRoom()];
  for (const { uid } of [first, second]) searchOpponent(service, uid);
  matchRooms(service);
  const battle = battleInfoOf(service, first.id)!;
  expect(battle.pkMode).toBe(PkMode.PK_MODE_RANK_RACE);
  // The gift is dated 10 ms back and the battle is moved to run from 20 ms back until now. So the
  // gift falls inside it, and endPks finds it over.
  const now = service.now();
  service.database.run('INSERT INTO gift_record (gift_id, amount, price, sender, receiver, room_id, at) VALUES (1, 1, 10, ?, ?, ?, ?)', [
    first.uid,
    second.uid,
    second.id,
    now - 10,
  ]);
  service.database.run('UPDATE room_pk SET started_at = ?, ends_at = ? WHERE id = ?', [now - 20, now, battle.pkId as bigint]);
  endPks(service);
  const rankOf = async ({ id, channel }: typeof first) => (await channel.getChannelDetails({ channelId: id })).pkRankInfo?.stars;
  // The first room gave and the second received, so the second wins: one star, still in the lowest
  // rank. The loser has no stars to show.
  expect([await rankOf(first), await rankOf(second)]).toEqual([undefined, 1]);
});
